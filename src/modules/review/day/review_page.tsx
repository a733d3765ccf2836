/*
 * Lists the notes due today, each on a card with buttons for the levels of mastery. The list
 * follows the review service's ids, and a rating goes through the review controller. A card
 * doesn't remove itself: its note disappears when the rating changes the list of due ids. The
 * cards are drawn inside the wrapper for known reviews, which stands between them and records that
 * could not be read.
 */
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useState } from 'react';
import { cutText } from '@/base/text';
import type { PageDefinition } from '@/core/navigator';
import { FollowedNotes } from '@/data/note/followed_notes';
import { MasteryLevel, masteryRules } from '@/models/mastery';
import type { NoteModel } from '@/models/note_model';
import { plainTextOf } from '@/models/note_text';
import { AppPage } from '@/widgets/app_page';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { EmptyState } from '@/widgets/empty_state';
import { ListStates } from '@/widgets/list/list_states';
import { VirtualList } from '@/widgets/list/virtual_list';
import { useService } from '@/widgets/navigation/page_context';
import { KnownReviews } from '../known_reviews';
import { ReviewController } from '../review_controller';
import { tellOfUnsavedRating } from '../unsaved_rating';
import { MemoryHealthIndicator } from './memory_health_indicator';
import styles from './review_page.module.css';

/** The notes due today as a plain list, to be rated at once. */
const ReviewPage = observer(() => (
  <AppPage title="今日复习" isFixed>
    <KnownReviews>
      <DueNotes />
    </KnownReviews>
  </AppPage>
));

const DueNotes = observer(() => {
  const { reviewService } = useService(ReviewController);
  // The initializer runs once per mount, so the list and what it has loaded survive each new
  // rendering.
  const [list] = useState(() => new FollowedNotes());
  // The list gets a function instead of a finished set, so it can ask again for the ids that are
  // due. What follow returns becomes the cleanup of the effect.
  useEffect(() => list.follow(() => new Set(reviewService.todayReviewList)), [list, reviewService]);
  // Shown by the list states in place of an empty list. A failed read has its own message and a
  // retry, so it isn't mistaken for finished work.
  const done = (
    <div className={styles.done}>
      <EmptyState icon={<CheckCircleOutlined />} title="太棒了！" text="您已完成今日所有复习" />
    </div>
  );
  return (
    <ListStates list={list} failure={{ title: '笔记没有读取成功' }} onRetry={() => list.load()} empty={done}>
      <VirtualList items={list.notes} keyOf={(note) => note.id!} className={styles.list}>
        {(note) => <ReviewCard note={note} />}
      </VirtualList>
    </ListStates>
  );
});

/**
 * The score is cut, not rounded, for the text: 79.9 reads 79. The ring gets the exact value.
 */
const ReviewCard = observer(({ note }: { note: NoteModel }) => {
  const reviews = useService(ReviewController);
  const health = reviews.getMemoryHealth(note.id!);
  // A note can be on the list while its record is gone. Then there is nothing to rate, and the
  // card draws nothing.
  if (!health) return null;
  const rate = async (level: MasteryLevel) => {
    // The next note may come up under the finger.
    ignoreSecondTap();
    // False means that the rating was not saved, and the student is told.
    if (!(await reviews.completeReview(note.id!, level))) tellOfUnsavedRating();
  };
  return (
    <article className={styles.card}>
      <p className={styles.health}>
        <MemoryHealthIndicator healthScore={health.score} masteryLevel={health.masteryLevel} size={24} />
        健康度: {Math.trunc(health.score)}
      </p>
      <h2 translate="no">{note.title}</h2>
      <p translate="no" className={styles.summary}>
        {note.summary || generateSummary(note)}
      </p>
      <div className={styles.ratings}>
        {Object.values(MasteryLevel).map((level) => (
          <button
            key={level}
            type="button"
            className="touch"
            style={{ '--level': masteryRules[level].color } as CSSProperties}
            onClick={() => void rate(level)}
          >
            {masteryRules[level].text}
          </button>
        ))}
      </div>
    </article>
  );
});

/**
 * Used when the note's own summary is missing or empty. It works on the plain text, because the
 * content may be stored as rich text in JSON.
 */
const generateSummary = (note: NoteModel) => cutText(plainTextOf(note), 100, '...');

export const page: PageDefinition = { view: ReviewPage };
