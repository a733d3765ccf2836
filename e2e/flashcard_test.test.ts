import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, test } from 'vitest';
import { Application, tapTwice } from './application';

const cards = `#CARD-CLOZE 物体的初速度为$v={{c1::v_0}}$，这是{{c2::匀速}}运动。

#CARD-CHOICE 下列哪个是力的单位？
A. 米
B. 牛顿
#ANSWER: b

#CARD-QA
#Q: $F=ma$中的$a$是什么？
#A: 加速度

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
  await openMenu('自动生成');
  await button('生成题卡').click();
  await button('保存').click();
  await title('我的题卡 (4 道题)');
});
afterAll(() => app?.close());
beforeEach(() => app.backend.controls.reset());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const title = (name: string | RegExp) => page.getByRole('heading', { level: 1, name, exact: true }).last().waitFor();
const message = (text: string) => page.getByText(text).last().waitFor();
const goBack = () => page.evaluate(() => history.back());

async function openMenu(item: string): Promise<void> {
  await button('Anki题卡').click();
  await page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: item }).click();
}

/** The second tap meets the next card while it slides in. */
async function rate(name: string): Promise<void> {
  await page.waitForTimeout(400);
  await tapTwice(button(name));
}

/** The choice card is answered rightly, the three others are not known. */
async function play(cards: number): Promise<void> {
  await tapTwice(button('开始测试'));
  for (let card = 1; card <= cards; card++) {
    await title(`测试中 (${card}/4)`);
    const isChoice = (await button(/牛顿/).count()) > 0;
    await tapTwice(isChoice ? button(/牛顿/) : button('查看答案'));
    await button('返回题目').waitFor();
    if (isChoice) await message('回答正确');
    await rate('不会');
  }
}

test('a test left half way has its mistakes in the book, also after the application was closed', async () => {
  await play(2);
  await title('测试中 (3/4)');
  await button('返回').click();
  await message('请先完成当前题目的评价');
  await goBack();
  await title('我的题卡 (4 道题)');
  await page.reload();
  await button('牛顿定律').click();
  await openMenu('查看错题');
  await title(/我的错题 \([12] 道题\)/);
  await goBack();
  await title('详情');
});

test('every card gets one result, a cause is marked, and the test reviews its note', async () => {
  await openMenu('查看全部');
  await play(4);
  await title('测试结果');
  await message('25.0%');
  await tapTwice(button('查看错题集'));
  await title('错题集');
  await tapTwice(button('修改'));
  await button('粗心').click();
  await tapTwice(button('确认'));
  await message('已将错误原因标记为"粗心"');
  await goBack();
  await title('测试结果');
  await tapTwice(button('安排后续复习'));
  await message('系统已根据你的表现安排了下次复习时间');
  await title('我的题卡 (4 道题)');

  await page.reload();
  await page.getByText(/更新于.*复习/).waitFor();
  await button('牛顿定律').click();
  await openMenu('查看错题');
  await title('我的错题 (3 道题)');
  await goBack();
  await title('详情');
});

test('without the backend only the analysis says what is wrong', async () => {
  await openMenu('查看全部');
  await button('开始测试').click();
  await page.route('**/api/**', (route) => route.abort());
  await tapTwice(button('试题分析'));
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  await goBack();
  await page.getByRole('alert').last().waitFor();
  await page.getByRole('dialog', { name: '解题思路分析' }).getByRole('button', { name: '关闭' }).click();
  for (let card = 1; card <= 4; card++) await rate('会了');
  await title('测试结果');
  await page.unroute('**/api/**');
});
