import { registry } from '@/core/registry';
import { IdeaScreens, PassageQuestions } from '@/markdown/marks/note_screens';

const permanent = { permanent: true };
const ideas = () => import('@/modules/supplement/idea_sheet');

/** What the selections and marks of a note open. Each is loaded when it is first asked for. */
export function registerNoteScreens(): void {
  const ask: PassageQuestions['ask'] = async (...about) => {
    const { askAboutPassage } = await import('@/modules/supplement/ask_about_passage');
    await askAboutPassage(...about);
  };
  registry.put(PassageQuestions, { ask }, permanent);
  registry.put(
    IdeaScreens,
    {
      open: async (...idea) => (await ideas()).openIdea(...idea),
      write: async (passage) => (await ideas()).writeIdea(passage),
    },
    permanent,
  );
}
