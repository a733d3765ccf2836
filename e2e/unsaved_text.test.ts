import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';
import { LastingPhone } from './lasting_phone';

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));

let app: Application;
let phone: LastingPhone;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  phone = new LastingPhone();
  page = await phone.open(`${app.backend.url}/images/icon.svg`);
  const { accessToken, refreshToken } = app.backend.signIn('13800138000').tokens;
  const tokens = { access_token: accessToken, refresh_token: refreshToken };
  await page.evaluate((tokens) => Object.assign(localStorage, tokens), tokens);
  await page.goto(app.backend.url);
  await button('同意').click();
});
afterAll(async () => {
  await phone?.end();
  await app?.close();
});

const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const field = (name: string) => page.getByRole('textbox', { name, exact: true }).last();
const document = () => page.locator('.ql-editor[contenteditable=true]');
const isRestored = () => page.getByText('已恢复未保存的内容').last().waitFor();

/** The system ends the application within a second of the last key, without a warning. */
async function endAndReopen(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, 900));
  await phone.kill();
  page = await phone.open(app.backend.url);
}

async function makeMarkdownNote(): Promise<void> {
  app.backend.controls.answerStream({ when: '只要答案', text: '动能定理的内容' });
  app.backend.controls.answerStream({ when: '动能定理的内容', text: '{"title": "动能定理", "subject": "物理"}' });
  await button('拍一拍').click();
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click(),
  ]);
  await chooser.setFiles(photo);
  await button('完成').click();
  await page.getByRole('textbox', { name: '提示词' }).fill('只要答案');
  await button('开始解题').click();
  await button('生成笔记').click();
  await page.getByRole('heading', { name: '动能定理' }).last().waitFor();
}

test('a note that was being edited is found again as it was typed', async () => {
  await makeMarkdownNote();
  await button('编辑笔记').click();
  await page.getByText('动能定理的内容').last().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，我补的');
  await field('标题').fill('我的题目');
  await field('摘要').fill('我的摘要');
  await button('+ 添加关键词').click();
  await field('输入关键词').fill('功');
  await button('添加').click();
  await endAndReopen();

  await button('动能定理').click();
  await button('编辑笔记').click();
  await isRestored();
  expect([await field('标题').inputValue(), await field('摘要').inputValue()]).toEqual(['我的题目', '我的摘要']);
  await button('移除功').waitFor();
  await button('保存').click();
  await page.getByText('动能定理的内容，我补的').last().waitFor();
  await button('返回').click();
});

test('a new note and a rich text in its editor survive a reload and the end of the process', async () => {
  await button('记一记').click();
  await document().click();
  await page.keyboard.type('牛顿第一定律');
  await page.reload();
  await button('记一记').click();
  await isRestored();
  expect(await document().textContent()).toBe('牛顿第一定律');
  app.backend.controls.answerStream({ when: '牛顿第一定律', text: '{"title": "惯性"}' });
  await button('保存').click();
  await page.getByRole('heading', { name: '惯性' }).last().waitFor();

  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await document().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，即惯性定律');
  await endAndReopen();
  await button('惯性').click();
  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await isRestored();
  expect(await document().textContent()).toBe('牛顿第一定律，即惯性定律');
  await button('放弃').click();
  expect(await document().textContent()).toBe('牛顿第一定律');
});
