/*
 * Attaches ideas and questions to passages of one photographed note and checks both places where
 * they show, the cards of the panel and the marks in the text. One phone and one note serve all
 * tests in order, so the last two count cards from what they find at their start. An answer has to
 * be put ready before its question is sent, and is matched by words of that question.
 */
import { beforeAll, expect, test } from 'vitest';
import { tapTwice } from './application';
import {
  app,
  button,
  editor,
  endAndReopen,
  goBack,
  openLastingPhone,
  page,
  photographNote,
  reload,
  see,
  selectPassage,
  startApplication,
} from './roads';

const content = '一切物体总保持静止状态，直到有外力改变它。汽车急刹车时，乘客会向前倾。';

startApplication();
beforeAll(async () => {
  await openLastingPhone();
  await photographNote(content, { title: '惯性定律', subject: '物理' });
});

const entry = (name: string | RegExp) => page.getByRole('dialog').last().getByRole('button', { name });
const panel = () => page.getByRole('region', { name: '补充内容' }).last();
const cards = () => panel().getByRole('article').allTextContents();
const marks = () => page.locator('[data-mark]').count();
const noteText = () => page.locator('[data-md-id]').first().textContent();
const answer = (when: string, text: string) => app.backend.controls.answerStream({ when, text });

async function openNote(): Promise<void> {
  await button('惯性定律').click();
  await panel().waitFor();
}

async function writeIdea(passage: string, idea: string): Promise<void> {
  // Leaves the idea unsaved, so that the caller can save it or walk away from it.
  await selectPassage(passage, '写想法');
  await editor().click();
  await page.keyboard.type(idea);
}

async function confirmDeletion(name: string): Promise<void> {
  await tapTwice(button(name));
  // Names match by part unless exact is set, and 删除 is also part of 删除想法 and 删除问题.
  await tapTwice(page.getByRole('dialog').getByRole('button', { name: '删除', exact: true }));
}

test('passages carry ideas and questions, which are opened, changed and deleted at their marks', async () => {
  await writeIdea('静止状态', '也可以是匀速');
  await tapTwice(button('保存'));
  await expect.poll(cards).toEqual([expect.stringContaining('也可以是匀速')]);
  await expect.poll(marks).toBe(1);

  answer('向前倾', '因为有**惯性**。');
  await selectPassage('向前倾', '与AI对话');
  await tapTwice(entry('典型例题'));
  await tapTwice(button('保存回答'));
  await expect.poll(marks).toBe(2);

  answer('谁发现的', '牛顿。');
  await tapTwice(button('追问'));
  await tapTwice(entry('物理自由讨论'));
  await page.getByPlaceholder('请输入问题...').fill('谁发现的？');
  await tapTwice(button('发送'));
  await tapTwice(button('保存回答'));
  // The free question adds a card but no mark: once the idea is deleted below, two cards are left
  // and one mark.
  await expect.poll(cards).toHaveLength(3);

  await reload();
  await openNote();
  // Newest first. The bold of 惯性 is drawn, so its asterisks are missing from the text.
  const stored = ['关于笔记内容，谁发现的？', '因为有惯性。', '也可以是匀速'].map((text) =>
    expect.stringContaining(text),
  );
  await expect.poll(cards).toEqual(stored);

  await tapTwice(page.getByRole('button', { name: '想法标记' }));
  await see('标注文本');
  await button('编辑').click();
  await editor().click();
  await page.keyboard.type('运动');
  await tapTwice(button('保存'));
  await see('也可以是匀速运动');
  await confirmDeletion('删除想法');
  await see('想法已删除');
  await expect.poll(marks).toBe(1);

  answer('向前倾', '还因为有速度。');
  await tapTwice(page.getByRole('button', { name: '问题标记' }));
  await see('因为有惯性。');
  await tapTwice(button('继续追问AI'));
  await tapTwice(entry('概念解析'));
  await tapTwice(button('保存回答'));
  await button('解释概念 1').waitFor();
  await see('还因为有速度。');
  // The follow-up was kept with the same question, so this takes both answers and their mark away.
  await confirmDeletion('删除问题');
  await expect.poll(marks).toBe(0);
  await expect.poll(cards).toEqual([stored[0]]);
  // With the marks gone, the text must again be the very one that was photographed.
  await expect.poll(() => noteText()).toBe(content);
});

test('what was being written is there again after the phone ended the application', async () => {
  const ask = async () => {
    await tapTwice(button('追问'));
    await entry('物理自由讨论').click();
  };
  await writeIdea('静止状态', '写了一半');
  // Walks away from the unsaved idea and turns to a question, so two drafts of different kinds
  // exist when the application ends.
  await button('返回').click();
  await ask();
  await page.getByPlaceholder('请输入问题...').fill('问了一半');
  await endAndReopen('问了一半');

  await openNote();
  await ask();
  await expect.poll(() => page.getByPlaceholder('请输入问题...').inputValue()).toBe('问了一半');
  await button('取消').click();
  await button('关闭').click();
  await selectPassage('静止状态', '写想法');
  await see('已恢复未保存的内容');
  await see('写了一半');
  // Drops the draft, so that it doesn't come back when the last test writes at the same passage.
  await button('放弃').click();
  await button('返回').click();
});

test('without a network ideas work as always, and a question is neither answered nor lost', async () => {
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'));
  const before = await cards();
  await selectPassage('静止状态', '与AI对话');
  await entry('物理自由讨论').click();
  await page.getByPlaceholder('请输入问题...').fill('离线的问题');
  await button('发送').click();
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  await goBack();
  await page.getByRole('dialog', { name: 'AI回答' }).getByRole('alert').waitFor();
  // Without an answer there is nothing to save.
  expect(await button('保存回答').count()).toBe(0);
  await button('关闭').click();
  expect(await cards()).toEqual(before);

  await writeIdea('向前倾', '离线的想法');
  await button('保存').click();
  await expect.poll(cards).toHaveLength(before.length + 1);
  // The first test deleted its marks and the second saved none, so this one belongs to the new
  // idea.
  await expect.poll(marks).toBe(1);
  // Has to come before the retry, which needs the backend again.
  await page.unroute('**/api/**');

  answer('离线的问题', '现在有了。');
  await tapTwice(button('追问'));
  await tapTwice(entry(/^未保存的解答.*离线的问题/));
  await button('重试').click();
  await see('现在有了。');
  // An answer that was received but not saved has to outlast the end of the application too.
  await endAndReopen('现在有了。');
  await openNote();
  await tapTwice(button('追问'));
  await tapTwice(entry(/^未保存的解答.*离线的问题/));
  await tapTwice(button('保存回答'));
  await expect.poll(cards).toHaveLength(before.length + 2);
});

test('a full phone takes no idea, and the words stay where they were typed', async () => {
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(app.backend.url);
  const { usage } = await session.send('Storage.getUsageAndQuota', { origin });
  // A quota equal to what is in use leaves no room for more. The command belongs to the DevTools
  // protocol, so this test needs Chromium.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage });
  const before = await cards();
  await selectPassage('静止状态', '写想法');
  await editor().fill('长'.repeat(50_000));
  await button('保存').click();
  await see('保存想法时发生错误');
  expect((await editor().textContent())!.length).toBe(50_000);
  // Without quotaSize the override is lifted, and the same words can be saved without being typed
  // again.
  await session.send('Storage.overrideQuotaForOrigin', { origin });
  await button('保存').click();
  await expect.poll(cards).toHaveLength(before.length + 1);
});
