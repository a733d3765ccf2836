import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { button, goBack, openMainPage, openPhone, page, startApplication, writeNote } from './roads';

startApplication();
beforeAll(() => openPhone());

/**
 * The buttons in sight that a finger misses: next to them, less than 22 px from their middle, nothing answers. Also those
 * with an edge that answers for a neighbour, and those whose middle lies too near to that of a neighbour.
 */
function findMissedButtons(): (string | null)[] {
  const neighbours = 'button, a, [role=button], input, textarea, select, label, [contenteditable=true]';
  const isMissed = (button: Element): boolean => {
    const { left, top, width, height } = button.getBoundingClientRect();
    const meet = (reach: (size: number) => number) => {
      const [x, y] = [reach(width / 2), reach(height / 2)];
      return [
        [x, 0],
        [-x, 0],
        [0, y],
        [0, -y],
      ].map(([right, down]) => document.elementFromPoint(left + width / 2 + right!, top + height / 2 + down!));
    };
    const edges = meet((half) => half - 1);
    // Lies beneath something, or partly beyond the screen.
    if (edges.includes(null) || !edges.some((met) => button.contains(met))) return false;
    return (
      edges.some((met) => !button.contains(met)) ||
      // A card that can be tapped shows it by the cursor only.
      meet((half) => Math.max(half - 1, 21)).some(
        (met) => met && !met.closest(neighbours) && getComputedStyle(met).cursor !== 'pointer',
      )
    );
  };
  const buttons = [...document.querySelectorAll('button:enabled, a')].filter((button) => !button.closest('[inert]'));
  const middles = buttons.map((button) => {
    const { left, top, width, height } = button.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    return { button, x, y, isMet: button.contains(document.elementFromPoint(x, y)) };
  });
  const isCrowded = (button: Element): boolean => {
    const own = middles.find((middle) => middle.button === button)!;
    const isNear = ({ x, y }: typeof own) => Math.abs(x - own.x) < 40 && Math.abs(y - own.y) < 40;
    // The dots below a card lie closer: a wrong one only shows another card.
    const isDot = button.matches(':has(> i:only-child)');
    return !isDot && own.isMet && middles.some((other) => other !== own && other.isMet && isNear(other));
  };
  return buttons
    .filter((button) => isMissed(button) || isCrowded(button))
    .map((button) => button.ariaLabel ?? button.textContent);
}

async function expectNoneMissed(place: string, shown: Locator): Promise<void> {
  await shown.last().waitFor();
  await expect.poll(() => page.evaluate(findMissedButtons), { message: place }).toEqual([]);
}

test('a finger meets every button', async () => {
  await button('分组管理').click();
  await button('创建新分组').click();
  await page.getByRole('textbox').last().fill('期末');
  await button('创建').click();
  await expectNoneMissed('笔记分组', button('修改 期末'));
  await goBack();
  await writeNote('浮力', '物理', ['力', '力学', '密度']);
  await button('更多').click();
  await page.getByRole('menuitem', { name: '关键词筛选' }).click();
  await expectNoneMissed('关键词筛选', button('力学'));
  await goBack();
  await expectNoneMissed('笔记', button('更多操作'));
  await button('更多操作').click();
  await expectNoneMissed('更多操作', page.getByRole('menuitem'));
  await goBack();
  const mainPages = { 题库: button('错题本'), 数据: button('按周'), 工具: button('计算器'), 我的: button('学科管理') };
  for (const [name, shown] of Object.entries(mainPages)) {
    await openMainPage(name);
    await expectNoneMissed(name, shown);
  }
});

test('a finger meets every key of the calculator with large text on a small phone', async () => {
  await openMainPage('工具');
  await page.setViewportSize({ width: 360, height: 660 });
  await page.evaluate(() => {
    document.documentElement.style.fontSize = '200%';
  });
  await button('计算器').click();
  await expectNoneMissed('计算器', button('等于'));
});
