/*
 * Opens the detail page on a real repository and checks that it keeps up with what is stored,
 * whoever changes it. The clock is set to 08:00 on 10 January 2027, from which the expected dates
 * and day counts follow. Most steps press a button and wait for the text it brings; where the
 * screen can't tell, the repository is read directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ReminderModel } from '@/models/reminder_model';
import { MemoryClipboard, MemoryPermissions } from '@/platform/memory_platform';
import { ShareSheet } from '@/platform/share_sheet';
import { newCountdown } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { CountdownHomeController } from '../countdown_home_controller';
import { CountdownRepository } from '../countdown_repository';
import { AwesomeNotificationService } from '../reminders/awesome_notification_service';
import { page } from './countdown_detail_page';

let world: TestScreen;
let store: CountdownRepository;

beforeEach(async () => {
  const pages = { '/': '首页', '/countdown/detail': page };
  world = await testScreen({ stores: true, now: new Date(2027, 0, 10, 8), pages });
  registry.find(AwesomeNotificationService);
  store = world.find(CountdownRepository);
  navigator.toNamed('/');
});

/**
 * Exact, because 提醒 is also part of 添加提醒, and 置顶 of 取消置顶.
 */
const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true });
const text = (content: string | RegExp) => browser.getByText(content, { exact: true });
const open = (id: string) => navigator.toNamed('/countdown/detail', { arguments: id });
const at = (daysBefore: number) => new ReminderModel(daysBefore, { hour: 9, minute: 0 });

test('a countdown far beyond every list is shown, shared, pinned, edited and deleted', async () => {
  // A refused share makes the page fall back on the clipboard, which is checked below with the
  // same text.
  const share = vi.spyOn(world.find(ShareSheet), 'share').mockResolvedValue('refused');
  for (let i = 1; i <= 12; i++) await store.createCountdown(newCountdown(`周测${i}`, i));
  // 512 days from 10 January 2027, over the leap day of 2028, is 5 June 2028. Twelve nearer
  // countdowns stand before it.
  await store.createCountdown(newCountdown('高考', 512));
  const detail = open('高考');
  await expect.element(text('距离高考还有')).toBeVisible();
  await expect.element(text('2028年6月5日')).toBeVisible();

  await button('置顶').click();
  await expect.element(text('已置顶')).toBeVisible();
  await button('编辑').click();
  // Changes the title only: the id stays 高考, under which the record is still looked up below.
  await browser.getByRole('textbox', { name: '标题' }).fill('大考');
  await button('保存修改').click();
  await expect.element(text('距离大考还有')).toBeVisible();

  await button('分享').click();
  const shared = '📅 大考\n⏰ 2028年6月5日\n🔢 还有 512 天\n来自 晴窗手帐 App';
  expect(share).toHaveBeenCalledWith({ title: '分享倒数日：大考', text: shared });
  await expect.poll(() => world.find(MemoryClipboard).text).toBe(shared);
  // Written past the page, straight into the repository, so the page has to notice it by itself. 5
  // January is five days before today.
  await store.updateCountdown('高考', (stored) => stored.copyWith({ targetDate: new Date(2027, 0, 5) }));
  await expect.element(text('大考 已结束')).toBeVisible();
  await button('分享').click();
  expect(share.mock.lastCall![0].text).toContain('🔢 已过期 5 天');

  await button('删除').click();
  // The bar and the confirmation both have a button of this name; the last one is the
  // confirmation's.
  await button('删除').last().click();
  await detail.result;
  expect(await store.getCountdown('高考')).toBeNull();
  open('高考');
  await expect.element(text('倒数日不存在或已被删除')).toBeVisible();
});

test('a countdown that could not be read is read again, and is not called missing', async () => {
  world.expectedErrors = /读取数据库 .* 的更新失败/;
  await store.createCountdown(newCountdown('高考', 100));
  // Only the first read fails. The retry then reaches the real repository.
  vi.spyOn(store, 'getCountdown').mockRejectedValueOnce(new Error('busy'));
  open('高考');
  await expect.element(text('倒数日没有读取成功')).toBeVisible();
  await button('重试').click();
  await expect.element(text('距离高考还有')).toBeVisible();
});

test('reminders are added and removed one by one, each on what is stored', async () => {
  await store.createCountdown(newCountdown('高考', 100, { reminders: [at(3), at(1), at(1), at(0)] }));
  open('高考');
  await button('提醒').click();
  await expect.element(text('共 4 个提醒')).toBeVisible();
  // As quick fingers do it: the second one before the first is stored.
  for (const name of ['删除 提前3天 09:00', '删除 当天 09:00']) (button(name).element() as HTMLElement).click();
  await button('添加提醒').click();
  await button('确定').click();
  const stored = async () => (await store.getCountdown('高考'))!.reminders?.map(({ daysBefore }) => daysBefore);
  // Of 3, 1, 1, 0 the first and the last are removed, and the sheet adds its starting value of one
  // day before. Had the second removal worked on the list as first shown, the 3 would be back.
  await expect.poll(stored).toEqual([1, 1, 1]);
  for (const left of [2, 1]) {
    // Three buttons share this name. A removal takes one of the equal reminders, not all of them,
    // so the count goes down by one.
    await button('删除 提前1天 09:00').first().click();
    await expect.element(text(`共 ${left} 个提醒`)).toBeVisible();
  }
  await button('删除 提前1天 09:00').click();
  await expect.element(text('还没有设置提醒')).toBeVisible();
  // An emptied list is stored as null, which the optional call turns into undefined.
  expect(await stored()).toBeUndefined();
});

test('with the permission refused reminders are kept, and the student is told that none comes', async () => {
  world.find(MemoryPermissions).statuses.notifications = 'permanentlyDenied';
  // Run after the status is set, so that the service takes up the refusal.
  await world.find(AwesomeNotificationService).initializeNotifications();
  await store.createCountdown(newCountdown('高考', 100, { reminders: [at(1)] }));
  open('高考');
  // One reminder is stored, but the badge counts only what will ring.
  await expect.element(button('提醒')).not.toHaveTextContent('1');
  await button('提醒').click();
  await expect.element(text(/通知权限未开启，不会提醒/)).toBeVisible();
  await button('添加提醒').click();
  await button('确定').click();
  // One was stored and one is added: the refusal doesn't keep a reminder from being saved.
  await expect.element(text('共 2 个提醒')).toBeVisible();
  await expect.element(text('在设置中开启通知权限后，手机才会提醒')).toBeVisible();
});

test('out of a demonstration row comes a countdown, and the page stays with it', async () => {
  const home = world.find(CountdownHomeController);
  home.home.catchUpWhile(() => true);
  // The repository is empty, so the three sample rows are shown.
  await expect.poll(() => home.upcomingCountdowns.length).toBe(3);
  // Passes the whole countdown and not an id, since a sample row can't be found in the repository.
  navigator.toNamed('/countdown/detail', { arguments: home.upcomingCountdowns[2]! });
  await button('提醒').click();
  await button('添加提醒').click();
  await button('确定').click();
  // Adding the reminder stores the sample under a new id, and the controller goes over to
  // following that one.
  await expect.element(text('共 1 个提醒')).toBeVisible();
  await navigator.back();
  // Has to act on the stored countdown, not on the sample that the page was opened with.
  await button('置顶').click();
  await expect.element(text('已置顶 暑假旅行')).toBeVisible();
  expect(home.isDemoMode).toBe(false);
});
