import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/time-wall': Route;
    '/countdown/detail': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/time-wall', load: placeholder('时光墙'), transition: 'slide-left', guards: [authMiddleware] },
    { name: '/countdown/detail', load: placeholder('倒数日') },
  ],
};
