import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { IdeaScreens, PassageQuestions, QuestionScreens } from '@/markdown/marks/note_screens';
import type { SupplementDetailArguments } from './panel/supplement_detail_controller';

declare module '@/core/routes' {
  interface AppRoutes {
    /** Answers true when the list below it may have changed. */
    '/supplement-detail': Route<SupplementDetailArguments, boolean>;
  }
}

const permanent = { permanent: true };

const ideas: IdeaScreens = {
  open: async (ideaId, passage) => {
    const { openIdeaPage } = await import('./ideas/open_idea_page');
    openIdeaPage({ ideaId, passage });
  },
  write: async (noteId, passage) => {
    const { openIdeaPage } = await import('./ideas/open_idea_page');
    return (await openIdeaPage({ noteId, passage }).result) ?? null;
  },
};

const questions: QuestionScreens & PassageQuestions = {
  open: async (questionId, passage) => {
    const { openQuestionPage } = await import('./questions/open_question_page');
    openQuestionPage(questionId, passage);
  },
  ask: async (noteId, passage) => {
    const { askAboutNote } = await import('./questions/ask_about_note');
    return askAboutNote({ noteId, passage });
  },
};

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/supplement-detail',
      load: async () => (await import('./panel/supplement_detail_view')).page,
      transition: 'slide-left',
      duration: 250,
    },
  ],
  services: () => {
    registry.put(IdeaScreens, ideas, permanent);
    registry.put(QuestionScreens, questions, permanent);
    registry.put(PassageQuestions, questions, permanent);
  },
};
