import { createContext, useContext, useEffect, useEffectEvent, useState } from 'react';
import { navigator, type PageHandle, type PageOf } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';
import type { RouteName } from '@/core/routes';

export const PageContext = createContext<PageHandle | null>(null);

/** Whether this is a main page: the menu button lies above it, where other pages have the way back. */
export const MainPageContext = createContext(false);

/**
 * The handle of the page around this view; in a dialog or sheet, of the page on which it was opened. The view of a route
 * names it, `usePage<'/note'>()`, and has the route's own arguments and result.
 */
export function usePage<Name extends RouteName = never>(): PageOf<Name> {
  const page = useContext(PageContext) ?? navigator.topPage;
  if (!page) throw new Error('There is no page around this view');
  return page as PageOf<Name>;
}

/** Finds a long-lived object as the surrounding page sees it. It stays the same while the view is mounted. */
export function useService<T>(key: ServiceKey<T>, tag?: string | number): T {
  const page = useContext(PageContext);
  const find = () => (page ? page.scope.find(key, tag) : registry.find(key, tag));
  const [found, setFound] = useState(() => ({ key, tag, service: find() }));
  if (found.key === key && found.tag === tag) return found.service;
  const next = { key, tag, service: find() };
  setFound(next);
  return next.service;
}

/** Lets the view refuse the way back from its page, for example after asking about unsaved text. */
export function useBackGuard(mayLeave: () => boolean | Promise<boolean>): void {
  const page = usePage();
  const guard = useEffectEvent(mayLeave);
  useEffect(() => page.addBackGuard(() => guard()), [page]);
}
