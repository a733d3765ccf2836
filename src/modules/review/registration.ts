/*
 * Declares the routes of the review feature twice over: as types, for the arguments each takes,
 * and as a list that tells how to load each page.
 */
import type { FeatureRegistration } from '@/core/feature_registration';
import type { ImmersiveReviewArguments } from './immersive/immersive_review_controller';

/**
 * Merges into the router's own interface, so a name added here needs an entry in the list below
 * too.
 */
declare module '@/core/routes' {
  interface AppRoutes {
    '/review': Route;
    '/thought_input': Route;
    /** Without arguments, the notes due today. */
    '/review_immersive': Route<ImmersiveReviewArguments | undefined>;
    '/review_summary': Route;
    '/note_review_plan': Route<{ noteId: number }>;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    { name: '/review', load: async () => (await import('./day/review_page')).page },
    { name: '/thought_input', load: async () => (await import('./immersive/thought_input_page')).page },
    { name: '/review_immersive', load: async () => (await import('./immersive/immersive_review_page')).page },
    { name: '/review_summary', load: async () => (await import('./day/review_summary_page')).page },
    {
      name: '/note_review_plan',
      // The dynamic import fetches the page's code only when load is called.
      load: async () => (await import('./plan/note_review_plan_view')).page,
      transition: 'slide-left',
    },
  ],
};
