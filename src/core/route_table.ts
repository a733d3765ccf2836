import type { ComponentType } from 'react';
import type { RouteName } from './routes';

export type Transition = 'fade' | 'slide-left' | 'slide-up';

/** Answers the route to open instead, or null to let the page open. */
export type RouteGuard = (route: string) => RouteName | null;

/** What the module of a page exports, whichever page it is; `PageDefinition` names it. */
export interface AnyPageDefinition {
  view: ComponentType;
  /** The page is dark, whichever theme the phone has, and so are the sheets and dialogs above it. */
  isNight?: true;
  binding?: (page: never) => void;
}

export interface RouteEntry {
  /** A segment such as ":roomId" is a path parameter. */
  name: string;
  load: () => Promise<AnyPageDefinition>;
  transition?: Transition;
  duration?: number;
  guards?: readonly RouteGuard[];
  /** What the page is for, in words for a student whom a guard sends elsewhere first. */
  purpose?: string;
}

/** The route of this path, with the parameters that the path fills in. */
export function matchRoute(
  routes: readonly RouteEntry[],
  path: string,
): { route: RouteEntry; parameters: Record<string, string> } | null {
  const segments = path.split('/');
  for (const route of routes) {
    const pattern = route.name.split('/');
    if (pattern.length !== segments.length) continue;
    const parameters: Record<string, string> = {};
    const isMatch = pattern.every((part, index) => {
      const segment = segments[index]!;
      if (!part.startsWith(':')) return part === segment;
      parameters[part.slice(1)] = decodeURIComponent(segment);
      return segment !== '';
    });
    if (isMatch) return { route, parameters };
  }
  return null;
}
