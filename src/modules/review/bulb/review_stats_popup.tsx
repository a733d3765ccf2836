/*
 * Opens a dialog about today's reviews and waits for its result to decide whether the immersive
 * review begins. The dialog takes its figures from the review controller and closes itself once
 * nothing is due. The subjects are counted apart from that, asynchronously through the note
 * provider, so the rest is visible before they arrive.
 */
import Button from '@mui/material/Button';
import LinearProgress from '@mui/material/LinearProgress';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useState } from 'react';
import { log } from '@/base/log';
import { wholePercent } from '@/base/whole_percent';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { useService } from '@/widgets/navigation/page_context';
import { tagColor } from '@/widgets/tag_colors';
import { ReviewController, ReviewUrgency } from '../review_controller';
import styles from './review_stats_popup.module.css';

const high = { label: '高优先级', color: 'var(--mui-palette-error-main)' };
const medium = { label: '中优先级', color: 'var(--mui-palette-primary-main)' };
const low = { label: '低优先级', color: 'var(--mui-palette-scheme-outline)' };
/**
 * The three looks are shared objects, which lets the start button compare with high by identity.
 * An urgency of none borrows the look of low, so the lookup finds something for it too.
 */
const priorities = {
  [ReviewUrgency.high]: high,
  [ReviewUrgency.medium]: medium,
  [ReviewUrgency.low]: low,
  [ReviewUrgency.none]: low,
};

/** Tells what is due today, and begins its review when the student wants to. */
export async function openReviewStats(): Promise<void> {
  const popup = navigator.dialog<boolean>((dialog) => <ReviewStatsPopup dialog={dialog} />, { label: '今日复习' });
  // Only the start button closes with true. Its click then rises to the root, which calls close()
  // without a value, so the first call has to settle the result.
  if (await popup.result) navigator.toNamed('/review_immersive');
}

const ReviewStatsPopup = observer(({ dialog }: { dialog: OverlayHandle<boolean> }) => {
  const reviews = useService(ReviewController);
  const priority = priorities[reviews.reviewUrgency];
  const percent = wholePercent(reviews.reviewProgress);
  const { hasReviewsDue } = reviews;
  // Closing is a side effect and waits until after rendering. It also covers a popup opened when
  // nothing is due.
  useEffect(() => {
    if (!hasReviewsDue) dialog.close();
  }, [hasReviewsDue, dialog]);
  return (
    // A tap anywhere closes it.
    <div
      className={styles.popup}
      style={{ '--priority': priority.color } as CSSProperties}
      onClick={() => dialog.close()}
    >
      <header>
        <div>
          <h2>今日复习</h2>
          <p>让学习更有效率</p>
        </div>
        <span className={styles.priority}>{priority.label}</span>
      </header>
      <p className={styles.due}>
        <span>
          <strong>{reviews.todayReviewCount}</strong>篇
        </span>
        待复习笔记
      </p>
      <div>
        <p className={styles.row}>
          今日完成进度<strong>{percent}%</strong>
        </p>
        <LinearProgress className={styles.progress} variant="determinate" value={percent} aria-label="今日完成进度" />
      </div>
      <Subjects noteIds={reviews.reviewService.todayReviewList} />
      <div className={styles.actions}>
        <Button variant="outlined" color="inherit">
          稍后复习
        </Button>
        <Button variant="contained" color={priority === high ? 'error' : 'primary'} onClick={() => dialog.close(true)}>
          开始复习
        </Button>
      </div>
    </div>
  );
});

/** Takes no room until the subjects are counted. */
function Subjects({ noteIds }: { noteIds: readonly number[] }) {
  // An empty map stands for not counted yet. When the list changes, the old counts stay until the
  // new ones arrive.
  const [subjects, setSubjects] = useState<ReadonlyMap<string, number>>(new Map());
  useEffect(() => {
    // Each run of the effect has its own flag. The cleanup clears it when the list changes or the
    // popup goes, so a slow answer for an older list can't replace a newer one.
    let isCurrent = true;
    // No catch is needed for the count, since a failure there is turned into a map as well.
    getReviewSubjectDistribution(noteIds).then((counts) => isCurrent && setSubjects(counts));
    return () => {
      isCurrent = false;
    };
  }, [noteIds]);
  if (subjects.size === 0) return null;
  return (
    <div>
      <p className={styles.row}>
        学科分布<span>{subjects.size} 学科</span>
      </p>
      <ul className={styles.subjects}>
        {[...subjects].map(([name, count]) => (
          <li key={name} style={{ '--subject': tagColor(name) } as CSSProperties}>
            {name} {count}
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The most frequent subject comes first. */
async function getReviewSubjectDistribution(noteIds: readonly number[]): Promise<ReadonlyMap<string, number>> {
  // The await has to stand inside the try, or a rejected count would pass the catch by.
  try {
    const counts = await registry.find(NoteProvider).countSubjects(noteIds);
    // A Map keeps the order of insertion, so the rows appear in the order in which countSubjects
    // gave them. Notes without a subject name come under 未分类.
    return new Map([...counts].map(([name, count]) => [name ?? '未分类', count]));
  } catch (error) {
    log('获取待复习笔记学科分布时出错: ', error);
    // The notes are still due when their subjects are unknown: three notes give one row, 未知 3.
    return new Map([['未知', noteIds.length]]);
  }
}
