/*
 * Checks what a mouse and a keyboard do in a wide window without touch. One page is opened before
 * the tests and shared by them, so their order matters: a note written by the first is still
 * needed by the fourth, which leaves the tools page open for the two after it. Tests that change
 * the window or the contrast put them back before they end, for the sake of the next.
 */
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { app, button, editor, openMainPage, openPhone, page, see, seePage, startApplication, writeNote } from './roads';

startApplication();
beforeAll(() => openPhone({ viewport: { width: 1280, height: 800 }, hasTouch: false, isMobile: false }));

const subjects = () => page.getByRole('navigation', { name: '学科' });

test('a subject that narrows the library is in sight and can be taken off, however the bar stands', async () => {
  for (const subject of ['语文', '物理']) await writeNote(`${subject}第一课`, subject);
  // A locator is looked up again at each use, so this one serves while the note vanishes and comes
  // back.
  const other = button('语文第一课');
  await subjects().getByRole('button', { name: '物理' }).click();
  await other.waitFor({ state: 'detached' });
  await button('收起学科导航').click();
  await button('取消筛选：物理').click();
  await other.waitFor();
  await button('点击展开学科导航').click();

  // In a window as narrow as a phone, the last subject is scrolled away and stays in sight.
  await page.setViewportSize({ width: 200, height: 800 });
  await subjects().getByRole('button', { name: '物理' }).click();
  await other.waitFor({ state: 'detached' });
  // Puts the bar back to its start and asks which element lies at the button's centre. A button
  // centred at 320 in the window of 200 pixels gives null there, and contains(null) is false; one
  // covered by another element fails likewise.
  const isInSight = () =>
    subjects()
      .getByRole('button', { name: '物理' })
      .evaluate((chosen) => {
        chosen.parentElement!.scrollLeft = 0;
        const { left, width, top, height } = chosen.getBoundingClientRect();
        return chosen.contains(document.elementFromPoint(left + width / 2, top + height / 2));
      });
  expect(await isInSight()).toBe(true);
  await subjects().getByRole('button', { name: '物理' }).click();
  await other.waitFor();
  await page.setViewportSize({ width: 1280, height: 800 });
});

test('Enter sends and Shift+Enter begins a line, Ctrl+S saves, and the buttons follow Ctrl+B', async () => {
  await button('问一问').click();
  await page.getByRole('textbox').fill('第一行');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('第二行');
  await page.keyboard.press('Enter');
  await see('第一行\n第二行');
  expect(await page.getByRole('textbox').inputValue()).toBe('');
  await button('返回').click();

  await button('记一记').click();
  await editor().fill('力');
  await page.keyboard.press('Control+b');
  await expect.poll(() => button('粗体').getAttribute('aria-pressed')).toBe('true');
  await page.keyboard.press('Control+b');
  await expect.poll(() => button('粗体').getAttribute('aria-pressed')).toBe('false');
  await page.keyboard.press('Control+s');
  await seePage('详情');
  await button('返回').click();
});

test('a mouse selects words of an answer, and copies them with their formulas', async () => {
  await button('问一问').click();
  app.backend.controls.answerStream({ when: '什么是力？', text: '它的大小是 $F=ma$，单位是牛顿。' });
  await page.getByRole('textbox').fill('什么是力？');
  await page.keyboard.press('Enter');
  // The button goes when the stream has ended; before that the text could still change under the
  // selection.
  await button('停止').waitFor({ state: 'detached' });
  const answer = page.locator('[data-md-id]', { hasText: '单位是牛顿' }).last();
  const { x, y, width, height } = (await answer.boundingBox())!;
  // Drags along the middle from one pixel inside the left edge to one inside the right, which
  // takes the whole text as long as it fits on one line.
  await page.mouse.move(x + 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width - 1, y + height / 2, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press('Control+c');
  await page.getByRole('textbox').click();
  await page.keyboard.press('Control+v');
  // The formula comes back as its source between dollar signs, not as the characters drawn.
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('它的大小是 $F=ma$，单位是牛顿。');
  await page.getByRole('textbox').fill('');
  await button('返回').click();
});

test('what a swipe or a long press does, a button does for a mouse', async () => {
  await button('语文第一课').click({ button: 'right' });
  await see('已选择: 1');
  await button('取消选择').click();
  await openMainPage('工具');
  await button('操作').first().click();
  await button('删除').click();
  // The countdown wasn't made in this test, so a message with whatever title is accepted.
  await see(/倒数日".*"已删除/);
});

test('in high contrast, what lies above a page has an edge', async () => {
  await page.emulateMedia({ forcedColors: 'active' });
  await button('操作').first().click();
  const sheet = page.getByRole('dialog');
  // The message of the test before may still be going.
  const message = page.getByRole('status').locator('> *', { hasText: '置顶' });
  const edge = (target: Locator) => target.evaluate((element) => getComputedStyle(element).outline);
  expect(await edge(sheet)).toMatch(/^rgb\(.*solid 1px/);
  await button('置顶').click();
  expect(await edge(message)).toMatch(/^rgb\(.*solid 1px/);
  await page.emulateMedia({ forcedColors: 'none' });
});

test('the keys of a keyboard type on a keypad', async () => {
  await button('计算器').click();
  // 7*7 loses its last digit and becomes 7*6, so 42 shows that Backspace and Enter count too.
  await page.keyboard.type('7*7');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('6');
  await page.keyboard.press('Enter');
  await see('42');
  await button('记成绩').click();
  await button('添加成绩').click();
  await button('数学').click();
  await page.keyboard.type('118');
  await see('总分：118');
  await button('返回').click();
});

test('a long note is scrolled by keys as soon as it is open, and printed whole, without bars', async () => {
  await openMainPage('笔记');
  await button('记一记').click();
  await editor().fill('力是改变物体运动状态的原因。\n'.repeat(150));
  await button('保存').click();
  await seePage('详情');
  await page.getByRole('main').last().getByText('力是改变物体运动状态的原因').first().waitFor();
  const wayScrolled = () =>
    page
      .getByRole('main')
      .last()
      .evaluate((content) => content.scrollTop);
  // The key is pressed anew at each attempt, since one press may come too early or move too
  // little.
  await expect
    .poll(async () => {
      await page.keyboard.press('PageDown');
      return wayScrolled();
    })
    .toBeGreaterThan(300);
  await page.keyboard.press('Home');
  await expect.poll(wayScrolled).toBe(0);
  const countPages = async () => {
    // In latin1 one byte is one character, so the binary file can be searched as text; its page
    // tree carries the number of pages, as in /Count 5.
    const print = (await page.pdf({ format: 'A4' })).toString('latin1');
    return Number(/\/Count (\d+)/.exec(print)![1]);
  };
  await expect.poll(countPages).toBeGreaterThan(2);
  // The PDF is made with print styles anyway, but isVisible judges the page as it stands, so the
  // medium has to be switched for it.
  await page.emulateMedia({ media: 'print' });
  expect(await button('返回').isVisible()).toBe(false);
});
