/*
 * Shows the home page and the time wall in a browser and handles them as a student would, by the
 * names of buttons, by visible text and by scrolling. Countdowns are written through the
 * repository, before or after a page is opened, and the page has to follow by itself; the checks
 * wait for that by trying again. The clock starts at 8:00 on January 10, 2027, and the dates and
 * numbers of days expected below are reckoned from there.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { CountdownFields } from '@/models/countdown_model';
import { CalendarType, CountdownType } from '@/models/countdown_type';
import { AwesomeNotificationService } from '@/modules/countdown/reminders/awesome_notification_service';
import { newCountdown } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { CountdownRepository } from './countdown_repository';
import { CountdownHomePage } from './home/countdown_home_page';
import { page as timeWall } from './wall/time_wall_view';

let world: TestScreen;
let store: CountdownRepository;

beforeEach(async () => {
  const pages = { '/': { view: CountdownHomePage }, '/time-wall': timeWall, '/countdown/detail': '详情' };
  world = await testScreen({ stores: true, now: new Date(2027, 0, 10, 8), pages });
  registry.find(AwesomeNotificationService);
  store = world.find(CountdownRepository);
});

const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true });
const text = (content: string | RegExp) => browser.getByText(content, { exact: true });
const create = (title: string, days: number, fields?: Partial<CountdownFields>) =>
  store.createCountdown(newCountdown(title, days, fields));

/** As a finger does it: the row lies in a scroller of its own. */
function drawAside(name: RegExp): void {
  // The browser stops at the end of the scroller if 1000 goes beyond it. The scroller is found by
  // a part of its class name, so renaming that class breaks this helper.
  button(name).element().closest('[class*=scroller]')!.scrollTo({ left: 1000, behavior: 'smooth' });
}

test('a row drawn to the left offers to pin, edit and delete; what is in focus is no row', async () => {
  await create('高考', 100, { priority: 100 });
  await create('月考', 3);
  await create('周测', 5);
  navigator.toNamed('/');
  await expect.element(text('距离高考还有')).toBeVisible();
  // Title, date, type and days left in one string: January 10 and 5 days make January 15.
  await expect.element(button(/周测/)).toHaveTextContent('周测1月15日考试5天');
  drawAside(/月考/);
  await button('置顶').click();
  await expect.element(text('已置顶 月考')).toBeVisible();
  // A pinned countdown takes the focus from 高考, which had it by priority alone; 高考 becomes a row
  // instead.
  await expect.element(text('距离月考还有')).toBeVisible();
  drawAside(/周测/);
  await button('删除').click();
  await expect.element(text('倒数日"周测"已删除')).toBeVisible();
  await expect.element(button(/周测/)).not.toBeInTheDocument();
  await expect.element(button(/高考/)).toBeVisible();
  // The second tap of an impatient finger meets the next card, however busy the machine is.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  // `performance.now` stands still from here on, so by that clock no time passes between this tap
  // and the next. With nothing pinned any more the focus falls back to 高考.
  await button('取消置顶 月考').click();
  await expect.element(text('距离高考还有')).toBeVisible();
  // Sent straight to the card, as the tap of a finger and not of a mouse. `bubbles` lets handlers
  // further up the tree hear it.
  const options = { bubbles: true, cancelable: true, pointerType: 'touch' };
  button(/^距离高考/)
    .element()
    .dispatchEvent(new PointerEvent('click', options));
  expect(navigator.topPage?.name).toBe('/');
});

test('of several cards in focus each can be reached by its dot', async () => {
  // `entries` counts from 0: 月考 is today, 期中 in 1 day and 期末 in 2, so the dot has to lead past two
  // other cards.
  for (const [days, title] of ['月考', '期中', '期末'].entries()) await create(title, days, { isPinned: true });
  navigator.toNamed('/');
  await button('查看 期末').click();
  await button(/^距离期末/).click();
  expect(navigator.topPage?.arguments).toMatchObject({ title: '期末' });
});

test('a focus card names the lunar day, and says when its day is over', async () => {
  const lunar = { isRecurring: true, calendarType: CalendarType.lunar, type: CountdownType.holiday };
  await create('春节', 27, { isPinned: true, ...lunar });
  navigator.toNamed('/');
  await expect.element(text('2027年 2月6日 周六 农历正月初一')).toBeVisible();
  // It has to stop recurring as well, since a yearly day in the past moves on to its next date
  // when it is read. Being pinned keeps it in focus although it is over.
  await store.updateCountdown('春节', (stored) =>
    stored.copyWith({ isRecurring: false, targetDate: new Date(2027, 0, 5) }),
  );
  await expect.element(text('已过期')).toBeVisible();
  await expect.element(button(/距离春节/)).toHaveTextContent('距离春节已过期5天2027年 1月5日 周二');
});

test('the fan lets taps through while it is closed, and the back key closes it', async () => {
  await create('高考', 100);
  // Ends at 9, because a 周测10 would match /周测1/, too, and the locator has to find a single
  // element. Priority 10 leaves the focus to 高考, so these are all rows.
  for (let i = 1; i < 10; i++) await create(`周测${i}`, i, { priority: 10 });
  navigator.toNamed('/');
  await expect.element(button(/周测1/)).toBeVisible();
  // Measured once, while the fan is closed. The point 130 pixels left of the button's right edge
  // and 28 above its lower one meets 旅行 when the fan is open; before that, `elementFromPoint` has
  // to find the row beneath.
  const { right, bottom } = button('添加倒数日').element().getBoundingClientRect();
  const beside = () => document.elementFromPoint(right - 130, bottom - 28)!;
  expect(beside().closest('button')?.textContent).toContain('周测');
  await button('添加倒数日').click();
  await expect.poll(() => beside().textContent).toBe('旅行');
  // Spent on the fan and not on the page: the home page is still there with its button.
  await navigator.back();
  await expect.element(button('添加倒数日')).toBeVisible();
  await button('添加倒数日').click();
  await button('考试').click();
  await expect.poll(() => navigator.topPage?.arguments).toEqual({ type: CountdownType.exam });
  await navigator.back();
  await expect.element(button('添加倒数日')).toBeVisible();
});

test('the time wall tells what is over, by month, and shows one type when asked', async () => {
  navigator.toNamed('/time-wall');
  await expect.element(text('时光墙还没有任何倒数日')).toBeVisible();
  const createdAt = new Date(2027, 0, 1, 8);
  await create('期末考试', -1, { createdAt });
  // 40 days before January 10, 2027 is December 1, 2026, which gives it a year and a month of its
  // own among the headings.
  await create('三亚', -40, { type: CountdownType.travel });
  await create('作业', -2, { isCompleted: true, createdAt, completedAt: new Date(2027, 0, 2, 20) });
  // The journey was last year's.
  await expect.element(text('今年完成了2个倒数日')).toBeVisible();
  await button('查看统计').click();
  // From January 1 it is 8 days to January 9 and 1 day to January 2, together 9.
  await expect.element(text('9天')).toBeVisible();
  await navigator.back();
  // The first heading belongs to none of the groups and is cut off. The rest is read anew at each
  // poll.
  const headings = () =>
    browser
      .getByRole('heading')
      .elements()
      .slice(1)
      .map((heading) => heading.textContent);
  await expect.poll(headings).toEqual(['2027', '1月2个', '2026', '12月1个']);
  // Reckoned up to the completion on January 2, not to the target day, January 8.
  await expect.element(button(/作业/)).toHaveTextContent('持续：1天');
  await button('筛选').click();
  await button('旅行').click();
  await expect.element(text('旅行类型：1个倒数日')).toBeVisible();
  await expect.element(button(/作业/)).not.toBeInTheDocument();
  // Two countdowns of another type are still stored, so the message has to differ from that of an
  // empty wall.
  await store.deleteCountdown('三亚');
  await expect.element(text('没有符合筛选条件的倒数日')).toBeVisible();
});
