/*
 * Shows the review plan of the one note named in the page's arguments. The page follows that note
 * through FollowedNotes and chooses between the plan, a failure with a retry, a missing note and a
 * loading state. Once the note is there, Plan looks up its memory health in the review controller:
 * without one it offers to create a plan, with one it shows progress, figures, curve and timeline.
 * Both components are observers, so a changed note or a completed review appears on the open page.
 */
import ErrorOutline from '@mui/icons-material/ErrorOutlineOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { FollowedNotes } from '@/data/note/followed_notes';
import type { NoteModel } from '@/models/note_model';
import { AppPage } from '@/widgets/app_page';
import { EmptyState } from '@/widgets/empty_state';
import { Failure } from '@/widgets/failure_boundary';
import { FigureCard } from '@/widgets/figures';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { KnownReviews } from '../known_reviews';
import { reviewNow } from '../note_menu_actions';
import { ReviewController } from '../review_controller';
import columnStyles from '../rising_column.module.css';
import { MemoryCurveChart } from './memory_curve_chart';
import { MemoryMetricsCard } from './memory_metrics_card';
import { NewReviewPlan } from './new_review_plan';
import { ReviewPlanHeader } from './review_plan_header';
import { ReviewProgressCard } from './review_progress_card';
import { ReviewTimelineView } from './review_timeline_view';

/** When one note is reviewed, and what its reviews have brought. */
const NoteReviewPlanView = observer(() => {
  const page = usePage<'/note_review_plan'>();
  const { noteId } = page.arguments;
  // The initialiser makes one list for the life of the page; a plain call would build a new one
  // with each render.
  const [list] = useState(() => new FollowedNotes());
  // What follow returns goes to React as the effect's cleanup, so the old subscription ends before
  // another noteId is followed and when the page goes.
  useEffect(() => list.follow(() => new Set([noteId])), [list, noteId]);
  // Undefined while the list is empty, which alone does not tell whether the note is loading,
  // unreadable or gone. The branches below therefore ask for a failure before they ask whether
  // loading is done, and a note already at hand is shown in preference to either.
  const [note] = list.notes;
  return (
    <AppPage title="复习计划">
      {note ? (
        <div className={columnStyles.column}>
          <KnownReviews>
            <Plan note={note} />
          </KnownReviews>
        </div>
      ) : list.hasFailed ? (
        <Failure text="加载笔记数据失败" onRetry={() => void list.load()} />
      ) : list.hasLoaded ? (
        <EmptyState
          icon={<ErrorOutline />}
          title="找不到此笔记"
          action={<Button onClick={() => page.close()}>返回</Button>}
        />
      ) : (
        <LoadingState />
      )}
    </AppPage>
  );
});

/**
 * A draft gets the header and the timeline, but neither a start button nor the figures and the
 * curve.
 */
const Plan = observer(({ note }: { note: NoteModel }) => {
  const noteId = note.id!;
  const memoryHealth = useService(ReviewController).getMemoryHealth(noteId);
  // As soon as startPlan leads to a memory health in the controller, this branch no longer applies
  // and the plan takes the place of the form.
  if (!memoryHealth) return <NewReviewPlan noteId={noteId} />;
  return (
    <>
      <ReviewPlanHeader note={note} onTap={() => navigator.toNamed('/note', { arguments: { noteId } })} />
      <ReviewProgressCard
        memoryHealth={memoryHealth}
        onStartReview={note.isDraft ? undefined : () => void reviewNow(noteId)}
      />
      {!note.isDraft && (
        <>
          <MemoryMetricsCard memoryHealth={memoryHealth} />
          <FigureCard title="记忆健康趋势">
            <MemoryCurveChart memoryHealth={memoryHealth} />
          </FigureCard>
        </>
      )}
      <ReviewTimelineView memoryHealth={memoryHealth} />
    </>
  );
});

/**
 * The route's loader picks this export by its name.
 */
export const page: PageDefinition = { view: NoteReviewPlanView };
