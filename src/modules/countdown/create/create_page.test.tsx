/*
 * Drives the create and edit page in a browser, with the clock set to 08:00 on 10 January 2027.
 * The tests turn the wheels by scrolling them, poll until they show the expected values, then
 * press a button and compare what the repository holds. The screen and the repository are set anew
 * before each test. Records made by newCountdown are looked up by their title, which serves as
 * their id here.
 */
import { beforeEach, expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { CountdownType } from '@/models/countdown_type';
import { AwesomeNotificationService } from '@/modules/countdown/reminders/awesome_notification_service';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newCountdown } from '@/testing/records';
import { swipe } from '@/testing/swipe';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { CountdownRepository } from '../countdown_repository';
import { openCreatePage } from './open_create_page';

let world: TestScreen;
let store: CountdownRepository;

beforeEach(async () => {
  world = await testScreen({ stores: true, now: new Date(2027, 0, 10, 8), pages: { '/': '首页' } });
  navigator.toNamed('/');
  registry.find(AwesomeNotificationService);
  store = world.find(CountdownRepository);
});

const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true });
const wheel = (name: string) => browser.getByRole('spinbutton', { name });
/**
 * Gives year, month and day as strings. They are read together on each poll because turning one
 * wheel can correct another.
 */
const shown = () => ['年', '月', '日'].map((name) => wheel(name).element().getAttribute('aria-valuetext'));

/** Turns it by so many rows. */
function turn(name: string, rows: number): void {
  const element = wheel(name).element();
  // A row is 40 px high, so 20 rows are 800 px. The smooth scroll is still running when this
  // returns, so callers have to poll for the outcome.
  element.scrollTo({ top: element.scrollTop + rows * 40, behavior: 'smooth' });
}

async function confirmTime(): Promise<void> {
  await button('确定').click();
  // Waits until the button is gone, so that the next step doesn't meet a sheet that is still
  // closing.
  await expect.element(button('确定')).not.toBeInTheDocument();
}

test('the wheels offer nothing before today, and keep to the days of the month', async () => {
  openCreatePage({ type: CountdownType.exam });
  await expect.element(wheel('年')).toBeVisible();
  expect(shown()).toEqual(['2027', '1', '11']);
  // The rows run together as text: 10, 11 and on to 31. Today is the first row although tomorrow
  // is chosen.
  expect(wheel('日').element().textContent).toMatch(/^1011.*31$/);
  turn('日', 20);
  await expect.poll(shown).toEqual(['2027', '1', '31']);
  // February 2027 has no 31st, so the day is cut to 28.
  turn('月', 1);
  await expect.poll(shown).toEqual(['2027', '2', '28']);
  turn('年', 1);
  await expect.poll(shown).toEqual(['2028', '2', '28']);
  // The day goes on from 28; the 31 chosen earlier isn't brought back.
  turn('月', -1);
  await expect.poll(shown).toEqual(['2028', '1', '28']);
  turn('日', -27);
  await expect.poll(shown).toEqual(['2028', '1', '1']);
  // 1 January 2027 lies before today, so the picker answers with its earliest date. That is the
  // 10th, the first row, hence a scrollTop of 0.
  turn('年', -1);
  await expect.poll(shown).toEqual(['2027', '1', '10']);
  expect(wheel('日').element().scrollTop).toBe(0);
});

test('the wheels show the date of an exam that is over, and what they show is stored', async () => {
  // Twenty days before 10 January 2027 is 21 December 2026, so here the wheels have to reach back
  // before today.
  await store.createCountdown(newCountdown('期中', -20));
  openCreatePage({ type: CountdownType.exam, countdown: (await store.getCountdown('期中'))! });
  await expect.element(wheel('年')).toBeVisible();
  expect(shown()).toEqual(['2026', '12', '21']);
  turn('日', 3);
  await expect.poll(shown).toEqual(['2026', '12', '24']);
  await button('保存修改').click();
  await expect.poll(async () => (await store.getCountdown('期中'))!.targetDate).toEqual(new Date(2026, 11, 24));
});

test('the date that the student sees is still the one after midnight', async () => {
  const page = openCreatePage({ type: CountdownType.exam });
  await expect.element(wheel('日')).toHaveAttribute('aria-valuetext', '11');
  // 08:00 plus 20 hours is 04:00 on the 11th. The day wheel has to drop the 10th once the app is
  // back in the foreground.
  world.passTime(20 * 3_600_000);
  for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  await expect.poll(() => wheel('日').element().textContent).toMatch(/^1112/);
  await browser.getByRole('textbox', { name: '标题' }).fill('月考');
  await button('创建倒数日').click();
  const { targetDate, reminders } = (await store.getCountdown((await page.result)!))!;
  // One reminder is what getDefaultReminders gives for a date one day ahead. Asked at 04:00 for
  // the same day it would give three.
  expect([targetDate, reminders?.length]).toEqual([new Date(2027, 0, 11), 1]);
});

test('an exam is saved with what the finger saw, also while the wheels still turn', async () => {
  const page = openCreatePage({ type: CountdownType.exam });
  await browser.getByRole('textbox', { name: '标题' }).fill('月考');
  let seen: number[] = [];
  // Reads the row nearest to the scroll position, as an eye would, and not aria-valuetext, which
  // may differ in mid-turn.
  const look = () => {
    seen = ['月', '日'].map((name) => {
      const { children, scrollTop } = wheel(name).element();
      return Number(children[Math.round(scrollTop / 40)]!.textContent);
    });
  };
  // Capturing on the window runs this before the button's own handlers, so it notes the rows
  // before the press can change them.
  window.addEventListener('pointerdown', look, { capture: true });
  turn('月', 11);
  turn('日', 17);
  // Waits until the wheel is under way, not until it rests: the click has to come in the midst of
  // the turn.
  await expect.poll(() => wheel('日').element().scrollTop).toBeGreaterThan(80);
  await button('创建倒数日').click();
  window.removeEventListener('pointerdown', look, { capture: true });
  const { targetDate, reminders } = (await store.getCountdown((await page.result)!))!;
  expect([targetDate.getMonth() + 1, targetDate.getDate()]).toEqual(seen);
  // Tomorrow, the date the page opens with, gets one default reminder and later dates get two or
  // three. More than one shows that they followed the wheels.
  expect(reminders?.length).toBeGreaterThan(1);
  await expect.element(browser.getByText('月考 已添加到倒数日列表')).toBeVisible();
});

test('a countdown is edited with its reminders', async () => {
  await store.createCountdown(newCountdown('高考', 100));
  const countdown = (await store.getCountdown('高考'))!;
  const page = openCreatePage({ type: CountdownType.exam, countdown });
  await button('添加提醒').click();
  // The minutes begin at their first row; the sheet stays.
  swipe(wheel('分').element().firstElementChild!, 600, 800);
  // Row 6, counted from 0, reads 30: the minutes go in steps of five.
  wheel('分')
    .element()
    .scrollTo({ top: 6 * 40, behavior: 'smooth' });
  // The first row is the day itself. With the hour left at 9 this makes the 当天 09:30 that is
  // removed below.
  wheel('提醒时间').element().scrollTo({ top: 0, behavior: 'smooth' });
  await expect.element(wheel('分')).toHaveAttribute('aria-valuetext', '30');
  await confirmTime();
  // Nothing is turned this time, so the sheet's starting value is added: one day before, at 09:00.
  await button('添加提醒').click();
  await confirmTime();
  await button('删除 当天 09:30 提醒').click();
  await button('保存修改').click();
  expect(await page.result).toBe('高考');
  const { reminders } = (await store.getCountdown('高考'))!;
  expect(reminders?.map(String)).toEqual(['ReminderModel(daysBefore: 1, time: 09:00, enabled: true)']);
});
