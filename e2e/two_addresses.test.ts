/*
 * Opens the application under localhost, while the backend names 127.0.0.1. A browser stores data
 * by origin, so the same server shows a separate, empty library under the other name. A link to
 * the printed address must appear while that library is empty, but not once it holds a note, at
 * the printed address itself, or on an Android phone.
 */
import { expect, test } from 'vitest';
import { app, openPhone, page, see, startApplication, writeNote } from './roads';

startApplication();

test('at the address that the terminal does not name, an empty library says where older notes lie', async () => {
  const printed = app.backend.url;
  const other = printed.replace('127.0.0.1', 'localhost');
  const way = () => page.getByRole('link', { name: printed });

  await openPhone({ address: other });
  await way().click();
  await expect.poll(() => new URL(page.url()).origin).toBe(printed);
  await see('开始创建你的第一条笔记吧');
  expect(await way().count()).toBe(0);

  await openPhone({ address: other });
  await writeNote('圆的面积', '数学');
  await page.getByRole('article').waitFor();
  expect(await way().count()).toBe(0);

  // A phone at a cable finds the computer only there.
  await openPhone({ address: other, userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/140.0.0.0 Mobile' });
  await see('开始创建你的第一条笔记吧');
  expect(await way().count()).toBe(0);
});
