/*
 * Takes a student through the room for one, from the choice of a plan to the report, in minutes
 * that the test moves on the phone's clock. Both tests open a fresh phone and begin with
 * studyAlone. The first goes through a whole plan with a pause, the second leaves early while the
 * backend gives no answers about rooms.
 */
import { expect, test } from 'vitest';
import { app, button, editor, openMainPage, openPhone, page, see, startApplication } from './roads';

startApplication();
const minute = 60_000;
// The phone's clock is ahead of the backend's.
const now = () => ({ time: new Date(Date.now() + 7 * minute).toISOString() });

const timer = () => page.getByRole('timer').last();
/**
 * The whole minutes before the colon: "109:58" gives 109.
 */
const minutesLeft = async () => Number((await timer().textContent())!.split(':')[0]);

async function studyAlone(plan: RegExp): Promise<void> {
  await button('自习室').click();
  await button('单人自习室').click();
  await button(plan).click();
}

test('a session is paused, rests, goes on while the screen is off, and ends beneath the note that is being written', async () => {
  await openPhone(now());
  await button('免打扰').click();
  await button('知道了，不再展示').click();
  await button('免打扰').click();
  await button('专注计时').waitFor();
  await studyAlone(/高效冲刺/);
  await see('勿扰模式·专注学习中');
  // The time of the room takes the place of the student's own.
  await expect.poll(() => button('专注计时').count()).toBe(0);
  await see('专注时间 1/4 轮');
  await page.clock.fastForward(5 * minute);
  // The plan takes 115 minutes with its rests. Five have passed and a few seconds more, so the
  // display is below 110.
  await expect.poll(minutesLeft).toBe(109);
  await button(/点击暂停/).click();
  await page.clock.fastForward(3 * minute);
  await see('⏸️ 暂停中');
  expect(await minutesLeft()).toBe(109);
  await button(/点击继续/).click();
  // With the 5 minutes before the pause this makes 26, one minute into the first rest. Ten more
  // make 36, which lies in the second round.
  await page.clock.fastForward(21 * minute);
  await see('☕ 短暂休息');
  await page.clock.fastForward(10 * minute);
  await see('专注时间 2/4 轮');

  await button('记一记').click();
  await editor().fill('写到一半');
  // The last of 115 minutes: 5 + 21 + 10 + 79. The 3 minutes of the pause count as time spent,
  // hence 118 in the report, but not as study.
  await page.clock.fastForward(79 * minute);
  await page.clock.runFor(2000);
  await see('🎉 学习完成');
  await page.clock.runFor(3000);
  // The end has not taken the page away from the writer; the report shows after going back.
  await see('写到一半');
  await button('返回').click();
  await see(/投入时间共计1小时58分钟。/);
  await see(/专注学习115分钟/);

  const [download] = await Promise.all([page.waitForEvent('download'), button('分享').click()]);
  expect(download.suggestedFilename()).toMatch(/^study_report_\d+\.png$/);
  await button('返回首页').click();
  await button('自习室').waitFor();
});

test('while the backend is silent, the clock runs at once, and who leaves has within seconds a report that agrees with the statistics', async () => {
  // It creates the room and says no more.
  app.backend.controls.answerJson('/api/study-rooms/', { silent: true, times: 100 });
  await openPhone(now());
  await studyAlone(/深度专注/);
  // The count of 50 minutes has begun, though the backend has not answered.
  await see(/^49:/);
  await see('🔕 勿扰模式·专注学习中');
  // Half a minute counts as one.
  await page.clock.fastForward(40_000);
  await button('退出学习').click();
  await button('确定退出').click();
  await see(/投入时间共计1分钟/);
  await see(/专注学习1分钟/);
  await button('返回首页').click();
  await openMainPage('数据');
  // The same single minute as in the report.
  await see(/^1分钟$/);
});
