/*
 * Checks how parts loaded on demand recover when their file fails to load. A mocked loader rejects
 * a set number of times and then succeeds, and the number of its calls shows when a new attempt
 * was made.
 */
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { testScreen } from '@/testing/test_screen';
import { lazyControl, lazyPart } from './failure_boundary';

test('a control whose file is missing takes no room, and comes with the network', async () => {
  const world = await testScreen({ expectedErrors: /offline/ });
  const load = vi.fn(async () => () => <button type="button">ball</button>);
  load.mockRejectedValueOnce(new Error('offline'));
  const Control = lazyControl(load);
  world.show(
    <main>
      <Control />
    </main>,
  );
  // Waits for the failed call first, as the control is empty before loading too.
  await expect.poll(() => load.mock.calls.length).toBe(1);
  await expect.element(browser.getByRole('main')).toBeEmptyDOMElement();
  // The mounted control listens for this event and calls load again.
  window.dispatchEvent(new Event('online'));
  await expect.element(browser.getByRole('button', { name: 'ball' })).toBeVisible();
});

test('a part whose file is missing is asked for again by its button, and wherever it is drawn next', async () => {
  const world = await testScreen({ expectedErrors: /offline|界面显示失败/ });
  const load = vi.fn(async () => ({ name }: { name: string }) => <p>{name}</p>);
  // One failure for the first drawing and one for the retry, so the third call succeeds.
  for (let failure = 0; failure < 2; failure++) load.mockRejectedValueOnce(new Error('offline'));
  const Part = lazyPart(load);
  const show = (name: string) =>
    world.show(
      <Suspense key={name}>
        <Part name={name} />
      </Suspense>,
    );
  const retry = browser.getByRole('button', { name: '重试' });
  show('甲');
  await expect.element(retry).toBeVisible();
  await retry.click();
  await expect.poll(() => load.mock.calls.length).toBe(2);
  await expect.element(retry).toBeVisible();
  show('乙');
  await expect.element(browser.getByText('乙')).toBeVisible();
  expect(load).toHaveBeenCalledTimes(3);
});
