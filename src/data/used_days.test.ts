/*
 * Plays a history of phone clocks against UsedDays and checks whether it then calls the clock
 * behind. The days are offsets from one fixed evening; the test moves world.now to each used day,
 * so that the store fills as in real use, and then to the day in question. A second test covers
 * the bound that comes from the build day.
 */
import { expect, test, vi } from 'vitest';
import { startOfDay } from '@/base/clock';
import { testWorld } from '@/testing/test_world';
import { UsedDays } from './used_days';

const first = new Date(2027, 2, 1, 20);
const stretch = (start: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => start + index * step);

test.each([
  ['was a month ahead for an evening', [...stretch(1, 9), 39], 9, false],
  ['was one month ahead and then two, for an evening', [...stretch(1, 9), 39, 69], 9, false],
  ['was a month ahead for three weeks', [...stretch(1, 9), ...stretch(40, 21)], 30, false],
  ['was ahead on the very first day', [90], 1, false],
  ['was a month ahead for ten days, from the second day on', [1, ...stretch(31, 10)], 11, false],
  ['was one day ahead for an evening', stretch(1, 10), 9, false],
  ['was two days ahead for an evening', [...stretch(1, 9), 11], 9, false],
  ['is three days behind', stretch(1, 20), 17, true],
  ['is weeks behind, at a weekend without use', stretch(1, 40).filter((day) => day % 7 < 5), 19, true],
  ['is months behind, and the application is used once a week', stretch(1, 20, 7), 44, true],
  ['shows a day before the installation', stretch(1, 20), -80, true],
  ['shows 1970', [1], -20_000, true],
])('tells whether the clock is behind: it %s', async (_, used, present, isBehind) => {
  const world = await testWorld({ now: first });
  const showDay = (day: number) => {
    world.now = startOfDay(first, day);
  };
  for (const day of used) {
    showDay(day);
    // Nothing is stored at first, so the first day goes in through add; every later day is stored
    // by isClockBehind itself, and only while it answers false.
    if (world.find(UsedDays).areWantedFrom('notes')) world.find(UsedDays).add([]);
    else expect(world.find(UsedDays).isClockBehind()).toBe(false);
  }
  showDay(present);
  // Whoever asks next hears the same.
  for (let asked = 0; asked < 2; asked++) expect(world.find(UsedDays).isClockBehind()).toBe(isBehind);
});

test('a version that was built later than the clock shows tells that it is behind, when no day is known yet', async () => {
  const world = await testWorld({ now: first });
  expect(world.find(UsedDays).isClockBehind()).toBe(false);
  vi.stubGlobal('BUILD_DAY', '2027-03-02');
  expect(world.find(UsedDays).isClockBehind()).toBe(true);
  // The clock now shows the build day itself, and only an earlier day counts as behind.
  world.now = startOfDay(first, 1);
  expect(world.find(UsedDays).isClockBehind()).toBe(false);
});
