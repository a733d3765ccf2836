/*
 * Puts students on several phones into one room and gives the phones faults: no sockets, a network
 * that comes and goes, a wrong clock. Rooms are made by a request, enter brings a phone into them
 * through the pages, and passMinutes then moves the time of the backend and of all entered phones
 * together. What counts is that every phone shows the same phase and, in the end, the right
 * minutes in its report.
 */
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { clock, replaceClock } from '@/base/clock';
import { Network } from './network';
import { app, button, openPhone, page, send, startApplication } from './roads';

startApplication();

const minute = 60_000;
const [ming, hong, lan] = ['13800138001', '13800138002', '13800138003'] as const;
/**
 * Filled by enter. passMinutes moves these phones, so one opened in another way would stay behind
 * in time.
 */
const phones: Page[] = [];

/** For the backend and all phones alike. */
let passMinutes: (count: number) => Promise<void>;

beforeEach(() => {
  let passed = 0;
  // Reads `passed` at each call, so later minutes count at once. The former clock comes back when
  // the test is over.
  onTestFinished(replaceClock({ now: () => new Date(Date.now() + passed) }));
  passMinutes = async (count) => {
    passed += count * minute;
    // All phones move by the same amount, so a clock that is wrong by ten minutes stays wrong by
    // ten.
    await Promise.all(phones.map((phone) => phone.clock.fastForward(count * minute)));
  };
});
afterEach(async () => {
  phones.length = 0;
  await app.closePhones();
});

/**
 * One for each faulty phone, since a change to a network concerns everybody behind it.
 */
async function openNetwork(): Promise<Network> {
  const network = await Network.to(app.backend.url);
  onTestFinished(() => network.close());
  return network;
}

async function enter(number: string, roomId: string, address: string, { minutesAhead = 0 } = {}): Promise<Page> {
  // Counted from the moved clock, so a phone opened later in a test also fits. A negative number
  // makes a phone that is behind.
  const time = new Date(clock.now().getTime() + minutesAhead * minute).toISOString();
  await openPhone({ number, address, time });
  // `page` is the phone opened last. Two calls of enter must therefore follow one another, or both
  // could get the same page.
  phones.push(page);
  await button('自习室').click();
  await page.getByPlaceholder('输入自习室号').fill(roomId);
  await button('加入').click();
  await page.getByText(`房间号：${roomId}`).waitFor();
  return page;
}

async function createRoom(owner: string, focusMinutes: number, cycles: number): Promise<string> {
  const schedule = { focusMinutes, breakMinutes: 5, cycles };
  const newRoom = { name: '期末冲刺', maxMembers: 3, schedule };
  return (await send(owner, 'POST', '/api/study-rooms', newRoom)).room.roomId;
}

const letterOf = (phone: Page) => phone.getByRole('article').innerText();

test('three phones, each with another fault, go through one room and end on the same report', async () => {
  const roomId = await createRoom(ming, 25, 2);
  const [withoutSockets, comingAndGoing] = [await openNetwork(), await openNetwork()];
  withoutSockets.keepOut('Upgrade: websocket');
  const behind = await enter(ming, roomId, app.backend.url, { minutesAhead: -10 });
  await enter(lan, roomId, withoutSockets.address);
  const cutOff = await enter(hong, roomId, comingAndGoing.address);
  await behind.getByRole('button', { name: '开启自习' }).click();
  const allSee = (text: string) => Promise.all(phones.map((phone) => phone.getByText(text).last().waitFor()));
  await allSee('第 1 / 2 节');
  await allSee('自习开始了，我们保持专注');

  comingAndGoing.become('absent');
  await cutOff.getByText('网络已断开').waitFor();
  // One minute into the rest that follows 25 minutes of study, while one phone hears nothing and
  // has to get there by itself.
  await passMinutes(26);
  await allSee('短暂休息');
  comingAndGoing.become('good');
  await cutOff.getByText(`房间号：${roomId}`).waitFor();
  // The phones hear the time, or somebody sets it.
  for (const [phone, change] of [
    [behind, 10],
    [cutOff, -60],
  ] as const) {
    // Starts from what the phone itself believes: the one ten minutes behind becomes right, and
    // the right one falls an hour behind.
    await phone.clock.setSystemTime((await phone.evaluate(() => Date.now())) + change * minute);
  }
  // 26 + 5 is 31 minutes, just past the rest that ends at 30.
  await passMinutes(5);
  await allSee('第 2 / 2 节');
  comingAndGoing.become('absent');
  await cutOff.getByText('网络已断开').waitFor();
  // The last seconds pass by themselves: a phone would hear of the end before its own time has been moved there.
  const { room } = await send(ming, 'GET', `/api/study-rooms/${roomId}`);
  // The room lasts 25 + 5 + 25 = 55 minutes from its start. With about 31 gone, some 24 are left,
  // and the jump below stops 0.1 minute, or six seconds, before the end.
  const timeLeft = Date.parse(room.startedAt) + 55 * minute - clock.now().getTime();
  await passMinutes(timeLeft / minute - 0.1);
  for (const phone of phones) {
    await phone.getByRole('button', { name: '返回首页' }).waitFor();
    const letter = await letterOf(phone);
    expect(letter).toContain('我与2位伙伴在「期末冲刺」自习室中共同学习，专注时间共计55分钟。');
    expect(letter).toContain('专注学习55分钟。');
    expect(letter).toContain('收获满满');
  }
}, 120_000);

test('a phone whose clock is ahead tells right times, also when the application was started anew in the middle', async () => {
  const roomId = await createRoom(ming, 50, 1);
  await send(hong, 'PUT', '/api/user/profile', { nickname: '小红' });
  const ahead = await enter(hong, roomId, app.backend.url, { minutesAhead: 10 });
  const friend = await enter(ming, roomId, app.backend.url);
  await friend.getByRole('button', { name: '开启自习' }).click();
  await friend.getByRole('button', { name: '小红' }).click();
  await friend.getByRole('textbox', { name: '小纸条' }).fill('加油');
  await friend.getByRole('button', { name: '发送' }).click();
  await ahead.getByRole('button', { name: /发来小纸条/ }).click();
  // The sender's phone is ten minutes behind this one, so a comparison with the phone's own clock
  // would not give "just now".
  await ahead.getByRole('dialog').getByText('刚刚').waitFor();

  await passMinutes(7);
  await ahead.reload();
  await ahead.getByRole('button', { name: '自习室' }).click();
  await ahead.getByRole('button', { name: /期末冲刺/ }).click();
  // 50 - 7 leaves 43 minutes, less the seconds since. Taken from the phone's own clock it would be
  // ten minutes less.
  await ahead.getByText(/^42:/).waitFor();
  await passMinutes(5);
  await ahead.goBack();
  await ahead.getByRole('button', { name: '确定退出' }).click();
  await ahead.getByRole('button', { name: '返回首页' }).waitFor();
  // 7 + 5 minutes: those before the new start count too.
  expect(await letterOf(ahead)).toContain('专注时间共计12分钟。');
}, 60_000);
