import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';

declare module '@/core/routes' {
  interface AppRoutes {
    '/study-room': Route;
    '/study-room/create': Route;
    /** With the time that is left, goes on where the application has ended. */
    '/study-room/solo-study/:roomId': Route<{ remainingTime: number } | undefined>;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/study-room',
      load: async () => (await import('./hall/study_room_home_page')).page,
      guards: [authMiddleware],
      purpose: '登录后即可进入自习室',
    },
    { name: '/study-room/create', load: async () => (await import('./hall/study_room_create_page')).page },
    { name: '/study-room/solo-study/:roomId', load: async () => (await import('./solo/solo_study_page')).page },
  ],
};
