import type { FeatureRegistration } from '@/core/feature_registration';
import { authMiddleware } from '@/core/route_guards';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/chat': Route;
    '/history/search': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/chat', load: placeholder('AI陪读'), transition: 'slide-up', duration: 400, guards: [authMiddleware] },
    { name: '/history/search', load: placeholder('搜索聊天记录'), transition: 'slide-left' },
  ],
};
