/*
 * The card pages are made known to the app twice: as types, so that routes and destinations are
 * checked, and as loaders that bring in the code at run time. Both name the same routes and
 * destinations and have to change together. The pages come through dynamic imports, so their code
 * is fetched only when a loader is called.
 */
import AutoStoriesOutlined from '@mui/icons-material/AutoStoriesOutlined';
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { PassageFlashcards } from '@/markdown/marks/note_screens';

declare module '@/core/routes' {
  interface AppRoutes {
    '/flashcard_summary': Route;
    '/flashcard_summary/mistake_book': Route<{ fromStudyRoom?: boolean } | undefined>;
    '/my_uploads': Route;
  }
  interface AppDestinations {
    MistakeBook: true;
    FlashcardSummary: true;
    MyUploads: true;
  }
}

/**
 * The flow is imported at the first call. A failure of the import or of the flow rejects the
 * promise that the caller gets.
 */
const make: PassageFlashcards['make'] = async (noteId, passage) => {
  const { FlashcardFlow } = await import('./create/flashcard_flow');
  await FlashcardFlow.start(noteId, passage);
};

/**
 * Route and destination share a loader, so both ways lead to the same `page` object.
 */
const library = async () => (await import('./library/flashcard_summary_page')).page;
const mistakeBook = async () => (await import('./mistakes/mistake_book_page')).page;
const photoCards = async () => (await import('./library/my_uploads_page')).page;

export const registration: FeatureRegistration = {
  routes: [
    { name: '/flashcard_summary/mistake_book', load: mistakeBook },
    { name: '/flashcard_summary', load: library },
    { name: '/my_uploads', load: photoCards, transition: 'slide-left', duration: 250 },
  ],
  destinations: {
    MistakeBook: { load: mistakeBook },
    FlashcardSummary: { load: library, drawer: { label: '题库', Icon: AutoStoriesOutlined, place: 20 } },
    MyUploads: { load: photoCards },
  },
  services: () => {
    registry.put(PassageFlashcards, { make }, { permanent: true });
  },
};
