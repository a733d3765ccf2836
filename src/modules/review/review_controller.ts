import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { ReviewService } from '@/data/review/review_service';
import type { MasteryLevel } from '@/models/mastery';
import type { MemoryHealth } from '@/models/memory_health';

/** How urgent today's review is. */
export enum ReviewUrgency {
  none = 'none',
  low = 'low',
  medium = 'medium',
  high = 'high',
}

const fiveMinutes = 300_000;
const fourDays = 4 * 86_400_000;

/** What screens ask of the reviews beyond the engine itself. Whatever it gives at once is observable. */
export class ReviewController {
  static readonly lives = 'whilePagesUseIt';
  readonly reviewService = registry.find(ReviewService);

  // --- Today

  /** How many notes are due now. */
  get todayReviewCount(): number {
    return this.reviewService.todayReviewList.length;
  }

  /** How many notes were reviewed today, also those that are due again. */
  get reviewedCount(): number {
    return this.reviewService.completedReviewCount;
  }

  /** From 0 to 1: the part of the day's notes that is reviewed and not due again. */
  get reviewProgress(): number {
    const total = this.reviewService.todayTotalCount;
    return total === 0 ? 1 : (total - this.todayReviewCount) / total;
  }

  get hasReviewsDue(): boolean {
    return this.reviewService.hasReviewsDue;
  }

  /** Rises with the number of notes due, with what is forgotten of them, and when one has waited for days. */
  get reviewUrgency(): ReviewUrgency {
    if (!this.hasReviewsDue) return ReviewUrgency.none;
    const due = this.reviewService.todayReviewList.flatMap((noteId) => this.getMemoryHealth(noteId) ?? []);
    const meanScore = due.length === 0 ? 100 : due.reduce((sum, { score }) => sum + score, 0) / due.length;
    const now = clock.now().getTime();
    const points =
      (this.todayReviewCount > 10 ? 3 : this.todayReviewCount > 5 ? 2 : 1) +
      (meanScore < 30 ? 3 : meanScore < 60 ? 2 : 1) +
      (due.some(({ nextReviewTime }) => now - nextReviewTime.getTime() >= fourDays) ? 3 : 1);
    return points >= 8 ? ReviewUrgency.high : points >= 5 ? ReviewUrgency.medium : ReviewUrgency.low;
  }

  // --- The reviews of one note

  /** Null when the note is not in the review plan. */
  getMemoryHealth(noteId: number): MemoryHealth | null {
    return this.reviewService.getMemoryHealth(noteId);
  }

  getDynamicNextReviewTime(noteId: number): Date | null {
    return this.getMemoryHealth(noteId)?.nextReviewTime ?? null;
  }

  /**
   * When the note would be due if it followed its last review by the interval planned for it, however well it was known;
   * after the last planned one, when it is really due.
   */
  getPlannedNextReviewTime(noteId: number): Date | null {
    const health = this.getMemoryHealth(noteId);
    if (!health) return null;
    const { steps, lastReview } = health.progress;
    const interval = health.reviewIntervals[steps.length];
    if (!interval) return health.nextReviewTime;
    return new Date((lastReview ?? health.firstLearnedAt).getTime() + interval.toDuration() * 1000);
  }

  /** Records a review. A note that isn't in the plan yet joins it. Answers whether it is stored. */
  async completeReview(noteId: number, level: MasteryLevel): Promise<boolean> {
    if (!(await this.reviewService.load())) return false;
    await this.reviewService.createOrUpdateMemoryHealth(noteId);
    return this.reviewService.completeReview(noteId, level);
  }

  /** Puts the note into the review plan if it isn't there yet. */
  createOrUpdateMemoryHealth(noteId: number): Promise<MemoryHealth> {
    return this.reviewService.createOrUpdateMemoryHealth(noteId);
  }

  /** Answers whether the record is stored. What is not stored holds until the application ends, and is tried again. */
  async saveMemoryHealth(health: MemoryHealth): Promise<boolean> {
    const isStored = await this.reviewService.saveMemoryHealth(health);
    await this.reviewService.refreshTodayReviewList();
    return isStored;
  }

  removeMemoryHealth(noteId: number): Promise<boolean> {
    return this.reviewService.removeMemoryHealth(noteId);
  }

  /** Makes the note due now; answers whether it stands in today's list afterwards. */
  async addNoteToImmediateReviewList(noteId: number): Promise<boolean> {
    // What is due already stays due since then: the present time may be that of a wrong clock.
    const times = [clock.now().getTime() - fiveMinutes, this.getDynamicNextReviewTime(noteId)?.getTime() ?? Infinity];
    const overrideNextReviewTime = new Date(Math.min(...times));
    await this.reviewService.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime });
    await this.reviewService.updateReviewStatus(noteId);
    return this.reviewService.todayReviewList.includes(noteId);
  }
}
