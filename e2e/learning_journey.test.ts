/*
 * Asks two questions a day apart, then checks what the history page shows of the four messages.
 * Both tests share one phone and reach the history through `openJourney`, which reloads first, so
 * what they find has outlived the running page. They depend on their order: the first changes no
 * message, while the second deletes one for good.
 */
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { tapTwice } from './application';
import { app, button, describeNote, openPhone, page, reload, see, seePage, startApplication } from './roads';

startApplication();
beforeAll(async () => {
  await openPhone({ time: '2027-03-01T20:00+08:00' });
  await button('问一问').click();
  await ask('什么是导数？', "导数是变化率：$$f'(x)=\\lim_{h\\to 0}\\frac{f(x+h)-f(x)}{h}$$");
  // From 20:00 on 1 March to 20:00 on 2 March, so the first pair of messages falls under 昨天 and
  // the next under 今天.
  await page.clock.fastForward(24 * 60 * 60_000);
  await ask('什么是惯性？', '惯性是物体保持原来运动状态的性质。');
});

const messages = () => page.getByRole('main').getByRole('article');
const message = (text: string) => messages().filter({ hasText: text });
/**
 * Keeps the button pressed for 1.2 seconds, which opens the menu of the message.
 */
const hold = (target: Locator) => target.getByText(/./).last().click({ delay: 1200 });

async function ask(question: string, text: string): Promise<void> {
  app.backend.controls.answerStream({ when: question, text });
  await page.getByPlaceholder('学习的问题都可以问我喔...').fill(question);
  await button('发送消息').click();
  // Five characters are enough to wait for, and they end before the formula, whose source is not
  // shown as such.
  await see(text.slice(0, 5));
  await button('停止').waitFor({ state: 'detached' });
}

async function openJourney(): Promise<void> {
  await reload();
  await button('问一问').click();
  await button('学习足迹').click();
  await seePage('历史消息');
}

test("after a restart, yesterday's answer is found by its day and, without a network, by a word", async () => {
  await openJourney();
  await message('什么是惯性').waitFor();
  await expect.poll(() => messages().count()).toBe(2);
  await button(/^昨天/).click();
  await message('导数是变化率').locator('.katex').waitFor();
  await expect.poll(() => messages().count()).toBe(2);
  await button(/^今天/).click();

  await button('搜索').click();
  await page.getByRole('searchbox').waitFor();
  await page.context().setOffline(true);
  await page.getByRole('searchbox').fill('变化率');
  await see('没找到"变化率"相关的内容~');
  await button('清除日期筛选').click();
  await message('导数是变化率').waitFor();
  // The word stands in the answer about 导数 but not in its question, so one message remains of two.
  await expect.poll(() => messages().count()).toBe(1);
  await page.goBack();
  await message('什么是惯性').waitFor();
  await page.context().setOffline(false);
});

test('picked messages become one note, and are gone for good once deleted', async () => {
  await openJourney();
  await hold(message('什么是惯性'));
  await page.getByRole('menuitem', { name: '多选模式' }).click();
  await page.getByLabel('选择消息').locator('xpath=ancestor::label').nth(1).click();
  await see('已选择 2 项');
  describeNote({ title: '惯性笔记' });
  await tapTwice(button('添加到笔记'));
  await seePage('详情');
  await see('惯性是物体保持原来运动状态的性质');
  await page.goBack();
  await seePage('历史消息');
  await expect.poll(() => page.getByText(/^已选择/).count()).toBe(0);

  await hold(message('惯性是物体'));
  await page.getByRole('menuitem', { name: '多选模式' }).click();
  await tapTwice(button('删除'));
  await message('惯性是物体').waitFor({ state: 'detached' });
  await openJourney();
  await message('什么是惯性').waitFor();
  await expect.poll(() => messages().count()).toBe(1);
});
