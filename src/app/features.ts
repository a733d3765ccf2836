import type { FeatureRegistration } from '@/core/feature_registration';
import { featureOrder } from './feature_order';

const registrations = import.meta.glob<FeatureRegistration>('../modules/*/registration.ts', {
  eager: true,
  import: 'registration',
});

/** What the features bring along, in their order. A feature that only lends its parts to others brings nothing. */
export const features: readonly FeatureRegistration[] = featureOrder
  .flat()
  .flatMap((name) => registrations[`../modules/${name}/registration.ts`] ?? []);
