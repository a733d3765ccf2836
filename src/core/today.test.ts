import { autorun } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { registry } from './registry';
import { today } from './today';

afterEach(() => {
  registry.reset();
  vi.useRealTimers();
});

test('a new day is told at midnight, and on return when the phone slept over it', () => {
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 22) });
  const lifecycle = registry.put(AppLifecycle, new MemoryLifecycle()) as MemoryLifecycle;
  const seen: string[] = [];
  const stop = autorun(() => seen.push(today.key));
  vi.advanceTimersByTime(26 * 3_600_000);
  expect(seen).toEqual(['2027-03-01', '2027-03-02', '2027-03-03']);

  lifecycle.setInForeground(false);
  vi.setSystemTime(new Date(2027, 2, 5, 9));
  lifecycle.setInForeground(true);
  expect(seen.at(-1)).toBe('2027-03-05');
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
