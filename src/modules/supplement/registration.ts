import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { IdeaScreens, PassageQuestions } from '@/markdown/marks/note_screens';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/supplement-detail': Route;
  }
}

const permanent = { permanent: true };
const ideas = () => import('./idea_sheet');

const ask: PassageQuestions['ask'] = async (...about) => {
  const { askAboutPassage } = await import('./ask_about_passage');
  await askAboutPassage(...about);
};

export const registration: FeatureRegistration = {
  routes: [{ name: '/supplement-detail', load: placeholder('补充内容'), transition: 'slide-left', duration: 250 }],
  services: () => {
    registry.put(PassageQuestions, { ask }, permanent);
    registry.put(
      IdeaScreens,
      {
        open: async (...idea) => (await ideas()).openIdea(...idea),
        write: async (passage) => (await ideas()).writeIdea(passage),
      },
      permanent,
    );
  },
};
