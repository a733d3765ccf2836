import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { PassageFlashcards } from '@/markdown/marks/note_screens';
import { placeholder } from '@/widgets/placeholder_page';

declare module '@/core/routes' {
  interface AppRoutes {
    '/flashcard_summary': Route;
    '/flashcard_summary/mistake_book': Route;
    '/my_uploads': Route;
  }
}

const make: PassageFlashcards['make'] = async (noteId, passage) => {
  const { FlashcardFlow } = await import('./create/flashcard_flow');
  await FlashcardFlow.start(noteId, passage);
};

export const registration: FeatureRegistration = {
  routes: [
    { name: '/flashcard_summary/mistake_book', load: placeholder('错题本') },
    { name: '/flashcard_summary', load: placeholder('题库') },
    { name: '/my_uploads', load: placeholder('我的上传'), transition: 'slide-left', duration: 250 },
  ],
  destinations: {
    MistakeBook: { load: placeholder('错题本', true) },
    FlashcardSummary: { load: placeholder('题库', true) },
    MyUploads: { load: placeholder('我的上传', true) },
  },
  services: () => {
    registry.put(PassageFlashcards, { make }, { permanent: true });
  },
};
