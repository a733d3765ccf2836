/*
 * Declares the chat's two routes to the app, both for the type checker, by extending AppRoutes,
 * and at run time.
 */
import { endSummaryWithStudent } from '@/ai/stored_summary';
import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';

declare module '@/core/routes' {
  interface AppRoutes {
    /** A study room has a timer of its own. */
    '/chat': Route<{ showFloatingTimer: boolean } | undefined>;
    '/history/search': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/chat',
      // The import stands inside the function, so the page's code is loaded when load is called
      // and not with this registration.
      load: async () => (await import('./chat_page')).page,
      transition: 'slide-up',
      duration: 400,
      guards: [authMiddleware],
      purpose: '登录后即可向AI提问',
    },
    {
      name: '/history/search',
      load: async () => (await import('./journey/search_page')).page,
      transition: 'slide-left',
    },
  ],
  services: endSummaryWithStudent,
};
