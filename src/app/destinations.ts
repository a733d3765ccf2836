import type { Destination, DrawerIndex } from '@/core/navigation_controller';
import { features } from './features';

/** The main pages below the drawer. Each belongs to the feature that brings it. */
export const destinations = Object.assign({}, ...features.map((feature) => feature.destinations)) as Record<
  DrawerIndex,
  Destination
>;
