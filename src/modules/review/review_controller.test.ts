import { expect, test } from 'vitest';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel, ReviewStatus } from '@/models/memory_health';
import { testWorld } from '@/testing/test_world';
import { ReviewController } from './review_controller';

test('a note can be reviewed at once, whether new to the plan or already done', async () => {
  const service = await (await testWorld({ stores: true })).find(ReviewService).init();
  const controller = new ReviewController();
  await controller.createOrUpdateMemoryHealth(1);
  await service.completeReview(1, MasteryLevel.excellent);
  expect(service.todayReviewList).toEqual([]);
  for (const noteId of [1, 2]) {
    expect(await controller.addNoteToImmediateReviewList(noteId)).toBe(true);
    expect(controller.getMemoryHealth(noteId)?.reviewStatus).toBe(ReviewStatus.pending);
    expect(controller.getDynamicNextReviewTime(noteId)!.getTime()).toBeLessThan(Date.now());
  }
});
