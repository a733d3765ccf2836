import { clock } from '@/base/clock';
import { MasteryLevel } from './mastery';
import { improvementPercent, type MemoryHealth } from './memory_health';

const millisecondsPerDay = 86_400_000;

/** What a day's reviews came to. Computed anew when needed, never stored. */
export class DailyReviewSummary {
  private constructor(
    readonly date: Date,
    readonly reviewedCount: number,
    /** The notes reviewed and those due, each counted once. */
    readonly totalCount: number,
    readonly averageHealth: number,
    /** Seconds of today's reviews. */
    readonly totalDuration: number,
    /** From 0 to 1. */
    readonly completionRate: number,
    readonly masteryDistribution: ReadonlyMap<MasteryLevel, number>,
    /** From the mean score before the day's first reviews to that of now, in per cent. */
    readonly averageHealthChange: number,
    /** What will be left of the scores when the notes are due again. */
    readonly averagePredictedHealth: number,
    /** The mean score from before the day's first reviews. */
    readonly averageHealthBefore: number,
  ) {}

  static fromHealthData(records: readonly MemoryHealth[], totalCount: number): DailyReviewSummary {
    const now = clock.now();
    const count = records.length;
    const sum = (value: (health: MemoryHealth) => number) =>
      records.reduce((total, health) => total + value(health), 0);
    const mean = (value: (health: MemoryHealth) => number) => (count === 0 ? 0 : sum(value) / count);
    const levels = Object.values(MasteryLevel);
    const averageHealth = mean((health) => health.score);
    const averageHealthBefore = mean((health) => health.scoreBeforeToday ?? health.score);
    return new DailyReviewSummary(
      now,
      count,
      totalCount,
      averageHealth,
      sum((health) => health.todayDuration),
      totalCount > 0 ? count / totalCount : 0,
      new Map(levels.map((level) => [level, sum((health) => (health.masteryLevel === level ? 1 : 0))])),
      // A mean of the notes' own changes could rise while the scores beside it fall.
      improvementPercent(averageHealthBefore, averageHealth),
      mean((health) => {
        const days = Math.trunc((health.nextReviewTime.getTime() - now.getTime()) / millisecondsPerDay);
        return health.score * health.calculateRetentionRate(days);
      }),
      averageHealthBefore,
    );
  }
}
