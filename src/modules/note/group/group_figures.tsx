/*
 * Draws what stands above a group's notes: name, creation time, description, counts, mastery bars
 * and review plan. Everything is read from the one controller passed in, and no state is kept
 * here. GroupFigures decides which cards exist: the mastery card needs at least one entry in
 * masteryStats, the review card an inReviewCount above zero. ReviewPlan then reads reviewStats
 * again for itself and hands its button's click straight to the controller.
 */
import PlayArrow from '@mui/icons-material/PlayArrow';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { Figure, FigureCard, Figures, ShareBars } from '@/widgets/figures';
import { TimeAgo } from '@/widgets/time_ago';
import { formatUpdateTime } from '../library/note_times';
import type { GroupDetailController } from './group_detail_controller';
import styles from './group_figures.module.css';

interface FiguresProps {
  controller: GroupDetailController;
}

/** What stands above the notes of a group. */
export const GroupFigures = observer(({ controller }: FiguresProps) => {
  const { group, noteCount, isComplete, masteryStats, reviewStats } = controller;
  return (
    <div className={styles.figures}>
      <header className={styles.head}>
        <h2>{group.name}</h2>
        <p>
          分组创建于 <TimeAgo moment={group.createdAt} format={formatUpdateTime} />
        </p>
        {group.description && <p className={styles.description}>{group.description}</p>}
      </header>
      <FigureCard title="核心数据">
        <Figures>
          <Figure name="笔记总数" value={noteCount} />
          <Figure name="收藏笔记" value={isComplete ? controller.favoriteCount : '…'} />
          <Figure name="置顶笔记" value={isComplete ? controller.pinnedCount : '…'} />
          <Figure name="复习计划" value={reviewStats.inReviewCount} />
        </Figures>
      </FigureCard>
      {masteryStats.size > 0 && (
        <FigureCard title="掌握程度分布">
          <ShareBars shares={sharesOf(masteryStats)} />
        </FigureCard>
      )}
      {reviewStats.inReviewCount > 0 && <ReviewPlan controller={controller} />}
      <h2 className={styles.listTitle}>
        笔记列表 <span>{noteCount}</span>
      </h2>
    </div>
  );
});

/**
 * The names are looked up by exact text in the counts, so they must equal the keys there; a level
 * renamed on one side would show as zero.
 */
const levels = [
  ['精通', '#4caf50'],
  ['熟悉', '#2196f3'],
  ['模糊', '#ff9800'],
  ['不会', '#f44336'],
] as const;

/**
 * Walks the levels, not the map, so the shares keep one order: a map with nothing but 熟悉 at 3
 * gives the counts 0, 3, 0, 0. A key that is not among the levels is dropped.
 */
const sharesOf = (counts: ReadonlyMap<string, number>) =>
  levels.map(([name, color]) => ({ name, color, count: counts.get(name) ?? 0 }));

const ReviewPlan = observer(({ controller }: FiguresProps) => {
  const { dueCount, upcomingCount, completedCount, postponedCount } = controller.reviewStats;
  // Rows with a count of zero are left out below. By getEnhancedReviewStatistics, a note that is
  // neither due, done nor postponed and comes up in five days raises inReviewCount alone, so the
  // card can stand without any row.
  const rows: [string, number, string][] = [
    ['已超期', dueCount, 'var(--mui-palette-error-main)'],
    ['即将到期', upcomingCount, 'var(--mui-palette-scheme-tertiary)'],
    ['已完成复习', completedCount, '#4caf50'],
    ['已推迟', postponedCount, '#ffc107'],
  ];
  return (
    <FigureCard title="复习计划">
      <p className={styles.message}>{controller.reviewStatusMessage}</p>
      {rows.map(([name, count, color]) =>
        count === 0 ? null : (
          <div key={name} className={styles.status} style={{ '--status': color } as CSSProperties}>
            {name}
            <strong>{count}</strong>
          </div>
        ),
      )}
      <Button variant="contained" className={styles.start} startIcon={<PlayArrow />} onClick={controller.startReview}>
        开始复习
      </Button>
    </FigureCard>
  );
});
