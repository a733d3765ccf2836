import type { FeatureRegistration } from '@/core/feature_registration';

export const registration: FeatureRegistration = {};
