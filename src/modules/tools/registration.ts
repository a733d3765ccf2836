import type { FeatureRegistration } from '@/core/feature_registration';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/tools': Route;
    '/grade-input': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/tools', load: placeholder('工具') },
    { name: '/grade-input', load: placeholder('录入成绩'), transition: 'slide-left', duration: 300 },
  ],
  destinations: { Tools: { load: placeholder('工具', true) } },
};
