/*
 * Checks that questions, answers and cards outlast the end of the application, and that they are
 * gone once they were saved or given up. The tests script the backend's answers, cut the phone off
 * with endAndReopen, and then look for what was left unsaved in the place where it was asked. The
 * first three tests share the phone opened at the start and run in order, so each must leave no
 * unsaved answer for the next; the later ones open a phone of their own.
 */
import { fileURLToPath } from 'node:url';
import { beforeAll, expect, test } from 'vitest';
import { tapTwice, waitUntilKept } from './application';
import {
  app,
  button,
  choosePhoto,
  describeNote,
  endAndReopen,
  openCardMenu,
  openLastingPhone,
  page,
  photographQuestion,
  see,
  seePage,
  startApplication,
  typeNote,
} from './roads';

startApplication();
beforeAll(() => openLastingPhone());

/**
 * Filters the backend's record of requests anew at each call. The first test counts 1 before 重试
 * and 2 after it, so no such question may be asked ahead of that test.
 */
const questions = () =>
  app.backend.controls.requests.filter(({ url }) => url === '/api/llm/stream/multimodal-generation');
/**
 * Built at each call, since the imported page can be another one after the phone was reopened. The
 * name is matched by its beginning, so whatever follows it on the button is left open.
 */
const unsaved = () => page.getByRole('dialog').getByRole('button', { name: /^未保存的解答/ });

/** From the library to the open answer sheet. */
async function ask(prompt: string): Promise<void> {
  await photographQuestion();
  await page.getByRole('textbox', { name: '提示词' }).fill(prompt);
  await button('开始解题').click();
  await page.getByRole('dialog', { name: '题目解析' }).waitFor();
}

/**
 * The menu is the button under which the unsaved answer lies: 拍一拍 for a question of its own, 补充笔记
 * for one asked below a note.
 */
async function openUnsaved(menu = '拍一拍'): Promise<void> {
  await button(menu).click();
  await tapTwice(unsaved());
}

test('an answer that the phone cut off is completed, found again, and becomes one note with its photo', async () => {
  const { controls } = app.backend;
  // The pause is far longer than the test, so the answer stays unfinished: its beginning is on the
  // screen when the phone is ended, the rest is still to come.
  controls.answerStream({ text: ['先求半径', '，再求面积'.repeat(50)], chunkBytes: 200, pause: 600_000 });
  await ask('只要答案');
  await see('先求半径');
  await endAndReopen('先求半径');

  await openUnsaved();
  await see('先求半径');
  // Opening the kept answer asks nothing again. The second request comes from 重试, and its body
  // must equal the first one's.
  expect(questions()).toHaveLength(1);
  controls.answerStream({ text: '先求半径，再求面积' });
  await button('重试').click();
  await see('分析完成，可生成笔记');
  const [first, second] = questions();
  expect(second!.body).toEqual(first!.body);
  await endAndReopen('先求半径，再求面积');

  await openUnsaved();
  await see('分析完成，可生成笔记');
  describeNote({ title: '圆' });
  await tapTwice(button('生成笔记'));
  await page.getByRole('heading', { name: '圆' }).last().waitFor();
  await endAndReopen();
  await button('拍一拍').click();
  await button(/拍照解题/).waitFor();
  expect(await unsaved().count()).toBe(0);
  await button('关闭').click();
  await button('圆').click();
  await see('先求半径，再求面积');
  await page.getByRole('region', { name: '图片附件' }).last().getByRole('img').waitFor();
  await button('返回').click();
  // Still two: making the note, reopening the phone and reading the note sent no further question.
  expect(questions()).toHaveLength(2);
});

test('what was asked without a network waits until it is given up', async () => {
  // The route belongs to this page alone. The page that endAndReopen opens has a network again,
  // which the retry below needs.
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'));
  for (const prompt of ['第一题', '第二题']) {
    await ask(prompt);
    await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
    await page.goBack();
    await button('关闭').click();
  }
  await endAndReopen('第二题');
  await button('拍一拍').click();
  await expect.poll(() => unsaved().count()).toBe(2);
  await tapTwice(unsaved().first());
  await button('放弃').click();
  await openUnsaved();
  // The answer is meant for 第一题, so the entry given up above must have been 第二题: the newest stands
  // first.
  app.backend.controls.answerStream({ when: '第一题', text: '第一题的解答' });
  await button('重试').click();
  await see('第一题的解答');
  await button('放弃').click();
  await button('拍一拍').click();
  await button(/拍照解题/).waitFor();
  expect(await unsaved().count()).toBe(0);
  await button('关闭').click();
});

test('a photo for a note is found again below that note', async () => {
  describeNote({ title: '惯性' });
  await typeNote('惯性的内容');
  await page.getByRole('heading', { name: '惯性' }).last().waitFor();
  app.backend.controls.answerStream({ when: 'image_url', text: '【标题】刹车\n\n乘客会向前倾' });
  await button('补充笔记').click();
  await choosePhoto(() => page.getByRole('button', { name: '选图片补充内容' }).click());
  await button('开始整理').click();
  await see('分析结束');
  await endAndReopen('乘客会向前倾');

  await button('惯性').click();
  await openUnsaved('补充笔记');
  await tapTwice(button('保存内容'));
  const contents = page.getByRole('region', { name: '补充内容' }).last().getByRole('article');
  // The whole list is compared, so a second tap on 保存内容 that added the content again would make
  // two entries and fail.
  await expect.poll(() => contents.allTextContents()).toEqual([expect.stringContaining('乘客会向前倾')]);
  await contents.getByRole('img', { name: '图片' }).waitFor();
  await button('补充笔记').click();
  await button(/选图片补充内容/).waitFor();
  expect(await unsaved().count()).toBe(0);
});

test('cards that the phone cut off are found below their note, as far as they were whole', async () => {
  await openLastingPhone();
  describeNote({ title: '力学' });
  await typeNote('力学的内容');
  await page.getByRole('heading', { name: '力学' }).last().waitFor();
  const card = (name: string) => `#CARD-QA\n#Q: ${name}是什么？\n#A: ${name}的答案\n\n`;
  // Three cards arrive, 力, 功 and 能, but the last runs on into the long text and may still be
  // growing. Two are whole, hence 共 2 道题 below.
  const text = [card('力') + card('功') + card('能'), '长'.repeat(2000)];
  app.backend.controls.answerStream({ when: 'Anki卡片', text, chunkBytes: 1500, pause: 600_000 });
  await openCardMenu('自动生成');
  await button('生成题卡').click();
  // Going back before the second card is stored would make the count below a matter of chance.
  await waitUntilKept(page, '功的答案');
  // Whoever goes back meanwhile is offered nothing that isn't whole.
  await page.goBack();
  await button('Anki题卡').click();
  await button(/^自动生成/).waitFor();
  expect(await page.getByText('未保存的题卡').count()).toBe(0);
  await endAndReopen();

  await button('力学').click();
  await openCardMenu('未保存的题卡');
  await see('共 2 道题');
  await tapTwice(button('保存'));
  await seePage('我的题卡 (2 道题)');
});

test('a question that was not asked yet comes back with its photos and words', async () => {
  await openLastingPhone();
  await photographQuestion();
  await choosePhoto(() => button('继续添加').click());
  await button('查看图片2').waitFor();
  await page.getByRole('textbox', { name: '提示词' }).fill('只要第二问');
  await endAndReopen('只要第二问');

  await openUnsaved();
  await see('已恢复未保存的内容');
  // Closing the restored question without asking it keeps it: it must be there a second time.
  await button('关闭').click();
  await openUnsaved();
  await button('查看图片2').waitFor();
  await see('只要第二问');
  app.backend.controls.answerStream({ when: '只要第二问', text: '第二问的解答' });
  await button('开始解题').click();
  await see('第二问的解答');
  await tapTwice(button('生成笔记'));
  await see('第二问的解答');
  await button('返回').click();
  await button('拍一拍').click();
  await button(/拍照解题/).waitFor();
  expect(await unsaved().count()).toBe(0);
});

test('a question to the tutor comes back with its photo, and is sent with it', async () => {
  await openLastingPhone();
  await button('问一问').click();
  await button('添加附件').click();
  // The wait for the file chooser has to begin before the click, as an event that fires earlier
  // would be missed.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('menuitem', { name: '相册' }).click(),
  ]);
  await chooser.setFiles(fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url)));
  await button('查看图片').waitFor();
  const field = () => page.getByPlaceholder('学习的问题都可以问我喔...');
  await field().fill('这道题怎么做？');
  await endAndReopen('这道题怎么做？');

  await button('问一问').click();
  await button('查看图片').waitFor();
  expect(await field().inputValue()).toBe('这道题怎么做？');
  app.backend.controls.answerStream({ when: 'image_url', text: '先读题。' });
  await tapTwice(button('发送消息'));
  await see('先读题。');
  await endAndReopen();
  await button('问一问').click();
  await field().waitFor();
  // A sent question is no draft any more: after the reopening both its words and its photo must be
  // gone from the field.
  expect([await field().inputValue(), await button('查看图片').count()]).toEqual(['', 0]);
});

test('the back key takes no photo away, nor the words that were typed for it', async () => {
  await openLastingPhone();
  const prompt = page.getByRole('textbox', { name: '提示词' });
  await photographQuestion();
  await prompt.waitFor();
  await page.goBack();
  await see('照片还没有解答');
  await button('恢复').click();
  await prompt.fill('只要答案');
  await button('物理').click();
  expect(await prompt.inputValue(), 'typed words stay').toBe('只要答案');
  await page.goBack();
  await openUnsaved();
  await see('只要答案');
  await tapTwice(button('放弃'));
  await button('拍一拍').click();
  await button(/拍照解题/).waitFor();
  expect(await unsaved().count()).toBe(0);
});
