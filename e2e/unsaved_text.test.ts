import { beforeAll, expect, test } from 'vitest';
import {
  app,
  button,
  describeNote,
  editor,
  endAndReopen,
  openLastingPhone,
  page,
  photographNote,
  reload,
  see,
  seePage,
  startApplication,
} from './roads';

startApplication();
beforeAll(() => openLastingPhone());

const field = (name: string) => page.getByRole('textbox', { name, exact: true }).last();
const isRestored = () => see('已恢复未保存的内容');

test('a note that was being edited is found again as it was typed', async () => {
  await photographNote('动能定理的内容', { title: '动能定理', subject: '物理' });
  await button('编辑笔记').click();
  await page.getByText('动能定理的内容').last().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，我补的');
  await field('标题').fill('我的题目');
  await field('摘要').fill('我的摘要');
  await button('+ 添加关键词').click();
  await field('输入关键词').fill('功');
  await button('添加').click();
  await endAndReopen('"功"');

  await button('动能定理').click();
  await button('编辑笔记').click();
  await isRestored();
  expect([await field('标题').inputValue(), await field('摘要').inputValue()]).toEqual(['我的题目', '我的摘要']);
  await button('移除功').waitFor();
  await button('保存').click();
  await see('动能定理的内容，我补的');
  await button('返回').click();
});

test('what had arrived of an answer when the process ended stands in the learning journey', async () => {
  const text = ['惯性是物体保持原来运动状态的性质。', '质量越大，'.repeat(100)];
  app.backend.controls.answerStream({ when: '什么是惯性？', text, chunkBytes: 400, pause: 600_000 });
  await button('问一问').click();
  await page.getByPlaceholder('学习的问题都可以问我喔...').fill('什么是惯性？');
  await button('发送消息').click();
  await see(/^惯性是物体/);
  await button('学习足迹').click();
  await seePage('历史消息');
  const kept = () =>
    page
      .getByRole('main')
      .last()
      .getByText(/^惯性是物体/);
  await kept().waitFor();
  await endAndReopen();
  await button('问一问').click();
  await button('学习足迹').click();
  await kept().waitFor();
  await button('返回').click();
  await button('返回').click();
});

test('a new note and a rich text in its editor survive a reload and the end of the process', async () => {
  await button('记一记').click();
  await editor().click();
  await page.keyboard.type('牛顿第一定律');
  await reload();
  await button('记一记').click();
  await isRestored();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律');
  describeNote({ title: '惯性' });
  await button('保存').click();
  await page.getByRole('heading', { name: '惯性' }).last().waitFor();

  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await editor().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，即惯性定律');
  await endAndReopen('牛顿第一定律，即惯性定律');
  await button('惯性').click();
  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await isRestored();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律，即惯性定律');
  await button('放弃').click();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律');
});
