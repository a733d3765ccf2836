/*
 * Connects the supplement feature to the application: a typed route for the detail page, and the
 * screens that the markdown marks open, put into the registry under their classes. Those classes
 * are lookup keys at run time as well as types, so their import cannot become a type import.
 */
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { IdeaScreens, PassageQuestions, QuestionScreens } from '@/markdown/marks/note_screens';
import { openIdeaPage } from './ideas/open_idea_page';
import type { SupplementDetailArguments } from './panel/supplement_detail_controller';
import { openQuestionPage } from './questions/open_question_page';

declare module '@/core/routes' {
  interface AppRoutes {
    /** Answers true when the list below it may have changed. */
    '/supplement-detail': Route<SupplementDetailArguments, boolean>;
  }
}

const permanent = { permanent: true };

// The pages open at once and load then: a second tap must find them open.
const ideas: IdeaScreens = {
  open: async (ideaId, passage) => {
    openIdeaPage({ ideaId, passage });
  },
  write: async (noteId, selected) => {
    openIdeaPage({ noteId, selected });
  },
};

/**
 * One object answers for two registry keys, so it has to satisfy both types.
 */
const questions: QuestionScreens & PassageQuestions = {
  open: async (questionId, passage) => {
    openQuestionPage(questionId, passage);
  },
  ask: async (noteId, selected) => {
    // Loaded on the first question rather than at registration. Unlike `open`, this waits for the
    // asking to end, so a failure reaches the caller.
    const { askAboutNote } = await import('./questions/ask_about_note');
    await askAboutNote({ noteId, passage: selected.text, selected });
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
  afterStart: async () => (await import('./photos/lost_photos')).removeLostPhotos(),
};
