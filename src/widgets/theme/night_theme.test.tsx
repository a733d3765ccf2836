/*
 * Opens the same dialog above a page with `isNight` and above one without, and takes the red part
 * of its background as the brightness.
 */
import { expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { testScreen } from '@/testing/test_screen';

test('on a light phone only what lies above a dark page is dark', async () => {
  await testScreen();
  const brightnessAbove = async (isNight?: true) => {
    const page = navigator.to({ view: () => null, isNight });
    const dialog = navigator.dialog(() => <p>退出自习？</p>, { label: '退出自习' });
    const box = browser.getByRole('dialog', { name: '退出自习' });
    await expect.element(box).toBeVisible();
    const [red] = getComputedStyle(box.element()).backgroundColor.match(/\d+/g)!;
    dialog.close();
    page.close();
    // The next round looks for a dialog of the same name, so this one must be gone first.
    await expect.element(box).not.toBeInTheDocument();
    return Number(red);
  };
  expect(await brightnessAbove(true)).toBeLessThan(80);
  expect(await brightnessAbove()).toBeGreaterThan(200);
});
