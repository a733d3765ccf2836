/*
 * Runs the application in the one test browser while imitating how other engines behave. Scripts
 * added before the page loads change clicks, focus and broken requests; in the later tests the
 * style sheets or the network are altered instead. Each test opens a phone of its own, because
 * such changes stay with the page or context they were made in.
 */
import { expect, test } from 'vitest';
import { app, button, editor, openPhone, page, photographNote, reload, see, startApplication, typeNote } from './roads';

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
  // Drags from 1 to 31 pixels into the line, which covers its first two characters, 惯性. The last
  // check looks for exactly these.
  await page.mouse.move(x + 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 31, y + height / 2, { steps: 3 });
  await page.mouse.up();
  // The press on the button may take the focus away, and the imitated blur then clears the
  // selection. The selected words must have been remembered by that time.
  await button('写想法').click();
  await see('新建想法');
  expect(await page.getByText('惯性', { exact: true }).last().isVisible()).toBe(true);
});

test('an open drawer is whole where no animation follows its scrolling', async () => {
  await openPhone();
  await button('打开菜单').click();
  // Without this property the animations no longer follow the scroll position. The open drawer
  // must then look finished by its plain styles, with nothing left turned or shifted.
  await page.evaluate(() => {
    for (const { cssRules } of document.styleSheets) {
      for (const rule of cssRules) {
        if (rule instanceof CSSStyleRule) rule.style.removeProperty('animation-timeline');
      }
    }
  });
  const menu = page.getByRole('navigation');
  expect(await menu.locator('img').evaluate((avatar) => getComputedStyle(avatar).rotate)).toBe('none');
  const entry = menu.getByRole('button', { name: '笔记' });
  expect(await entry.evaluate((entry) => getComputedStyle(entry, '::after').translate)).toBe('none');
});

/** Firefox and WebKit break off what a page is still asking for as soon as it is loaded anew, and let its scripts go on. */
const breaksOffEarly = `
  const asked = [];
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (...body) {
    asked.push(this);
    send.apply(this, body);
  };
  const breakOff = () => {
    for (const request of asked.filter(({ readyState }) => readyState < 4)) {
      Object.defineProperties(request, { readyState: { value: 4 }, status: { value: 0 } });
      request.onreadystatechange();
    }
  };
  addEventListener('beforeunload', () => setTimeout(breakOff));`;

test('a question that a reload broke off counts as no failure, and is asked again at once', async () => {
  // As the page is left, the script sets its unfinished requests to readyState 4 and status 0,
  // which is how a lost connection looks.
  await openPhone({ prepare: (context) => context.addInitScript(breaksOffEarly) });
  const { controls } = app.backend;
  controls.answerStream({ when: '电流的单位', silent: true });
  await typeNote('电流的单位');
  // The question must have reached the backend before the reload, or there would be nothing to
  // break off.
  await expect.poll(() => JSON.stringify(controls.requests).includes('电流的单位')).toBe(true);
  // Set before the reload, so that the repeated question gets a title while the first one stays
  // silent.
  controls.answerStream({ when: '电流的单位', text: '{"title": "安培", "subject": "物理"}' });
  // Between the two pages the first one has time for mistakes.
  await page.route(`${app.backend.url}/`, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500));
    await route.continue();
  });
  await reload();
  await page.getByRole('article').getByText('安培').waitFor();
});

test('a page whose script an engine never asks for again comes with the application opened anew', async () => {
  await openPhone();
  // For the student it is the same as a file that stays away.
  const scripts = '**/assets/*.js';
  await page.route(scripts, (route) => route.abort());
  await button('记一记').click();
  // The scripts are still blocked, so the second attempt fails as well and leads to the offer to
  // reopen.
  await button('重试').click();
  await see('这部分内容没有加载成功');
  await page.unroute(scripts);
  // Waiting for the load begins together with the click, so a quick one is not missed.
  await Promise.all([page.waitForEvent('load'), button('重新打开').click()]);
  await button('记一记').click();
  await editor().waitFor();
});
