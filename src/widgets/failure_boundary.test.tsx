import { expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { testScreen } from '@/testing/test_screen';
import { lazyControl } from './failure_boundary';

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
  await expect.poll(() => load.mock.calls.length).toBe(1);
  await expect.element(browser.getByRole('main')).toBeEmptyDOMElement();
  window.dispatchEvent(new Event('online'));
  await expect.element(browser.getByRole('button', { name: 'ball' })).toBeVisible();
});
