import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  page = await app.openPhone({ number: '13800138000' });
});
afterAll(() => app?.close());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();

async function writeNote(title: string): Promise<void> {
  app.backend.controls.answerStream({ when: title, text: JSON.stringify({ title, subject: '物理', keywords: [] }) });
  await button('记一记').click();
  await page.locator('.ql-editor').click();
  await page.keyboard.type(`${title}的内容`);
  await button('保存').click();
  await page.getByRole('heading', { name: title }).last().waitFor();
  await button('返回').click();
  await page.getByRole('button', { name: title, exact: true }).waitFor();
}

async function reviewNow(title: string, { isNew = false } = {}): Promise<void> {
  const card = page.getByRole('article').filter({ has: page.getByRole('heading', { name: title }) });
  await card.getByRole('button', { name: '更多操作' }).click();
  if (isNew) await page.getByRole('menuitem', { name: '开启复习' }).click();
  await page.getByRole('menuitem', { name: '立即复习' }).click();
  await button('开始复习').click();
  await shownNote().getByRole('heading', { name: title }).waitFor();
}

/** The cards of the library don't tell this. */
const shownNote = () => page.locator('section:not([inert]) > article', { hasText: '掌握程度' });

async function openMenu(): Promise<void> {
  // On the first visits it shows itself for a moment.
  await expect.poll(() => button('列表').isVisible()).toBe(false);
  await shownNote().click({ position: { x: 200, y: 300 } });
}

async function rate(title: string, level: RegExp): Promise<void> {
  await page.getByRole('button', { name: /^(完成|重新评价)$/ }).click();
  await page.getByRole('dialog').getByText(title, { exact: true }).waitFor();
  await page.getByRole('button', { name: level }).click();
}

test('a review is left in the middle and taken up again after a new start', async () => {
  for (const title of ['浮力', '惯性', '压强']) {
    await writeNote(title);
    await reviewNow(title, { isNew: true });
    await page.goBack();
    // It lies over the buttons at the bottom.
    await page.getByText('笔记已启动复习计划').waitFor({ state: 'hidden' });
  }
  await reviewNow('惯性');
  await openMenu();
  await page.getByText('1 / 3').waitFor();
  await rate('惯性', /完全掌握/);
  await page.getByText('2 / 3').waitFor();
  await page.goBack();
  await page.reload();

  await reviewNow('惯性');
  await page.getByText('已复习', { exact: true }).waitFor();
  await openMenu();
  await button('下一条').click();
  for (const place of [2, 3]) {
    await page.getByText(`${place} / 3`).waitFor();
    const title = await shownNote().getByRole('heading').first().innerText();
    await rate(title, /基本掌握/);
  }
  await page.getByText('已完成复习').waitFor();
  await page.getByRole('button', { name: '记一记' }).waitFor();
});
