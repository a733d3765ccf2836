import type { Destination, DrawerIndex } from './navigation_controller';
import type { PageDefinition, PageOf } from './navigator';
import type { RouteEntry } from './route_table';
import type { RouteName } from './routes';

/** The page of each route gets that route's arguments. */
type FeatureRoute = {
  [Name in RouteName]: RouteEntry & { name: Name; load: () => Promise<PageDefinition<PageOf<Name>>> };
}[RouteName];

/**
 * What a feature brings into the application; `registration.ts` in its folder exports it. All of this belongs to the
 * first script: pages, and services that only pages need, are imported by a `load` or within a function.
 *
 * While the application starts, `account`, `controllers` and `services` bring to life what works before anybody asks for
 * it, and register what lower folders ask for. In each of these steps the features take their turns in their order.
 */
export interface FeatureRegistration {
  readonly routes?: readonly FeatureRoute[];
  readonly destinations?: Readonly<Partial<Record<DrawerIndex, Destination>>>;
  /** Runs when backend client and stores are there: the sign-in, which all others may ask. */
  readonly account?: () => void;
  /** Runs when the sign-in can be asked, too. */
  readonly controllers?: () => void;
  /** Runs last. Here belongs what marks, toolbars and lower folders open. */
  readonly services?: () => void;
  /**
   * Runs at each start, a moment after the first page is shown: what no student waits for. It imports its code itself,
   * and when it fails, the others run all the same.
   */
  readonly afterStart?: () => Promise<void>;
}
