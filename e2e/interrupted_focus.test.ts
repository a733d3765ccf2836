/*
 * Ends the application in the middle of a session and checks that the next start offers to go on
 * with it. Before each test the clock is set back twelve minutes, and focusUntilThePhoneEndsIt
 * moves it forward by the same twelve, so that it is about right when the application ends.
 */
import { beforeEach, expect, test } from 'vitest';
import { tapTwice } from './application';
import {
  button,
  editor,
  endAndReopen,
  openLastingPhone,
  openMainPage,
  page,
  reload,
  see,
  startApplication,
} from './roads';

startApplication();

const minute = 60_000;

/** Where it is about noon, the session begins on the day on which it ends, at whatever hour the test runs. */
function noonZone(): string {
  // At 20 o'clock UTC hours is -8 and gives Etc/GMT+8, at 3 o'clock it is 9 and gives Etc/GMT-9.
  // The sign in these names is turned round: GMT+8 lies eight hours behind UTC, where it is then
  // 12.
  const hours = 12 - new Date().getUTCHours();
  return `Etc/GMT${hours > 0 ? '-' : '+'}${Math.abs(hours)}`;
}

beforeEach(async () => {
  await openLastingPhone({ timezoneId: noonZone() });
  // At the next start the phone's clock is right again, and must not lie before the session.
  await page.clock.install({ time: Date.now() - 12 * minute });
  await reload();
});

async function focusUntilThePhoneEndsIt(): Promise<void> {
  await page.clock.fastForward(12 * minute);
  await button('记一记').click();
  await editor().fill('写到一半');
  await endAndReopen('写到一半');
  await see('上次专注被中断，已记录12分钟');
}

test('a session that the phone ends is offered until the student answers, and all its minutes count', async () => {
  await button('免打扰').click();
  await button('知道了，不再展示').click();
  await button('免打扰').dblclick();
  await see('已开启25分钟专注模式');
  await focusUntilThePhoneEndsIt();
  // Ended once more with the offer unanswered, which must still stand afterwards.
  await endAndReopen();
  await tapTwice(button('继续'));
  // The 25 minutes less the 12 recorded.
  await see('已开启13分钟专注模式');
  await button('专注计时').click();
  await see('12/120分钟');
  await button('收起').click();
  await openMainPage('数据');
  await page.getByRole('region', { name: '关键数据' }).getByText('12分钟').waitFor();
});

test('without a network, too, the offer leads back into a room for one, which goes on where it was', async () => {
  await button('自习室').click();
  await button('单人自习室').click();
  await button(/高效冲刺/).click();
  await see('勿扰模式·专注学习中');
  await focusUntilThePhoneEndsIt();
  await page.context().setOffline(true);
  await tapTwice(button('继续'));
  // The seconds are left open, as the timer runs on.
  await expect.poll(() => page.getByRole('timer').textContent()).toMatch(/^102:/);
  await button('退出学习').click();
  await button('确定退出').click();
  await see(/投入时间共计12分钟/);
  await see(/专注学习12分钟/);
});
