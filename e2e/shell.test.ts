/*
 * Runs the application in a browser whose native side is played by ShellPhone, and checks both
 * directions between them: what the pages ask of the phone, read with phone.asked, and what the
 * phone tells the pages, sent with phone.send or phone.startBy. One phone and one page serve the
 * whole run, so the tests depend on their order: a test begins with the page, clipboard, reminders
 * and flags that the one before it left. The last test stands apart. It starts a browser of its
 * own on a profile folder and applies the SQL statements of a Java source to that browser's
 * database.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sqlite from 'node-sqlite3-wasm';
import { chromium } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import {
  app,
  button,
  openMainPage,
  openPhone,
  page,
  photographNote,
  see,
  seePage,
  selectPassage,
  startApplication,
} from './roads';
import { ShellPhone, shellAddress } from './shell';

let phone: ShellPhone;

startApplication();
beforeAll(async () => {
  phone = new ShellPhone(app.backend.url);
  // Handed over as a bare function, so it has to be bound: without that, `this` would be lost and
  // the first access to the phone's fields would throw.
  const prepare = phone.prepare.bind(phone);
  await openPhone({ address: shellAddress, time: '2027-03-01T20:00+08:00', prepare });
});

const pressBack = () => phone.send('backButton');

test('the back key closes a sheet, then its page, and leaves the library to the phone', async () => {
  await button('自习室').click();
  await button(/^单人自习室/).click();
  const sheet = page.getByRole('dialog', { name: '单人自习室' });
  await sheet.waitFor();
  await pressBack();
  await sheet.waitFor({ state: 'detached' });
  await pressBack();
  await button('记一记').waitFor();
  // With the sheet and its page closed nothing is left to go back from, so the third press has to
  // come out as a call to the native side.
  await pressBack();
  await phone.asked('App.minimizeApp');
});

test('page and system bars turn dark with the phone', async () => {
  expect(await phone.asked('SystemBars.setStyle')).toEqual({ style: 'LIGHT' });
  await page.emulateMedia({ colorScheme: 'dark' });
  // The call above was taken out when it was read, so this waits for a new one and cannot be
  // satisfied by the old style.
  expect(await phone.asked('SystemBars.setStyle')).toEqual({ style: 'DARK' });
  expect(await page.evaluate(() => getComputedStyle(document.body).colorScheme)).toBe('dark');
  await page.emulateMedia({ colorScheme: 'light' });
});

test('a picture goes to the gallery, a text to the clipboard and back', async () => {
  await photographNote('房间 AB12CD 见');
  await button('查看图片1').click();
  await button('保存图片').click();
  await see('图片已保存到相册');
  const { name, type, data } = await phone.asked('Phone.savePicture');
  expect([name, type]).toEqual([expect.stringMatching(/\.jpg$/), 'image/jpeg']);
  // Base64 of a JPEG's first bytes, FF D8 FF, begins like this. It also shows that no "data:"
  // prefix is sent along.
  expect(String(data)).toMatch(/^\/9j\//);
  // From here Phone.savePicture throws in ShellPhone, which answers the page with success: false
  // and the ENOSPC text. The flag is put back below, as later tests use the same phone.
  phone.isFull = true;
  await button('保存图片').click();
  await see('手机存储空间不足');
  phone.isFull = false;
  await pressBack();

  await selectPassage('AB12CD', '复制');
  await expect.poll(() => phone.clipboard).toBe('AB12CD');
  await button('返回').click();
  await button('自习室').click();
  await button('粘贴').click();
  await expect.poll(() => page.getByPlaceholder('输入自习室号').inputValue()).toBe('AB12CD');
  await button('返回').click();
});

/**
 * Holds the button until the slider shows, as a short click would do something else, and keeps the
 * time that is offered. The first-time notice must have been dismissed before. It returns once the
 * page has asked for the pinned screen, and uses up that call, so a second round waits for its
 * own.
 */
async function dialDoNotDisturb(): Promise<void> {
  await button('免打扰').hover();
  await page.mouse.down();
  await page.getByRole('slider', { name: '时长' }).waitFor();
  await page.mouse.up();
  await button('确定').click();
  await button(/^勿扰模式/).click();
  await phone.asked('Phone.pinScreen');
}

test('a session counts as soon as the screen is pinned, has the phone tell its end, and gives the screen free', async () => {
  await button('免打扰').click();
  await button('知道了，不再展示').click();
  await dialDoNotDisturb();
  await see('屏幕没有锁定');
  expect(phone.notifications).toEqual([]);

  // No event tells the page of this. It can learn it only by asking Phone.isScreenPinned again,
  // and then the dialog has to go without a click.
  phone.isPinned = true;
  await page.getByRole('dialog', { name: '屏幕没有锁定' }).waitFor({ state: 'detached' });
  await expect.poll(() => phone.notifications).toHaveLength(1);
  // The phone began at 20:00+08:00, which is 12:00 in UTC. Twenty-five minutes later is 12:25, and
  // the range up to 12:29 leaves room for the time that the earlier steps took.
  expect(phone.notifications[0]!.schedule.at).toMatch(/^2027-03-01T12:2[5-9]/);
  await button('专注计时').click();
  await button('结束').click();
  await phone.asked('Phone.unpinScreen');
  await button('免打扰').waitFor();
  expect(phone.notifications).toEqual([]);
});

test('who declines the pinned screen begins without it, or not at all', async () => {
  // The test before left the screen pinned, and with that no dialog would ask.
  phone.isPinned = false;
  await dialDoNotDisturb();
  await button('不锁定，直接开始').click();
  await expect.poll(() => phone.notifications).toHaveLength(1);
  await button('专注计时').click();
  await button('结束').click();
  await dialDoNotDisturb();
  // Looked up inside the dialog, so that this ends the attempt before a session has begun. No
  // reminder may be left from it.
  await page.getByRole('dialog', { name: '屏幕没有锁定' }).getByRole('button', { name: '结束' }).click();
  await button('免打扰').waitFor();
  expect(phone.notifications).toEqual([]);
});

test('a tap on a reminder starts the application with its countdown, and a full phone warns', async () => {
  await openMainPage('工具');
  await button('添加倒数日').click();
  await button('生日').click();
  await page.getByRole('textbox', { name: '标题' }).fill('奶奶的生日');
  // Exact, or 13, 23, 30 and 31 would match as well.
  await page.getByRole('spinbutton', { name: '日' }).getByText('3', { exact: true }).click();
  await button('创建倒数日').click();
  // Nine in the morning at +08:00 is 01:00 in UTC: one reminder on the day before, one on the day
  // itself, the third of March.
  await expect
    .poll(() => phone.notifications.map(({ schedule }) => schedule.at))
    .toEqual(['2027-03-02T01:00:00.000Z', '2027-03-03T01:00:00.000Z']);

  phone.isStorageAtRisk = true;
  // Listens before the start, since the request could be over by the time the pages below have
  // been seen.
  const newerPackage = page.waitForRequest(/version\/check/);
  // The tap comes before any page listens: startBy forgets the listeners, the event waits, and the
  // new page receives it as the answer to its addListener.
  await phone.startBy('localNotificationActionPerformed', { notification: phone.notifications[0] });
  await see('手机存储空间不足，请尽快清理，否则笔记可能丢失');
  await seePage('倒数日详情');
  await see('奶奶的生日');
  await newerPackage;
});

test('the browser keeps the mark that saves the notes on a full phone', async () => {
  const source = readFileSync('shell/java/study/companion/KeptStorage.java', 'utf8');
  // Taken from the Java source, so that the test runs the very statements of the shell. They are
  // told apart by their order there, and each has to stand whole on one line, because the dot
  // matches no line break.
  const [prepare, open, mark] = [...source.matchAll(/"((?:PRAGMA|ATTACH|UPDATE) .*)"/g)].map(([, text]) => text!);
  const profile = mkdtempSync(join(tmpdir(), 'phone-'));
  // One full run of the browser on the same profile. The file gives the origin something stored,
  // and closing ends the browser's own use of its database before the test opens it.
  const keepNote = async () => {
    const options = { executablePath: findChromium() ?? undefined, args: chromiumArguments() };
    const browser = await chromium.launchPersistentContext(profile, options);
    const [page] = browser.pages();
    await page!.goto(app.backend.url);
    await page!.evaluate(async () => (await navigator.storage.getDirectory()).getFileHandle('note', { create: true }));
    await browser.close();
  };
  const database = new sqlite.Database();
  const openList = () => database.run(open!, join(profile, 'Default/WebStorage/QuotaManager'));
  await keepNote();
  database.run(prepare!);
  openList();
  // Exactly one row is marked; zero would mean that the statement no longer fits the browser's
  // table.
  expect(database.run(mark!).changes).toBe(1);
  // Lets go of the file before the browser starts on it again.
  database.run('DETACH list');
  await keepNote();
  openList();
  // After another run there is still a single bucket, and it has kept the mark.
  expect(database.all('SELECT persistent FROM list.buckets')).toEqual([{ persistent: 1 }]);
  database.close();
  rmSync(profile, { recursive: true });
});
