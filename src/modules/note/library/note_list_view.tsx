import Tune from '@mui/icons-material/Tune';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { Suspense, useEffect, useRef } from 'react';
import { ReviewService } from '@/data/review/review_service';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { AppPage } from '@/widgets/app_page';
import { lazyControl, lazyPart } from '@/widgets/failure_boundary';
import { ListStates } from '@/widgets/list/list_states';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { NoteController } from '../shared/note_controller';
import { askForConsent } from './consent_dialog';
import { EmptyNotePlaceholder } from './empty_note_placeholder';
import { ActiveFiltersBar } from './filters/active_filters_bar';
import { showFilterSheet } from './filters/filter_sheet';
import { SubjectBarRoom } from './filters/subject_bar_room';
import { NoteActionBar } from './note_action_bar';
import { NoteListBottomInputBar } from './note_list_bottom_input_bar';
import { NoteListGrid } from './note_list_grid';
import styles from './note_list_view.module.css';

/** Loaded beside the notes, because moving subjects by hand takes code that an empty library does without. */
const SubjectNavigationBar = lazyPart(
  async () => (await import('./filters/subject_navigation_bar')).SubjectNavigationBar,
);

/** Loaded once notes are due. */
const FloatingReviewBulb = lazyControl(
  async () => (await import('@/modules/review/bulb/floating_review_bulb')).FloatingReviewBulb,
);

/** Loaded beside the notes, which come first. */
const FloatingFocusBall = lazyControl(
  async () => (await import('@/modules/focus/ball/floating_focus_ball')).FloatingFocusBall,
);

/** Loaded once a session runs: where its clock is switched off, the ball is gone as well. */
const HiddenSessionMenu = lazyControl(
  async () => (await import('@/modules/focus/focus_assistant_menu')).HiddenSessionMenu,
);

/** The student's library: the first page of the application, and a page of its own for the study room. */
export function NoteListView() {
  const controller = useService(NoteController);
  const isFromStudyRoom = usePage<'/notes'>().arguments?.fromStudyRoom;
  useCatchUp(controller.list);

  useEffect(() => {
    const consent = setTimeout(askForConsent, 200);
    // The library reads its tags at the start by itself; here only a failed reading is made up for.
    if (controller.list.hasLoaded && controller.subjectTags.length === 0) void controller.loadTags();
    return () => clearTimeout(consent);
  }, [controller]);

  return (
    <>
      <AppPage
        isFixed
        className={styles.page}
        title={<Title controller={controller} />}
        actions={
          <>
            {!isFromStudyRoom && <LibraryTools controller={controller} />}
            <NoteActionBar controller={controller} />
          </>
        }
        footer={!isFromStudyRoom && <NoteListBottomInputBar />}
      >
        <Suspense fallback={<SubjectBarRoom controller={controller} />}>
          <SubjectNavigationBar controller={controller} />
        </Suspense>
        <ActiveFiltersBar controller={controller} />
        <NoteArea controller={controller} />
      </AppPage>
      {!isFromStudyRoom && (
        <>
          <DueReviews />
          <FloatingFocusBall />
        </>
      )}
    </>
  );
}

const DueReviews = observer(() => (useService(ReviewService).hasReviewsDue ? <FloatingReviewBulb /> : null));

const RunningSession = observer(() =>
  useService(FocusAssistantController).hasTimeLeft ? <HiddenSessionMenu /> : null,
);

/** Gives way to the actions on selected notes, which need the room on a small phone. */
const LibraryTools = observer(({ controller }: { controller: NoteController }) =>
  controller.selection.isSelecting ? null : (
    <>
      <RunningSession />
      <IconButton color="inherit" aria-label="筛选" title="筛选" onClick={() => showFilterSheet(controller)}>
        <Tune />
      </IconButton>
    </>
  ),
);

const Title = observer(({ controller }: { controller: NoteController }) =>
  controller.selection.isSelecting ? (
    <span className={`${styles.title} ${styles.count}`}>已选择: {controller.selectedNotes.length}</span>
  ) : (
    <span className={styles.title}>笔记</span>
  ),
);

const NoteArea = ({ controller }: { controller: NoteController }) => (
  <ListStates
    list={controller.list}
    failure={{ title: '笔记没有读取成功', text: '笔记仍保存在本机上，请再试一次。' }}
    onRetry={controller.refreshNotes}
    empty={<NoNotes controller={controller} />}
  >
    <NoteListGrid controller={controller} />
  </ListStates>
);

/** While another list is read, this still says why the last one was empty. */
const NoNotes = observer(({ controller }: { controller: NoteController }) => {
  const message = useRef(emptyMessage(controller));
  if (!controller.isLoading) message.current = emptyMessage(controller);
  return <EmptyNotePlaceholder message={message.current} />;
});

/** Null where there are no notes at all. */
function emptyMessage(controller: NoteController): string | null {
  if (controller.isArchiveMode) return '没有归档的笔记';
  if (controller.showFavoritesOnly) return '没有收藏的笔记';
  if (controller.selectedGroup) return `分组"${controller.selectedGroup.name}"中没有笔记`;
  if (controller.selectedTags.length > 0) return '没有符合筛选条件的笔记';
  if (controller.selectedKeywords.length > 0) return '没有包含所选关键词的笔记';
  return null;
}
