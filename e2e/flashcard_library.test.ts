import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application, tapTwice } from './application';

const count = 14;
const cards = Array.from({ length: count }, (_, index) => `#CARD-QA\n#Q: 第${index + 1}题\n#A: 答案${index + 1}`);

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  page = await app.openPhone({ number: '13800138000' });
  app.backend.controls.answerStream({ when: '元数据', text: '{"title": "牛顿定律", "subject": "物理"}' });
  await button('记一记').click();
  await page.locator('.ql-editor').last().click();
  await page.keyboard.type('力是改变物体运动状态的原因');
  await button('保存').click();
  await title('详情');
  app.backend.controls.answerStream({ when: 'Anki卡片', text: cards.join('\n\n') });
  await button('Anki题卡').click();
  await page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: '自动生成' }).click();
  await button('生成题卡').click();
  await button('保存').click();
  await title(`我的题卡 (${count} 道题)`);
});
afterAll(() => app?.close());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const title = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).last().waitFor();

async function openLibrary(): Promise<void> {
  await page.reload();
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name: '题库' }).click();
  await title('AI题卡');
  await button('打开菜单').waitFor();
}

/** Picks the cards, and doesn't know the first of them. */
async function testCards(numbers: readonly number[]): Promise<void> {
  await tapTwice(button('选题测试'));
  for (const number of numbers) await page.getByText(`第${number}题`, { exact: true }).click();
  await title(`已选择 ${numbers.length} 项`);
  await tapTwice(button('开始测试'));
  for (const [index, number] of numbers.entries()) {
    await title(`测试中 (${index + 1}/${numbers.length})`);
    await page.getByText(`第${number}题`, { exact: true }).last().waitFor();
    await page.waitForTimeout(400);
    await tapTwice(button(index === 0 ? '不会' : '会了'));
  }
  await title('测试结果');
  // Cards of several notes have no common review.
  expect(await button('安排后续复习').count()).toBe(0);
}

test('cards picked over two pages are tested one after the other, also after the application was closed', async () => {
  await openLibrary();
  await testCards([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
  await page.getByText('91.7%').waitFor();
  await page.evaluate(() => history.back());
  await title('AI题卡');
  await openLibrary();
  await testCards([1, 2]);
  await page.getByText('50.0%').waitFor();
});

test('without the backend the library works as always', async () => {
  await page.route('**/api/**', (route) => route.abort());
  await openLibrary();
  await button('搜索').click();
  await page.getByRole('searchbox').fill('第13');
  await button('共 1 道题').waitFor();
  await button('退出搜索').click();
  await tapTwice(button('我拍的'));
  await page.getByText('还没有上传的图片题卡').waitFor();
  await tapTwice(button('AI生成的'));
  await button(`共 ${count} 道题`).waitFor();
  await page.unroute('**/api/**');
});
