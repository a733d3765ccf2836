/*
 * Sums up one note's memory in four figures: its score and mastery level, drawn in the colour of
 * that level, and the count and total duration of its reviews.
 */
import { observer } from 'mobx-react-lite';
import { MasteryLevel } from '@/models/mastery';
import type { MemoryHealth } from '@/models/memory_health';
import { Figure, FigureCard, Figures } from '@/widgets/figures';
import { masteryColors } from '../mastery_colors';

const levels = Object.values(MasteryLevel);

export const MemoryMetricsCard = observer(({ memoryHealth }: { memoryHealth: MemoryHealth }) => {
  const { score, masteryLevel, masteryLevelText, reviewHistory } = memoryHealth;
  const color = masteryColors[masteryLevel];
  // Counted from one, so the first of n levels gives 1/n and the last gives 1. The order is that
  // of Object.values, so reordering MasteryLevel changes this share.
  const level = (levels.indexOf(masteryLevel) + 1) / levels.length;
  const seconds = reviewHistory.reduce((sum, { duration }) => sum + duration, 0);
  return (
    <FigureCard title="核心指标">
      <Figures>
        <Figure name="健康度" value={`${score.toFixed(1)}%`} color={color} part={score / 100} />
        <Figure name="掌握程度" value={masteryLevelText} color={color} part={level} />
        <Figure name="复习次数" value={`${reviewHistory.length}次`} />
        <Figure name="总时长" value={formatDuration(seconds)} />
      </Figures>
    </FigureCard>
  );
});

/**
 * Leftovers are cut off, not rounded: 119 gives 1分钟, and 3725 gives 62 minutes and so 1小时2分. An
 * empty history gives 0秒.
 */
function formatDuration(seconds: number): string {
  if (seconds < 60) return `${seconds}秒`;
  const minutes = Math.trunc(seconds / 60);
  return minutes < 60 ? `${minutes}分钟` : `${Math.trunc(minutes / 60)}小时${minutes % 60}分`;
}
