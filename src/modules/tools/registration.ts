import type { FeatureRegistration } from '@/core/feature_registration';

declare module '@/core/routes' {
  interface AppRoutes {
    /** From a study room it leads back there. The index is that of the tool to begin with: 1 for grades, 2 to calculate. */
    '/tools': Route<{ fromStudyRoom?: boolean; initialToolIndex?: number } | undefined>;
    '/grade-input': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/tools', load: async () => (await import('./tools_view')).page },
    {
      name: '/grade-input',
      load: async () => (await import('./grades/grade_input_view')).page,
      transition: 'slide-left',
      duration: 300,
    },
  ],
  destinations: { Tools: { load: async () => (await import('./tools_view')).tab } },
};
