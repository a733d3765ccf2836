/*
 * Ties the note feature into the application: its routes, its entry in the drawer and the work it
 * does at start. Pages other than the list are imported when their route is first loaded. The
 * reviews are started in a chain behind the notes, and a failure to read them leads to a notice
 * with a retry instead of stopping anything.
 */
import AppRegistration from '@mui/icons-material/AppRegistration';
import { when } from 'mobx';
import { log } from '@/base/log';
import type { FeatureRegistration } from '@/core/feature_registration';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { StoredDates } from '@/data/future_dates';
import { ReviewService } from '@/data/review/review_service';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import type { NotePageArguments } from './detail/note_detail_controller';
import { NoteListView } from './library/note_list_view';
import type { NoteSearchArguments } from './search/note_search_controller';
import { NoteController } from './shared/note_controller';

/**
 * Merged into the application's route table for the type checker only. A route whose type admits
 * undefined can be opened without arguments.
 */
declare module '@/core/routes' {
  interface AppRoutes {
    '/notes': Route<{ fromStudyRoom?: boolean } | undefined>;
    '/note': Route<NotePageArguments>;
    '/note-saved-success': Route<{ savedNote: NoteModel }>;
    '/keyword_explorer': Route;
    '/note/search': Route<NoteSearchArguments | undefined>;
    '/group_detail': Route<NoteGroup>;
  }
}

/** The first page comes with the application: loaded on demand it came later, in dozens of small files. */
const noteList = async () => ({ view: NoteListView });

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/note-saved-success',
      load: async () => (await import('./create/note_saved_success_page')).page,
      duration: 400,
    },
    { name: '/notes', load: noteList },
    { name: '/note', load: async () => (await import('./detail/note_detail_view')).page },
    { name: '/keyword_explorer', load: async () => (await import('./keywords/keyword_explorer_view')).page },
    {
      name: '/note/search',
      load: async () => (await import('./search/note_search_view')).page,
      transition: 'slide-left',
    },
    { name: '/group_detail', load: async () => (await import('./group/group_detail_view')).page },
  ],
  destinations: { HOME: { load: noteList, drawer: { label: '笔记', Icon: AppRegistration, place: 10 } } },
  controllers: () => registry.find(NoteController),
  services: startReviewsAfterNotes,
  afterStart: async () => {
    const { NoteRetries } = await import('./create/note_retries');
    registry.find(NoteRetries);
    registry.find(StoredDates);
    // Loaded before anybody taps their buttons.
    await Promise.all([import('./keywords/keyword_filter_sheet'), import('@/widgets/text_prompt_form')]);
  },
};

/** Otherwise it would look as if nothing were due. */
function tellOfMissingReviews(reviews: ReviewService): void {
  // Another failure shows a new notice with its own retry, so the student can try as often as
  // needed.
  const retry = async () => {
    if (!(await reviews.load())) tellOfMissingReviews(reviews);
  };
  const notice = navigator.snackbar('提示', '复习记录没有读取成功', {
    tone: 'error',
    duration: 8000,
    action: { label: '重试', onTap: () => void retry() },
  });
  // Closes the notice as soon as the reviews are there, whichever call loaded them.
  void when(() => reviews.hasLoaded).then(notice.close);
}

/** The notes come first. The application starts also without the reviews. */
function startReviewsAfterNotes(): void {
  const notes = registry.find(NoteController);
  const reviews = registry.find(ReviewService);
  // Nothing waits for this chain, so the start goes on meanwhile. Its order matters: init runs
  // once the notes have stopped loading, and lost notes are looked for only after init has
  // settled. The notice does not hold up the chain, and an error in any step skips the rest and
  // ends in the log.
  when(() => !notes.isLoading)
    .then(() => reviews.init())
    .then(() => reviews.hasFailed && tellOfMissingReviews(reviews))
    .then(() => reviews.removeLostNotes((noteIds) => notes.noteProvider.getLostNoteIds(noteIds)))
    .catch((error) => log('❌ 清理失效的复习记录失败: ', error));
}
