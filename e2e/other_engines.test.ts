import { expect, test } from 'vitest';
import { button, openPhone, page, photographNote, see, startApplication } from './roads';

startApplication();

/** What differs in WebKit, and so on every iPhone. */
const asInWebKit = `
  const { click, blur } = HTMLElement.prototype;
  // After anything that had to be waited for, a click opens no files.
  HTMLInputElement.prototype.click = function () {
    if (this.type !== 'file') click.call(this);
  };
  HTMLElement.prototype.blur = function () {
    if (this === document.activeElement) getSelection().removeAllRanges();
    blur.call(this);
  };`;

test('an engine with other habits opens the photos, and leaves selected what a mouse has selected', async () => {
  await openPhone({ prepare: (context) => context.addInitScript(asInWebKit) });
  await photographNote('1. 惯性是物体的性质', { title: '牛顿第一定律' });
  const line = page.getByText('惯性是物体的性质').last();
  const { x, y, height } = (await line.boundingBox())!;
  await page.mouse.move(x + 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 31, y + height / 2, { steps: 3 });
  await page.mouse.up();
  await button('写想法').click();
  await see('新建想法');
  expect(await page.getByText('惯性', { exact: true }).last().isVisible()).toBe(true);
});
