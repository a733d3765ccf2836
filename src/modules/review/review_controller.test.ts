import { afterEach, expect, test } from 'vitest';
import { replacePrint } from '@/base/log';
import { registry } from '@/core/registry';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel, ReviewStatus } from '@/models/memory_health';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { ReviewController } from './review_controller';

afterEach(() => registry.reset());

test('a note can be reviewed at once, whether new to the plan or already done', async () => {
  replacePrint(() => {});
  const service = new ReviewService(new MemoryHealthProvider(createMemoryDatabaseFactory()));
  registry.put(ReviewService, await service.init());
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
