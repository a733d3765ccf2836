/*
 * Leads phones in a browser through rooms whose schedule runs sixty times faster: a whole session
 * with a note and a conversation, a conversation across gaps in the network, and writing that is
 * still open when the room closes. Rooms are made by request, then `phoneOf` opens a phone and
 * `enter` takes it inside. `page` and `button` mean the phone opened last, so each phone has to be
 * inside before the next one opens, and an earlier phone is reached only through the `Page` that
 * was kept.
 */
import type { Page } from 'playwright-core';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { Network } from './network';
import { app, button, choosePhoto, editor, goBack, openPhone, page, send, startApplication } from './roads';

startApplication({ studyMinuteSeconds: 1 });
// Each test has phones of its own.
afterEach(() => app.closePhones());

const ming = '13800138001';
const hong = '13800138002';

/** Ming's room; a minute of its schedule lasts a second. */
async function createRoom(focusMinutes: number, breakMinutes: number, cycles: number): Promise<string> {
  const schedule = { focusMinutes, breakMinutes, cycles };
  const room = { name: '期末冲刺', visibility: 'private', maxMembers: 3, schedule };
  return (await send(ming, 'POST', '/api/study-rooms', room)).room.roomId;
}

/** From the library into the room. */
async function enter(roomId: string): Promise<void> {
  await button('自习室').click();
  await page.getByPlaceholder('输入自习室号').fill(roomId);
  await button('加入').click();
  await page.getByText(`房间号：${roomId}`).waitFor();
}

/**
 * Sets the nickname before the phone opens, so the others see it from the first moment. It returns
 * the imported `page`, which by then means the new phone. The default address is read at each
 * call, when the backend is already running.
 */
async function phoneOf(number: string, nickname: string, address = app.backend.url): Promise<Page> {
  await send(number, 'PUT', '/api/user/profile', { nickname });
  await openPhone({ number, address, permissions: ['microphone'] });
  return page;
}

test('two students go through a whole room, and one hears the other in the break', async () => {
  // Five seconds of focus, twenty of break and five of focus again. The whole conversation has to
  // fit into the break.
  const roomId = await createRoom(5, 20, 2);
  const first = await phoneOf(ming, '小明');
  await enter(roomId);
  const second = await phoneOf(hong, '小红🎓');
  await enter(roomId);
  await first.getByRole('listitem').filter({ hasText: '小红🎓' }).waitFor();
  await first.getByRole('button', { name: '开启自习' }).click();
  for (const phone of [first, second]) await phone.getByText('第 1 / 2 节').waitFor();

  // Five short lines: the comparison with `innerText` fails if a line break is lost on the way or
  // is not shown.
  const letter = '第\n一\n起\n加\n油！';
  await first.getByRole('button', { name: '小红🎓' }).click();
  await first.getByRole('textbox', { name: '小纸条' }).fill(letter);
  await first.getByRole('button', { name: '发送' }).click();
  await second.getByRole('button', { name: /小明 发来小纸条/ }).click();
  const note = second.getByRole('dialog', { name: '小明 的小纸条' }).getByText('加');
  expect(await note.innerText()).toBe(letter);
  // All of it is in sight.
  expect(await note.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
  await second.getByRole('button', { name: '关闭', exact: true }).click();

  for (const phone of [first, second]) await phone.getByRole('button', { name: '加入连麦' }).click();
  for (const phone of [first, second]) await phone.getByText('2 人已连麦').waitFor();
  // A locator looks anew each time it is used, so this one serves for the silence before, the
  // speech and the silence after.
  const heard = second.getByRole('button', { name: '小明' }).getByRole('img', { name: '正在说话' });
  expect(await heard.count()).toBe(0);
  // The microphone is still closed here: the phone notices the speech by itself, while the other
  // student hears nothing yet.
  await first.getByText('检测到您正在说话，点击开启麦克风与大家交流').waitFor();
  await first.getByRole('button', { name: '开启麦克风' }).click();
  await heard.waitFor();
  await first.getByRole('button', { name: '关闭麦克风' }).click();
  await heard.waitFor({ state: 'detached' });

  // The end of the break ends the conversation, and the end of the last focus phase the session.
  const end = async (phone: Page) => {
    await phone.getByText('第 2 / 2 节').waitFor({ timeout: 30_000 });
    // Counted once and without waiting, so the conversation must already be over when the second
    // focus phase shows.
    expect(await phone.getByText('人已连麦').count()).toBe(0);
    await phone.getByRole('button', { name: '返回首页' }).waitFor();
  };
  await Promise.all([first, second].map(end));
  // The schedule alone takes half a minute.
}, 120_000);

test('after each gap of the Wi-Fi, which both phones notice at once, students hear each other again', async () => {
  const network = await Network.to(app.backend.url);
  onTestFinished(() => network.close());
  const roomId = await createRoom(1, 60, 2);
  // Focus is over after one second, and the sixty seconds of break that follow have to hold all
  // three gaps.
  await send(ming, 'POST', `/api/study-rooms/${roomId}/start`, {});
  const phones: Page[] = [];
  for (const [number, nickname] of [
    [ming, '小明'],
    [hong, '小红'],
  ] as const) {
    // The calls below act on the phone just opened, which is why the phones are set up one after
    // the other and not at once.
    phones.push(await phoneOf(number, nickname, network.address));
    await enter(roomId);
    await button('加入连麦').click();
    await button('开启麦克风').click();
  }
  // Each phone shows its own student as well.
  const hearEachOther = () =>
    Promise.all(phones.map((phone) => phone.getByRole('img', { name: '正在说话' }).nth(1).waitFor()));
  await hearEachOther();
  for (let gap = 1; gap <= 3; gap++) {
    network.change();
    // The browser does not notice a change that happens in the test's own network, so the event is
    // sent by hand, to both phones together.
    await Promise.all(phones.map((phone) => phone.evaluate(() => window.dispatchEvent(new Event('online')))));
    // Until the phones are back, the old call is still heard.
    await page.waitForTimeout(1500);
    await hearEachOther();
  }
}, 120_000);

test.each([
  { tool: '记一记', open: async () => editor(), words: '写到一半' },
  { tool: '问一问', open: async () => page.getByRole('textbox').last(), words: '为什么天是' },
  {
    tool: '拍一拍',
    // The field for the words appears only after a photo has been chosen, so this tool needs more
    // than a lookup.
    open: async () => {
      await choosePhoto(() => page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click());
      return page.getByRole('textbox', { name: '提示词' });
    },
    words: '只要第三',
  },
])('what a student writes with $tool outlives the room, and the report waits below', async ({ tool, open, words }) => {
  // Sixty seconds of focus, so that the room ends by the owner's closing and not by its schedule.
  const roomId = await createRoom(60, 5, 1);
  await openPhone({ number: hong });
  await enter(roomId);
  await send(ming, 'POST', `/api/study-rooms/${roomId}/start`, {});
  // Do-not-disturb asks for the whole screen, which uses up the tap that the photo needs.
  await page.getByText('自习开始了，我们保持专注').waitFor();
  await page.getByRole('button', { name: tool }).click();
  const field = await open();
  await field.fill(words);
  await send(ming, 'POST', `/api/study-rooms/${roomId}/close`, {});
  // The report lies beneath the open tool. It is therefore looked for among hidden elements and
  // only has to be attached, not visible.
  await page.getByRole('button', { name: '返回首页', includeHidden: true }).waitFor({ state: 'attached' });
  // Typing goes on where it stopped, so the result must hold both parts in one piece, such as
  // `写到一半，还没写完`.
  await field.pressSequentially('，还没写完');
  // An input has a `value`; the editor has none, so its text is taken instead.
  expect(await field.evaluate((element) => (element as HTMLInputElement).value ?? element.textContent)).toContain(
    `${words}，还没写完`,
  );
  await goBack();
  await button('返回首页').waitFor();
});
