/*
 * Lists the notes reviewed today with their level, change of health, time spent and next review.
 * The review service supplies the order and the figures, while a followed list loads the notes
 * themselves. Each card looks up its own record by the note's id, so it can be drawn even when
 * that record is missing.
 */
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useState } from 'react';
import { monthAndDay } from '@/base/time_texts';
import { FollowedNotes } from '@/data/note/followed_notes';
import { ReviewService } from '@/data/review/review_service';
import type { NoteModel } from '@/models/note_model';
import { ListStates } from '@/widgets/list/list_states';
import { useService } from '@/widgets/navigation/page_context';
import { dayColors, describeGain } from './day_colors';
import styles from './reviewed_notes.module.css';

/** The notes reviewed today, the latest review first. */
export const ReviewedNotes = observer(() => {
  const reviews = useService(ReviewService);
  const [list] = useState(() => new FollowedNotes());
  // The service is read inside the function, so the order can be worked out again after a further
  // review.
  useEffect(() => list.follow(() => latestFirst(reviews)), [list, reviews]);
  return (
    <section>
      <h2 className={styles.title}>复习笔记详情</h2>
      <ListStates list={list} failure={{ title: '笔记没有读取成功' }} onRetry={() => list.load()}>
        {list.notes.map((note) => (
          <ReviewedNote key={note.id} note={note} />
        ))}
      </ListStates>
    </section>
  );
});

/**
 * Each record must have at least one review in its history, the latest at the end. The sort makes
 * a new array and leaves the service's own untouched; the set keeps the sorted order, as it
 * iterates by insertion.
 */
function latestFirst({ todayCompletedReviews }: ReviewService): ReadonlySet<number> {
  const lastReview = (health: (typeof todayCompletedReviews)[number]) =>
    health.reviewHistory.at(-1)!.reviewDate.getTime();
  const records = todayCompletedReviews.toSorted((one, other) => lastReview(other) - lastReview(one));
  return new Set(records.map(({ noteId }) => noteId));
}

const ReviewedNote = observer(({ note }: { note: NoteModel }) => {
  const health = useService(ReviewService).getMemoryHealth(note.id!);
  // A missing record counts as no change. Zero is not shown at all, as describeGain would call it
  // a rise.
  const gain = health?.getHealthImprovementPercent() ?? 0;
  const { name, value, color } = describeGain(gain);
  return (
    <article
      className={styles.note}
      style={{ '--level': health ? dayColors[health.masteryLevel] : undefined } as CSSProperties}
    >
      <h3 translate="no">{note.title}</h3>
      <p>
        掌握程度: {health?.masteryLevelText ?? '未知'}
        {gain !== 0 && (
          <strong style={{ color }}>
            {name}: {value}
          </strong>
        )}
      </p>
      {health && (
        <p>
          {health.todayDuration > 0 && <span>复习时长: {formatDuration(health.todayDuration)}</span>}
          <span>下次复习: {monthAndDay(health.nextReviewTime)}</span>
        </p>
      )}
    </article>
  );
});

/**
 * Gives the two largest units and leaves out a second one that is zero: 120 reads 2分, 125 reads
 * 2分5秒.
 */
function formatDuration(seconds: number): string {
  if (seconds < 60) return `${seconds}秒`;
  // The last character names the smaller unit, what stands before it the larger. From an hour on
  // the rest is counted in minutes: 3725 leaves 125 seconds, cut to 2, and reads 1小时2分.
  const [unit, rest, names] = seconds < 3600 ? [60, 1, '分秒'] : [3600, 60, '小时分'];
  const left = Math.trunc((seconds % unit) / rest);
  return `${Math.trunc(seconds / unit)}${names.slice(0, -1)}${left > 0 ? `${left}${names.at(-1)}` : ''}`;
}
