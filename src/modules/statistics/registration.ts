import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/statistics': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [{ name: '/statistics', load: placeholder('数据'), guards: [authMiddleware] }],
  destinations: { Statistcs: { load: placeholder('数据', true) } },
};
