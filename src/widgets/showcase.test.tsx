/*
 * Runs the showcase in a real browser with a short period and records which dot is marked as
 * current, frame by frame.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { Showcase } from './showcase';

const cards = ['甲', '乙', '丙'].map((title) => ({ title, color: '#123456', content: null }));
/**
 * Searches the whole page, so only one showcase may be mounted at a time; -1 when no dot is
 * current.
 */
const front = () =>
  browser
    .getByRole('button')
    .elements()
    .findIndex((dot) => dot.ariaCurrent === 'true');

/** Which cards were in front, one after the other. */
async function watch(): Promise<number[]> {
  const seen = [front()];
  // 800 ms cover the full round of three cards at 100 ms each, and leave time in which an unwanted
  // second round would show.
  for (const end = performance.now() + 800; performance.now() < end; await new Promise(requestAnimationFrame)) {
    if (front() !== seen.at(-1)) seen.push(front());
  }
  return seen;
}

test('each card comes once, and none by itself for those who asked for calm or have chosen one', async () => {
  const screen = await render(<Showcase cards={cards} period={100} />);
  expect(await watch()).toEqual([0, 1, 2, 0]);
  await screen.getByRole('button', { name: '乙' }).click();
  expect(await watch()).toEqual([1]);
  await screen.unmount();

  // Set before rendering, because the showcase reads it only for its initial state.
  navigator.isStill = true;
  onTestFinished(() => {
    navigator.isStill = false;
  });
  await render(<Showcase cards={cards} period={100} />);
  expect(await watch()).toEqual([0]);
});
