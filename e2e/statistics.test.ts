/*
 * Follows what a student does to the two places where it is counted: the events that the backend
 * is sent, and the figures on "数据" and behind its shared link. The tests act through the pages,
 * and received() then reads the names of the events from the requests that the backend has
 * recorded. Uploads happen in their own time, so their arrival is polled for. The last test puts a
 * Network between phone and backend, takes it away for half an hour of the phone's time and brings
 * it back.
 */
import { afterEach, expect, test } from 'vitest';
import { tapTwice } from './application';
import { Network } from './network';
import {
  app,
  button,
  describeNote,
  endAndReopen,
  openCardMenu,
  openLastingPhone,
  openMainPage,
  openPhone,
  page,
  reload,
  see,
  seePage,
  startApplication,
  typeNote,
  writeNote,
} from './roads';

startApplication();
// The tests share one application, so a phone left open could go on uploading into the next test.
afterEach(() => app.closePhones());

const minute = 60_000;

/**
 * The events that the backend has been sent. One may come again when the phone ended the application before it had heard
 * of the answer; it counts once by its id.
 */
function received(): string[] {
  const uploads = app.backend.controls.requests.filter(({ url }) => url === '/api/statistics/events/batch');
  const events: Record<string, string>[] = uploads.flatMap(({ body }) => body.events);
  // A Map keeps the place of a key's first arrival: the ids a, b, a give two events, a before b.
  // The order in the expectations is therefore that of first arrival.
  return [...new Map(events.map((event) => [event.client_event_id, event.event_type!])).values()];
}

/** Of the note on the page, or the first one of the library. */
async function chooseInMenu(item: string): Promise<void> {
  await button('更多操作').click();
  // Exact, because "收藏" is also part of "取消收藏".
  await page.getByRole('menuitem', { name: item, exact: true }).click();
}

/** All that the application says from now on, also what is gone again by the end. */
const followMessages = () =>
  page.evaluateHandle(() => {
    // The list lives in the page and is read through the handle, so the page must not be loaded
    // again between the start and the reading.
    const messages: string[] = [];
    const read = () => {
      for (const { textContent } of document.querySelectorAll('[role=status]')) {
        // Any change in the document causes a new reading, so a message that stays for a while is
        // seen many times and must be kept once.
        if (textContent && !messages.includes(textContent)) messages.push(textContent);
      }
    };
    new MutationObserver(read).observe(document.body, { childList: true, subtree: true });
    return messages;
  });

/** From the library, ended before its time. */
async function focusForAMoment({ isFirst = false } = {}): Promise<void> {
  // The very first click brings a notice instead of a session. It has to be dismissed for good, or
  // it would come in the way of the double click.
  if (isFirst) {
    await button('免打扰').click();
    await button('知道了，不再展示').click();
  }
  await button('免打扰').dblclick();
  await see('已开启25分钟专注模式');
  await button('专注计时').click();
  await button('结束').click();
  await button('免打扰').waitFor();
}

/** From "数据" to the page that others see, and back to the link. */
async function shareFirstNote(): Promise<void> {
  await tapTwice(button('分享统计数据'));
  await button('显示访问口令').click();
  const [link, passcode] = await page.getByRole('dialog').getByRole('definition').allInnerTexts();
  const shared = await page.context().newPage();
  await shared.goto(`${link}?passcode=${passcode}`);
  // Expects exactly one note in the figures, so a caller must have had just one counted by the
  // backend.
  await shared.getByRole('row', { name: '新建笔记 1 次' }).waitFor();
  await shared.close();
}

test('a note, its card and a session reach the backend at once, each of them once', async () => {
  await openLastingPhone();
  // The subject given here is the one under which both distributions below count the note and its
  // card.
  describeNote({ title: '惯性', subject: '物理' });
  await typeNote('物体保持原来运动状态的性质');
  await seePage('详情');
  await chooseInMenu('收藏');
  await button('编辑笔记').click();
  await page.getByRole('textbox', { name: '标题' }).fill('什么是惯性');
  await button('保存').click();
  // One question with one answer, hence the "1 道题" below.
  app.backend.controls.answerStream({ when: 'Anki卡片', text: '#CARD-QA\n#Q: 什么是惯性？\n#A: 一种性质。' });
  await openCardMenu('自动生成');
  await button('生成题卡').click();
  await button('保存').click();
  await seePage('我的题卡 (1 道题)');
  await reload();
  await focusForAMoment({ isFirst: true });
  // Marking the note, changing its title and loading the page again have added nothing: one event
  // for each thing made, and one for the session that was ended early.
  await expect.poll(received).toEqual(['note_create', 'flashcard_create', 'focus_cancel']);

  await openMainPage('数据');
  for (const name of ['笔记分布', '题卡分布']) {
    await page.getByRole('region', { name }).getByText('物理1', { exact: true }).waitFor();
  }
  await page.getByRole('region', { name: '专注模式详情' }).getByText('专注模式(1次)').waitFor();
  await shareFirstNote();

  await endAndReopen();
  // Installed before the page loads again, so that the application sets its timers on this clock
  // and runFor can fire them.
  await page.clock.install();
  await reload();
  await chooseInMenu('取消收藏');
  await page.clock.runFor(15 * minute);
  await focusForAMoment();
  // The second session has an id of its own and counts. Neither the new start nor fifteen minutes
  // of timers has added an event for the earlier actions, and taking the mark off the note adds
  // none either.
  await expect.poll(received).toEqual(['note_create', 'flashcard_create', 'focus_cancel', 'focus_cancel']);
});

test('a link shows the first note at once, and comes also where the backend takes no figures', async () => {
  // The backend adds up what a student did on all phones.
  await openPhone({ number: '13800138001' });
  await writeNote('惯性');
  await openMainPage('数据');
  await shareFirstNote();
  await button('关闭').click();
  await openMainPage('笔记');
  await writeNote('浮力');
  await openMainPage('数据');
  // From here the upload gets no answer. The link must come all the same, and still shows one note
  // although the phone has two.
  app.backend.controls.answerJson('/api/statistics/events/batch', { silent: true });
  await shareFirstNote();
});

test('half an hour without the backend goes unnoticed, and all arrives afterwards', async () => {
  const network = await Network.to(app.backend.url);
  await openPhone({ address: network.address, time: '2027-03-07T20:00+08:00' });
  // The pages themselves have come by then.
  await writeNote('惯性');
  await openMainPage('数据');
  await see('目标: 120');
  await openMainPage('笔记');
  // Begins while the network is still there, so that a message about its loss could not slip
  // through.
  const messages = await followMessages();
  network.become('absent');
  await typeNote('物体保持原来运动状态的性质');
  await seePage('详情');
  await button('返回').click();
  // Set up before the session and awaited after it: the failure may come at any moment in between.
  const upload = page.waitForEvent('requestfailed', (request) => request.url().endsWith('/events/batch'));
  await focusForAMoment({ isFirst: true });
  await page.clock.runFor(30 * minute);
  await upload;
  expect(await page.getByRole('dialog').count()).toBe(0);
  await button('记一记').waitFor();
  // An upload was tried, as the failed request shows, but nothing got through.
  expect(received()).toEqual([]);
  await openMainPage('数据');
  // The phone counts both notes itself, also the one written without the backend.
  await page.getByRole('region', { name: '关键数据' }).getByText('2', { exact: true }).waitFor();
  // Title and text of the one message run together, because textContent puts nothing between them.
  expect(await messages.jsonValue()).toEqual(['专注模式已开启25分钟专注模式']);
  await button('分享统计数据').click();
  await see('分享失败');
  expect(await page.getByRole('dialog').count()).toBe(0);

  network.become('good');
  // Phone time for the next attempt to come round. All three events then arrive in the order in
  // which they happened.
  await page.clock.runFor(4 * minute);
  await expect.poll(received).toEqual(['note_create', 'note_create', 'focus_cancel']);
  network.close();
});
