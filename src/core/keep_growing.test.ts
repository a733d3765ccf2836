/*
 * Checks that `keepGrowing` makes no further call while a write is pending, and goes on after that
 * write has failed.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MemoryPreferences } from '@/platform/preferences';
import { testWorld } from '@/testing/test_world';
import { keepGrowing } from './keep_growing';

test('a growing answer waits for a slow phone, instead of filling its line of writes', async () => {
  const world = await testWorld();
  vi.useFakeTimers();
  const slowWrite = new Promise<void>((_, reject) => {
    setTimeout(reject, 3100, new Error('磁盘已满'));
  });
  vi.spyOn(world.find(MemoryPreferences), 'saved').mockReturnValueOnce(slowWrite);
  const keep = vi.fn();
  onTestFinished(keepGrowing(keep));
  await vi.advanceTimersByTimeAsync(3000);
  expect(keep).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  // The call at 500 ms waits until 3100 ms; the ticks at 3500 and 4000 add two more.
  expect(keep).toHaveBeenCalledTimes(3);
});
