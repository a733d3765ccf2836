import { fileURLToPath } from 'node:url';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import { Application, tapTwice } from './application';

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));
const answerPath = '/api/llm/stream/';

/** As stored: with a passage that the student highlighted and one with an idea. */
const content = `一切物体hp^h-17^没有受到外力作用hs^h-17^时，总保持静止状态。

==idea|||惯性|||idea-1==是物体保持原来运动状态的性质，公式是 $F=ma$。

汽车急刹车时，乘客会向前倾。`;

const card = (name: string) => `#CARD-QA\n#Q: ${name}是什么？\n#A: ${name}的答案，见 $v=\\frac{s}{t}$。\n\n`;
const photoCard = (name: string) => `---\n### 题卡：略\n**题目**：${name}是什么？\n\n**答案**：**${name}**的答案\n`;

/** The connection breaks while more is on its way. */
const brokenOff = (text: string): StreamAnswer => ({ text: [text, '长'.repeat(300)], breakAfter: 700 });

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  page = await app.openPhone({ number: '13800138000' });
  await page.clock.install();
  app.backend.controls.answerStream({ when: 'image_url', text: content });
  app.backend.controls.answerStream({ when: '元数据', text: '{"title": "惯性定律", "subject": "物理"}' });
  await button('拍一拍').click();
  await choosePhoto(page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }));
  await button('开始解题').click();
  await button('生成笔记').click();
  await page.getByRole('heading', { name: '惯性定律' }).last().waitFor();
});
afterAll(() => app?.close());
beforeEach(() => app.backend.controls.reset());

const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const title = (text: string) => page.getByRole('heading', { level: 1, name: text, exact: true }).last().waitFor();
const message = (text: string) => page.getByText(text).last().waitFor();
const requests = () => app.backend.controls.requests.filter(({ url }) => url.startsWith(answerPath));
const sentText = (index: number) => JSON.stringify(requests()[index]!.body);
const goBack = () => page.evaluate(() => history.back());

async function choosePhoto(open: Locator, tap = (target: Locator) => target.click()): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(open)]);
  await chooser.setFiles(photo);
  await tap(button('完成'));
}

const menuItem = (name: string) => page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name });

async function openMenu(item: string): Promise<Locator> {
  await tapTwice(button('Anki题卡'));
  return menuItem(item);
}

async function selectPassage(text: string): Promise<void> {
  await page.evaluate((text) => {
    const texts = document.createTreeWalker(document.querySelectorAll('main').item(1), NodeFilter.SHOW_TEXT);
    let node = texts.nextNode();
    while (node && !node.textContent!.includes(text)) node = texts.nextNode();
    const start = node!.textContent!.indexOf(text);
    document.getSelection()!.setBaseAndExtent(node!, start, node!, start + text.length);
  }, text);
  await tapTwice(page.getByRole('toolbar').getByRole('button', { name: '生成题卡' }));
}

/** Removes one of three cards, keeps the others, looks at them, and goes back to the note page by page. */
async function keepTwo(preview: string, saved: number): Promise<void> {
  await title(preview);
  await tapTwice(button('删除'));
  await page.getByRole('dialog', { name: '确认删除' }).waitFor();
  await tapTwice(button('删除'));
  await message('已移除题卡');
  await tapTwice(button('保存'));
  await title(`我的题卡 (${saved} 道题)`);

  await tapTwice(page.getByRole('button', { name: '解题思路' }).first());
  await message('分析完成');
  await tapTwice(button('了解了'));
  await expect.poll(() => page.getByRole('dialog', { name: '解题思路分析' }).count()).toBe(0);
  await tapTwice(button('开始测试'));
  await title(`测试中 (1/${saved})`);

  await goBack();
  await title(`我的题卡 (${saved} 道题)`);
  await goBack();
  await title(preview);
  await goBack();
  await title('详情');
}

test('a note, a passage and a photo become cards; every button is tapped twice', async () => {
  app.backend.controls.answerStream({ when: 'Anki卡片', text: card('惯性') + card('质量') + card('速度') });
  await tapTwice(await openMenu('自动生成'));
  await tapTwice(button('生成题卡'));
  await keepTwo('题卡预览', 2);
  expect(sentText(0)).toContain('一切物体没有受到外力作用时，总保持静止状态。\\n\\n惯性是物体');

  app.backend.controls.answerStream({ when: 'Anki卡片', text: card('力') + card('功') + card('能') });
  await selectPassage('乘客会向前倾');
  await message('AI将按照如下内容生成题卡');
  await tapTwice(button('生成题卡'));
  await keepTwo('题卡预览', 4);
  const passage = requests().find(({ body }) =>
    JSON.stringify(body).includes('"""\\n乘客会向前倾\\n'.replaceAll('"', '\\"')),
  );
  expect(passage).toBeDefined();

  const text = `${photoCard('光')}${photoCard('声')}${photoCard('电')}---`;
  app.backend.controls.answerStream({ when: 'image_url', text });
  await choosePhoto(await openMenu('上传图片生成题卡'), tapTwice);
  await tapTwice(button('开始扫描题目'));
  await message('分析完成');
  await tapTwice(button('生成题卡'));
  await keepTwo('OCR题卡预览', 6);

  // What was kept is on the disk.
  await page.reload();
  await button('惯性定律').click();
  await (await openMenu('查看全部')).click();
  await title('我的题卡 (6 道题)');
  await page.getByRole('img', { name: '图片' }).first().waitFor();
  await goBack();
  await title('详情');
});

const backends: { backend: string; answer: StreamAnswer; cards: number }[] = [
  { backend: 'refuses', answer: { status: 500 }, cards: 0 },
  {
    backend: 'breaks off in the second card',
    answer: brokenOff(card('甲') + card('乙').slice(0, -8)),
    cards: 1,
  },
  { backend: 'stays silent', answer: { silent: true }, cards: 0 },
];

test.each(backends)('a backend that $backend takes no whole card and not the note', async ({ answer, cards }) => {
  app.backend.controls.answerStream({ when: 'Anki卡片', ...answer });
  await (await openMenu('自动生成')).click();
  await button('生成题卡').click();
  await expect.poll(() => requests().length).toBe(1);
  if (answer.silent) await page.clock.fastForward(60_000);
  if (cards === 0) {
    await message('无法生成题卡，请稍后再试');
  } else {
    await title('题卡预览');
    await message(`共 ${cards} 道题`);
    // Else the next generation would begin with the card.
    await button('删除').click();
    await button('删除').click();
    await message('没有生成任何题卡');
    await goBack();
  }
  await title('详情');
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('of an answer about a photo that breaks off, the whole card is kept', async () => {
  app.backend.controls.answerStream({
    when: 'image_url',
    ...brokenOff(photoCard('光') + photoCard('声').slice(0, -4)),
  });
  await choosePhoto(await openMenu('上传图片生成题卡'));
  await button('开始扫描题目').click();
  await message('回答不完整，已保留收到的部分');
  await button('生成题卡').click();
  await title('OCR题卡预览');
  await message('共 1 道题');
  await goBack();
  await title('详情');
});
