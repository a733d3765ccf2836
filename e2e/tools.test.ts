/*
 * Works the score book and the calculator with raw touches, to prove that taps, swipes, drags and
 * overlapping thumbs are told apart and that no key is lost or out of reach. `fingers` sends
 * touches through the browser's debugging protocol; `drag` builds moves from them, and `middleOf`
 * says where to aim. Each test opens a phone of its own at a fixed time, on which the dates in the
 * rows depend.
 */
import type { Locator } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { button, openMainPage, openPhone, page, reload, see, seePage, startApplication } from './roads';

startApplication();
beforeEach(() => openPhone({ viewport: { width: 360, height: 640 }, time: '2027-03-01T20:00+08:00' }));

interface Point {
  x: number;
  y: number;
}

async function middleOf(target: Locator): Promise<Point> {
  // An element that is not visible has no box, and the test then fails here.
  const { x, y, width, height } = (await target.boundingBox())!;
  return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

/** Real fingers, so that the browser itself tells a tap from a swipe and from a scroll. */
async function fingers() {
  const session = await page.context().newCDPSession(page);
  return {
    touch: (
      type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
      ...touchPoints: (Point & { id?: number })[]
    ) => session.send('Input.dispatchTouchEvent', { type, touchPoints }),
    slowDown: (rate: number) => session.send('Emulation.setCPUThrottlingRate', { rate }),
  };
}

/** Holds for a moment before the finger moves, where `wait` says so. */
async function drag(from: Point, to: Point, wait = 0): Promise<void> {
  const { touch } = await fingers();
  await touch('touchStart', from);
  await page.waitForTimeout(wait);
  // Ten steps of 16 ms: from 100 to 200 the finger passes 110, 120 and so on, and ends exactly at
  // 200.
  for (let step = 1; step <= 10; step++) {
    const part = step / 10;
    await touch('touchMove', { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part });
    await page.waitForTimeout(16);
  }
  await touch('touchEnd');
}

const openGrades = async () => {
  await openMainPage('工具');
  await button('记成绩').click();
};
/**
 * Rows are known by the date in their name, such as `03-01`; other buttons on the page have none.
 */
const rows = () =>
  page
    .getByRole('main')
    .last()
    .getByRole('button', { name: /\d\d-\d\d/ });

async function typeScore(subject: string, keys: string): Promise<void> {
  // The name ends with the subject but may begin with a score already typed, as in `1语文`, so only
  // the end is matched.
  await button(new RegExp(`${subject}$`)).click();
  for (const key of keys) await button(key).click();
}

test('the scores of an exam are typed, sorted, looked back on and deleted; a new start finds all as it was left', async () => {
  await openGrades();
  await see('还没有成绩记录');
  // Its place belongs to the menu button.
  expect(await button('返回').count()).toBe(0);
  await button('添加成绩').click();
  await button('添加').click();
  await page.getByPlaceholder('请输入学科名称').fill('信息');
  await button('确定').click();
  await typeScore('语文', '120');
  await typeScore('信息', '95');
  // What was typed outlives the page.
  await button('返回').click();
  await button('添加成绩').click();
  await see('已恢复未保存的内容');
  await typeScore('数学', '87.5');
  // 120 + 95 + 87.5: the two scores typed before the page was left count together with the new
  // one.
  await see('总分：302.5');
  await button('完成').click();

  const texts = (...names: string[]) => names.map((name) => new RegExp(`^${name}月考03-01`));
  const expectRows = async (...names: string[]) => {
    // The number of rows is awaited first; their texts are then read once and compared in order.
    await expect.poll(() => rows().count()).toBe(names.length);
    const found = await rows().allTextContents();
    for (const [index, text] of texts(...names).entries()) expect(found[index]).toMatch(text);
  };
  // Without an order of the student's own, a new subject is the first to have a place.
  await expectRows('信息', '语文', '数学');
  const [first, last] = await Promise.all([middleOf(rows().first()), middleOf(rows().last())]);
  // The finger rests for 400 ms before it moves, which makes this a drag of the row and not a
  // swipe. It ends 10 pixels below the middle of the last row, to drop behind it.
  await drag(first, { x: last.x, y: last.y + 10 }, 400);
  // For 50 ms after a drop its own click is awaited and swallowed; no student is that fast.
  await page.waitForTimeout(100);
  await expectRows('语文', '数学', '信息');

  await button('显示成绩').click();
  await see('87.5');
  await rows().nth(1).click();
  await see('成绩趋势分析');
  await see('2027年03月01日');
  // 87.5 out of 150.
  await page.getByRole('dialog').getByText('58.3%').waitFor();
  await button('关闭').click();

  const { x, y } = await middleOf(rows().first());
  // The same touch without the rest: 240 pixels to the left ask for the deletion of the row.
  await drag({ x: x + 120, y }, { x: x - 120, y });
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expectRows('数学', '信息');

  await reload();
  await openGrades();
  await expectRows('数学', '信息');
  // The order and the deletion outlive the reload, but scores that were shown are hidden again.
  await see('***');
});

test('two thumbs that overlap lose no key, on a slow phone too', async () => {
  const { touch, slowDown } = await fingers();
  /** Ten keys in a second; each finger comes down before the last one has left. */
  const type = async (...keys: string[]) => {
    // The places are measured beforehand, so that looking them up takes no time between the keys.
    const places = await Promise.all(keys.map((key) => middleOf(button(key))));
    const points = places.map((place, index) => ({ ...place, id: index % 2 }));
    // The touches are collected and not awaited one by one; otherwise a slow page would slow the
    // fingers too, and they would no longer overlap.
    const sent: Promise<unknown>[] = [];
    for (const [index, point] of points.entries()) {
      const last = points.slice(0, index).slice(-1);
      sent.push(touch('touchStart', ...last, point));
      await page.waitForTimeout(50);
      if (index > 0) sent.push(touch('touchEnd', ...last));
      await page.waitForTimeout(50);
    }
    await Promise.all([...sent, touch('touchEnd')]);
  };
  await openMainPage('工具');
  await button('计算器').click();
  await seePage('计算器');
  // Makes the processor six times slower, but only once the page stands; a rate of 1 is full
  // speed.
  await slowDown(6);
  await type(...'1234567890');
  await see('1234567890');

  await slowDown(1);
  await button('记成绩').click();
  await button('添加成绩').click();
  await button('数学').click();
  await slowDown(6);
  // 12 becomes 1, then 134, then 1 again after two deletions, and finally 15.7. One lost or
  // doubled key would change the sum.
  await type('1', '2', '退格', '3', '4', '退格', '退格', '5', '.', '7');
  await see('总分：15.7');
});

/** However busy the machine is. */
async function atOnce(taps: () => Promise<void>): Promise<void> {
  // Stops the page's clock at a moment ahead of it, so that for the page no time passes between
  // the taps, however long they really take.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 10_000);
  await taps();
  await page.clock.resume();
}

test('touches that were none type nothing, and a second Enter opens nothing', async () => {
  const { touch } = await fingers();
  await openGrades();
  await button('添加成绩').click();
  await button('语文').click();
  const typed = () => page.getByRole('button', { pressed: true }).last().textContent();
  await button('1').tap();
  // Neither a finger that slides from 7 to 8 nor a touch that is cancelled on 9 is a tap, so the 1
  // stays alone.
  await drag(await middleOf(button('7')), await middleOf(button('8')));
  await touch('touchStart', await middleOf(button('9')));
  await touch('touchCancel');
  expect(await typed()).toBe('1语文');

  await button(/^设置满分/).tap();
  await atOnce(async () => {
    await button('确定').tap();
    // The 9 is tapped in the same moment that the dialog is confirmed, so it must not count as a
    // key.
    await button('9').tap();
  });
  expect(await typed()).toBe('1语文');
  // A mouse clicks where it means to.
  await button('2').click();
  expect(await typed()).toBe('12语文');

  await button('添加').click();
  await page.getByPlaceholder('请输入学科名称').fill('日语');
  await atOnce(async () => {
    await page.keyboard.press('Enter');
    // The second Enter waits until the dialog is hidden, so it reaches the page beneath, which
    // must not open the dialog again.
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
    await page.keyboard.press('Enter');
  });
  await see('学科"日语"添加成功');
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('all keys are there on a turned and on a divided screen', async () => {
  const expectKeys = async (...names: string[]) => {
    for (const [width, height] of [
      [422, 390],
      [320, 300],
    ] as const) {
      await page.setViewportSize({ width, height });
      for (const name of names) {
        // Waits until the page has turned.
        await button(name).click({ trial: true });
        const key = (await button(name).boundingBox())!;
        // The whole key has to be in view, not just its middle: on the width of 320, a key from
        // 250 to 330 would fail.
        expect(key.x >= 0 && key.x + key.width <= width && key.y + key.height <= height, name).toBe(true);
      }
    }
  };
  const digits = [...'0123456789.', '退格'];
  await openMainPage('工具');
  await button('计算器').click();
  await expectKeys(...digits, '加', '等于', '清除', 'sin', '向上取整');
  await button('记成绩').click();
  await button('添加成绩').click();
  await expectKeys(...digits);
});
