/*
 * Reloads a phone almost in the same moment as a step back, round after round on one page, and
 * checks that the back key still closes the page opened next.
 */
import { beforeAll, test } from 'vitest';
import { button, editor, goBack, openPhone, page, reload, seePage, startApplication } from './roads';

startApplication();
beforeAll(() => openPhone());

test('the back key closes a page, also after a reload in the middle of a step back', async () => {
  // Milliseconds after which a reload often meets the step, but not always.
  for (const pause of [1, 2, 3, 1, 2, 3]) {
    await button('问一问').click();
    await button('学习足迹').click();
    await seePage('历史消息');
    // Left unawaited so that the reload can fall into the step; the call may fail when its page
    // goes away.
    void page.evaluate(() => history.back()).catch(() => {});
    await page.waitForTimeout(pause);
    await reload();
    await button('记一记').click();
    await editor().waitFor();
    await goBack();
    await editor().waitFor({ state: 'hidden' });
  }
});
