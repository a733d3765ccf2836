import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application, tapTwice } from './application';

const cards = `#CARD-CLOZE 物体的初速度为$v={{c1::v_0}}$，这是{{c2::匀速}}运动。

#CARD-CHOICE 下列哪个是力的单位？
A. 米
B. 牛顿
#ANSWER: b

#CARD-QA
#Q: 什么是惯性？
#A: 物体保持原来运动状态的性质。`;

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
  app.backend.controls.answerStream({ when: 'Anki卡片', text: cards });
  await button('Anki题卡').click();
  await page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: '自动生成' }).click();
  await button('生成题卡').click();
  await button('保存').click();
  await title('我的题卡 (3 道题)');
});
afterAll(() => app?.close());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const title = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).last().waitFor();
const shown = (text: string) => page.getByText(text, { exact: true }).last().waitFor();
const goBack = () => page.evaluate(() => history.back());

async function openMistakeBook(): Promise<void> {
  await page.reload();
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name: '题库' }).click();
  await title('AI题卡');
  await button('打开菜单').waitFor();
  await tapTwice(button('错题本'));
  await title('错题本');
}

/** Further down the list still moves right after it was scrolled. */
const explainFirstMistake = () => tapTwice(page.getByRole('button', { name: '错因分析', exact: true }).first());

async function rateAll(count: number, rating: string): Promise<void> {
  for (let card = 1; card <= count; card++) {
    await title(`测试中 (${card}/${count})`);
    const isChoice = (await button(/牛顿/).count()) > 0;
    if (isChoice) await button(rating === '会了' ? /牛顿/ : /米/).click();
    await page.waitForTimeout(400);
    await tapTwice(button(rating));
  }
  await title('测试结果');
}

test('wrong answers stand in the book with their causes, also after the application was closed', async () => {
  await tapTwice(button('开始测试'));
  await rateAll(3, '不会');
  await tapTwice(button('查看错题集'));
  await title('错题集');
  await tapTwice(button('修改'));
  await button('粗心').click();
  await tapTwice(button('确认'));
  await shown('已将错误原因标记为"粗心"');

  await openMistakeBook();
  for (const section of ['填空题 (1)', '选择题 (1)', '问答题 (1)']) await shown(section);
  await tapTwice(button('粗心'));
  await shown('其他、粗心');
  await expect.poll(() => page.getByRole('article').count()).toBe(1);
  await tapTwice(button('全部错误类型'));
  await shown('问答题 (1)');
});

test('the model explains a mistake, and the mistakes are tested again', async () => {
  app.backend.controls.answerStream({ when: '常见错因', text: '你把**单位**和物理量弄混了。' });
  await explainFirstMistake();
  await page.getByRole('dialog', { name: '错题分析' }).getByText('单位').waitFor();
  await button('了解了').click();

  await tapTwice(button('选题测试'));
  await tapTwice(button('全选'));
  await title('已选择 3 项');
  await tapTwice(button('开始测试'));
  await rateAll(3, '会了');
  await shown('100.0%');
  await goBack();
  await title('错题本');
  await shown('填空题 (1)');
});

test('without the backend only the analysis says what is wrong', async () => {
  await page.route('**/api/**', (route) => route.abort());
  await openMistakeBook();
  await button('搜索').click();
  await page.getByRole('searchbox').fill('惯性');
  await shown('找到 1 个与"惯性"相关的错题');
  await explainFirstMistake();
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  await goBack();
  await page.getByRole('dialog', { name: '错题分析' }).getByRole('alert').waitFor();
  await button('关闭').click();
  await button('退出搜索').click();
  await shown('填空题 (1)');
  await page.unroute('**/api/**');
});
