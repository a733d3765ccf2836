/*
 * Follows one conversation from a question with photos to a note: the answer is stopped, the
 * question reworded and asked again, and both messages are picked for a note. Buttons that send or
 * save are tapped twice, and later counts show that this had a single effect. The backend's record
 * of requests tells what really went out.
 */
import { fileURLToPath } from 'node:url';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { tapTwice } from './application';
import { app, button, describeNote, goBack, openPhone, page, see, seePage, startApplication } from './roads';

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));

startApplication();
beforeAll(async () => {
  await openPhone();
  await button('问一问').click();
});

const messages = () => page.getByRole('main').getByRole('article');
/**
 * Presses long enough to open the menu of a message.
 */
const hold = (target: Locator) => target.click({ delay: 1200 });
const menuItem = (name: string) => page.getByRole('menuitem', { name });
const field = () => page.getByPlaceholder('学习的问题都可以问我喔...');
const lastQuestion = () => app.backend.controls.requests.findLast(({ url }) => url.startsWith('/api/llm/stream/'))!;
const photosIn = (place: Locator) => place.getByRole('img', { name: '图片' }).count();

test('a question with two photos is stopped, asked in other words, and becomes a note with its answer', async () => {
  await button('添加附件').click();
  // The wait for the chooser starts before the tap, which might otherwise open it unnoticed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), menuItem('相册').click()]);
  await chooser.setFiles([photo, photo]);
  await field().fill('这道题怎么做？');
  await expect.poll(() => photosIn(page.getByRole('main'))).toBe(2);
  // The second part alone has 900 bytes, so with chunks of 400 the answer is held up for a minute
  // and the stop falls into the pause.
  const text = ['先读题', '再列式'.repeat(100)];
  app.backend.controls.answerStream({ when: '这道题怎么做？', text, chunkBytes: 400, pause: 60_000 });
  await tapTwice(button('发送消息'));
  await see(/^先读题/);
  await button('停止').click();
  await button('清空对话').waitFor();
  await expect.poll(() => lastQuestion().outcome).toBe('cancelled');

  await hold(page.getByText('这道题怎么做？'));
  await menuItem('编辑').click();
  await expect.poll(() => field().inputValue()).toBe('这道题怎么做？');
  // The question and its partial answer are gone; the new pair brings the count to three further
  // down.
  await expect.poll(() => messages().count()).toBe(1);
  await field().fill('请用两种方法解这道题');
  app.backend.controls.answerStream({
    when: '请用两种方法解这道题',
    text: `方法一：**配方**。\n\n${'把方程的左边写成一个完全平方，右边是一个常数，然后开方。\n\n'.repeat(15)}`,
  });
  await tapTwice(button('发送消息'));
  await see('方法一：');
  await button('清空对话').waitFor();
  // Both photos go out again with the reworded question, though nobody has chosen them anew.
  expect(JSON.stringify(lastQuestion().body).match(/data:image/g)).toHaveLength(2);
  await expect.poll(() => messages().count()).toBe(3);

  for (const [width, height] of [
    [844, 390],
    [390, 844],
  ] as const) {
    // Turned on its side and back, the phone must keep the button on the screen despite the long
    // answer.
    await page.setViewportSize({ width, height });
    await expect.poll(async () => (await button('清空对话').boundingBox())!.y).toBeLessThan(height);
  }
  await hold(messages().getByText('方法一：'));
  await menuItem('多选模式').click();
  await page.getByText('请用两种方法解这道题').click();
  await see('已选择 2 项');
  describeNote({ title: '两种解法' });
  await tapTwice(button('添加到笔记'));
  await seePage('详情');
  await see('请用两种方法解这道题');
  await see('配方');
  await page.getByRole('heading', { name: '两种解法' }).last().waitFor();
  await goBack();
  await seePage('AI陪读');
  await field().waitFor();
  await goBack();
  await page.getByRole('button', { name: '两种解法', exact: true }).waitFor();
  // One note, although the button was tapped twice.
  await expect.poll(() => page.getByRole('article').count()).toBe(1);
});
