import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { ReviewService } from '@/data/review/review_service';
import type { MemoryHealth } from '@/models/memory_health';

const fiveMinutes = 300_000;

/** What screens ask of the reviews beyond the engine itself. */
export class ReviewController {
  readonly reviewService = registry.find(ReviewService);

  /** Observable; null when the note is not in the review plan. */
  getMemoryHealth(noteId: number): MemoryHealth | null {
    return this.reviewService.getMemoryHealth(noteId);
  }

  /** Observable. */
  getDynamicNextReviewTime(noteId: number): Date | null {
    return this.getMemoryHealth(noteId)?.nextReviewTime ?? null;
  }

  /** Puts the note into the review plan if it isn't there yet. */
  createOrUpdateMemoryHealth(noteId: number): Promise<MemoryHealth> {
    return this.reviewService.createOrUpdateMemoryHealth(noteId);
  }

  removeMemoryHealth(noteId: number): Promise<void> {
    return this.reviewService.removeMemoryHealth(noteId);
  }

  /** Makes the note due now; answers whether it stands in today's list afterwards. */
  async addNoteToImmediateReviewList(noteId: number): Promise<boolean> {
    const overrideNextReviewTime = new Date(clock.now().getTime() - fiveMinutes);
    await this.reviewService.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime });
    await this.reviewService.updateReviewStatus(noteId);
    return this.reviewService.todayReviewList.includes(noteId);
  }
}
