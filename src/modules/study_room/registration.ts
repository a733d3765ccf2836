import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/study-room': Route;
    '/study-room/create': Route;
    '/study-room/solo-study/:roomId': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/study-room', load: placeholder('自习室'), guards: [authMiddleware] },
    { name: '/study-room/create', load: placeholder('创建自习室') },
    { name: '/study-room/solo-study/:roomId', load: placeholder('自习') },
  ],
};
