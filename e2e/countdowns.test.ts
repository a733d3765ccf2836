/*
 * Drives the countdown page in a browser: one countdown is followed to its reminder under a clock
 * set by hand, the other is left half typed and taken up again. Both tests open their own phone
 * first. The form is reached through openNew, which returns once the page for the chosen type is
 * shown.
 */
import { expect, test } from 'vitest';
import { tapTwice } from './application';
import {
  button,
  endAndReopen,
  openLastingPhone,
  openMainPage,
  openPhone,
  page,
  reload,
  see,
  seePage,
  startApplication,
} from './roads';

startApplication();

const title = () => page.getByRole('textbox', { name: '标题' });

async function openNew(type: string): Promise<void> {
  await openMainPage('工具');
  await tapTwice(button('添加倒数日'));
  await tapTwice(button(type));
  await seePage(`创建${type}倒数日`);
}

/** Gives the texts of the notifications that the page has shown since. */
async function recordNotifications(): Promise<() => Promise<string[]>> {
  // The handle points at the live array in the page, and jsonValue copies it anew at each call, so
  // polling sees later notifications. A reload would drop the array and the replaced class, so
  // this has to be called after the last one.
  const texts = await page.evaluateHandle(() => {
    const texts: string[] = [];
    window.Notification = class extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        texts.push(options!.body!);
      }
    };
    return texts;
  });
  return () => texts.jsonValue();
}

test('an exam of today rings in the open application, also after a new start', async () => {
  await openPhone({ time: '2027-03-01T20:00+08:00', permissions: ['notifications'] });
  await openNew('考试');
  await title().fill('月考');
  // The wheel shows today, and its reminders are still to come.
  await page.getByRole('spinbutton', { name: '日' }).getByText('1', { exact: true }).click();
  await tapTwice(button('创建倒数日'));
  await see('月考 已添加到倒数日列表');
  await reload();

  await openMainPage('工具');
  await button(/^距离月考还有\s*0\s*天/).click();
  await button('提醒').click();
  await see('共 3 个提醒');
  const notifications = await recordNotifications();
  // Of the three reminders, one falls into these four minutes; runFor fires the timers that are
  // due on the way.
  await page.clock.runFor(4 * 60_000);
  await expect.poll(notifications).toEqual([expect.stringMatching(/^月考/)]);
});

test('half a title is found again when the phone has ended the application', async () => {
  await openLastingPhone();
  await openNew('生日');
  await title().fill('奶奶的生');
  await endAndReopen('奶奶的生');
  await openNew('生日');
  await see('已恢复未保存的内容');
  expect(await title().inputValue()).toBe('奶奶的生');
  await title().fill('奶奶的生日');
  await button('创建倒数日').click();
  // No date was chosen, so the form's own date is what gives 1 day.
  await button(/^距离奶奶的生日还有\s*1\s*天/).click();

  await button('删除').click();
  await tapTwice(button('删除'));
  await see('倒数日"奶奶的生日"已删除');
  await button(/^倒计时/).waitFor();
});
