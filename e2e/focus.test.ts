/*
 * Follows the focus timer through one long test on a clock moved by hand. The minutes add up
 * across sessions: 10 and 5 of the first, with the pause left out, and 6 of the second make the 21
 * that two pages show at the end.
 */
import { beforeAll, expect, test } from 'vitest';
import { button, openMainPage, openPhone, page, reload, see, startApplication, typeNote } from './roads';

startApplication();
beforeAll(() => openPhone({ time: '2027-03-01T20:00+08:00' }));

/** Drags the hand of the dial from 25 minutes. */
async function dial(minutes: number): Promise<void> {
  const { x, y, width, height } = (await page.getByRole('slider', { name: '时长' }).boundingBox())!;
  const moveTo = (minute: number) => {
    // Minute 25 is at 150 degrees, 60 pixels right of the centre and 104 below it. Minute 85 is
    // the same point after a full turn.
    const angle = (minute / 60) * 2 * Math.PI;
    return page.mouse.move(x + width / 2 + 120 * Math.sin(angle), y + height / 2 - 120 * Math.cos(angle));
  };
  await moveTo(25);
  await page.mouse.down();
  // For 85, twelve moves lead from 30.3 to 85.3. Small steps let the dial follow the full turn,
  // and the 0.3 puts the hand just past a mark rather than just short of it.
  for (let minute = 25; minute < minutes; minute += 5) await moveTo(minute + 5.3);
  await page.mouse.up();
}

test('a session is dialled, seen on several pages, paused, cut off by a new start; the day keeps its minutes', async () => {
  await button('免打扰').click();
  await button('知道了，不再展示').click();

  await button('免打扰').hover();
  // The button is held until the dial appears, which makes this a long press.
  await page.mouse.down();
  await page.getByRole('slider', { name: '时长' }).waitFor();
  await page.mouse.up();
  await dial(85);
  await button('确定').click();
  await page.getByRole('dialog', { name: '选择模式' }).getByText('85分钟').first().waitFor();
  await button(/^勿扰模式/).click();
  const notice = page.getByText('当前设备无法锁定屏幕，仅计时');
  await notice.waitFor();
  await notice.waitFor({ state: 'hidden' });

  await openMainPage('我的');
  await page.clock.fastForward(10 * 60_000);
  await button('专注计时').click();
  // Of 85 minutes 75 are left, less the seconds that have run meanwhile.
  await expect.poll(() => page.getByRole('timer').textContent()).toBe('1h14m');
  await button('暂停').click();
  await page.clock.fastForward(30 * 60_000);
  await see('已暂停');
  await button('继续').click();
  await page.clock.fastForward(5 * 60_000);
  // The 30 paused minutes don't count: 85 less 10 and 5 is 70, again less some seconds.
  await expect.poll(() => page.getByRole('timer').textContent()).toBe('1h09m');
  // The last minutes are written down with the next tick.
  await page.clock.runFor(2000);
  await reload();

  await button('免打扰').dblclick();
  await see('已开启25分钟专注模式');
  await page.clock.fastForward(6 * 60_000);
  await button('专注计时').click();
  await see('21/120分钟');
  await button('结束').click();
  await button('免打扰').waitFor();

  await typeNote('圆的面积');
  await button('专注助手').click();
  await page.getByRole('menuitem', { name: '设置' }).click();
  await see('已专注 21 分钟');
});
