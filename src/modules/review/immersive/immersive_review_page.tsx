/*
 * Shows a review as a row of swipeable notes with a menu above them, or, without notes, a loading,
 * failure or empty state. The controller holds all state: swipes, taps and retries call its
 * methods, and the observers redraw from what these change. The binding registers that controller,
 * and the view then looks it up, so it relies on the binding having run.
 */
import ArrowBack from '@mui/icons-material/ArrowBack';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { EmptyState } from '@/widgets/empty_state';
import { Failure, FailureBoundary } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { SwipePager } from '@/widgets/swipe_pager';
import { ImmersiveReviewController } from './immersive_review_controller';
import styles from './immersive_review_page.module.css';
import { ReviewMenu } from './review_menu';
import { ReviewNote } from './review_note';
import { useMenuKeys } from './use_menu_keys';
import { usePaperTap } from './use_paper_tap';

/** The notes of a review, one to a page, on paper. A tap on it shows and hides the menu. */
const ImmersiveReviewPage = observer(() => {
  const review = useService(ImmersiveReviewController);
  // Handed to onScrollCapture because scroll events do not bubble: only in the capture phase does
  // the paper learn that a note inside it scrolls.
  const { recordUserInteraction } = review.reviewController.reviewService;
  const paperTap = usePaperTap(review.toggleBottomMenu, () => !review.showBottomMenu);
  const paper = useRef<HTMLDivElement>(null);
  const ratingButton = useRef<HTMLButtonElement>(null);
  useMenuKeys(review, paper, ratingButton);
  return (
    <div ref={paper} className={styles.page} onScrollCapture={recordUserInteraction} {...paperTap}>
      <Notes review={review} />
      <div className={styles.statusBar} />
      {review.immersiveNotes.length > 0 && <ReviewMenu review={review} ratingButton={ratingButton} />}
    </div>
  );
});

const Notes = observer(({ review }: { review: ImmersiveReviewController }) => {
  const { immersiveNotes, currentImmersiveIndex, isLoading, hasFailed, switchToNote } = review;
  const page = usePage();
  // Asked before isLoading and hasFailed, so notes that are there stay on screen while the rest
  // loads or after a failed attempt.
  if (immersiveNotes.length === 0) {
    // Has to come before hasFailed, which is false during loading: the other way round, the empty
    // state would show up too early.
    if (isLoading) return <LoadingState />;
    if (!hasFailed) return <NoNotes isSpecified={review.isSpecifiedNoteList} />;
    return <Failure text="加载笔记失败，请重试" onRetry={review.loadImmersiveNotes} onBack={() => page.close()} />;
  }
  // The index follows the id of the note on screen, so it drops from 25 to 15 when ten notes
  // before it go. Keys by id let React keep the remaining notes as they are.
  return (
    <SwipePager index={currentImmersiveIndex} onChanged={switchToNote} isLong>
      {immersiveNotes.map((note) => (
        <FailureBoundary
          key={note.id}
          subject={note}
          fallback={(retry) => <Failure text="这条笔记无法显示" onRetry={retry} />}
        >
          {() => <ReviewNote review={review} note={note} />}
        </FailureBoundary>
      ))}
    </SwipePager>
  );
});

function NoNotes({ isSpecified }: { isSpecified: boolean }) {
  const page = usePage();
  return (
    <EmptyState
      icon={<MenuBookOutlined />}
      title={isSpecified ? '没有找到指定的笔记' : '没有待复习的笔记'}
      action={
        <Button startIcon={<ArrowBack />} onClick={() => page.close()}>
          返回
        </Button>
      }
    />
  );
}

export const page: PageDefinition<PageOf<'/review_immersive'>> = {
  view: ImmersiveReviewPage,
  binding: (handle) => {
    // The handle lets the controller close this page and tell whether it is on top. Without
    // arguments it reviews the notes due today.
    registry.put(ImmersiveReviewController, new ImmersiveReviewController(handle, handle.arguments));
  },
};
