/*
 * Checks where the keyboard focus goes, on one page shared by three tests. press does most of the
 * moving: it steps from the present focus to a target and presses Enter there, so a control that
 * can't be reached makes the test fail. Where the focus must arrive by itself, hasFocus is polled
 * instead, since that may take a moment.
 */
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import {
  app,
  button,
  cardsOfAllKinds,
  describeNote,
  editor,
  openMainPage,
  openPhone,
  page,
  reviewedNote,
  see,
  seePage,
  startApplication,
} from './roads';

startApplication();
beforeAll(() => openPhone());

const hasFocus = (target: Locator) => target.evaluate((element) => element === document.activeElement);

/** Goes on from where the focus stands, and fails where that leads in a circle. */
async function press(target: Locator, way: 'Tab' | 'Shift+Tab' | 'ArrowDown' = 'Tab'): Promise<void> {
  await target.waitFor();
  // A target that already has the focus takes no step. After 40 presses without reaching it, the
  // expectation fails.
  for (let steps = 0; !(await hasFocus(target)); steps++) {
    expect(steps).toBeLessThan(40);
    await page.keyboard.press(way);
  }
  // Right after something has opened, a key counts as little as the second tap of a double tap.
  await page.waitForTimeout(350);
  await page.keyboard.press('Enter');
}

const menuItem = (name: string) => page.getByRole('menuitem', { name });

test('a note is typed, made into a card, tested, reviewed and rated by keyboard alone', async () => {
  describeNote({ title: '惯性', subject: '物理' });
  await press(button('记一记'));
  await expect.poll(() => hasFocus(editor())).toBe(true);
  await page.keyboard.type('- 物体保持原来的运动状态');
  await press(button('粗体'));
  // Typed without a way back to the text, so the button must have left or returned the focus to
  // the editor.
  await page.keyboard.type('不变');
  await press(button('保存'), 'Shift+Tab');
  await seePage('详情');
  await see('物体保持原来的运动状态不变');

  app.backend.controls.answerStream({ when: 'Anki卡片', text: cardsOfAllKinds[2]! });
  await press(button('Anki题卡'));
  await press(page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: '自动生成' }));
  await press(button('生成题卡'));
  await press(button('保存'));
  await press(button('开始测试'));
  await press(button('查看答案'));
  await button('返回题目').waitFor();
  await press(button('会了'));
  // The pages lie on top of each other in this order, and the last 返回 leaves the note itself.
  for (const title of ['测试结果', '我的题卡 (1 道题)', '题卡预览', '详情']) {
    await seePage(title);
    await press(button('返回'));
  }

  await press(button('更多操作'));
  await press(menuItem('开启复习'), 'ArrowDown');
  await press(menuItem('立即复习'), 'ArrowDown');
  await press(button('开始复习'));
  await reviewedNote().waitFor();
  // No step comes before this Enter: what has the focus once the note has appeared must act on it.
  await page.keyboard.press('Enter');
  await press(button('完成'));
  await press(button(/^基本掌握/));
  await see('已完成复习');
});

test('the drawer takes the focus, gives it back when it is closed, and hands it to a chosen page', async () => {
  // The name changes with the state of the drawer, and one locator has to find both.
  const menu = button(/^(打开|关闭)菜单$/);
  const drawer = page.getByRole('navigation', { name: '主菜单' });
  const open = async () => {
    await press(menu, 'Shift+Tab');
    await expect.poll(() => hasFocus(drawer)).toBe(true);
    // Its icon has become an arrow.
    expect(await menu.locator('span').evaluate((icon) => getComputedStyle(icon).rotate)).toBe('180deg');
  };
  await open();
  await page.keyboard.press('Escape');
  await expect.poll(() => hasFocus(menu)).toBe(true);
  await open();
  await press(drawer.getByRole('button', { name: '题库' }));
  await expect.poll(() => hasFocus(page.getByRole('region', { name: 'AI题卡' }))).toBe(true);
});

test('the focus goes on where what had it goes away', async () => {
  await openMainPage('工具');
  const add = button('添加倒数日');
  await press(add);
  await page.keyboard.press('Tab');
  // A single Tab must do, so the focus has to be in the opened choice already, just before 旅行.
  await expect.poll(() => hasFocus(button('旅行'))).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(() => hasFocus(add)).toBe(true);
});
