/*
 * Turns a note, a passage of it and a photo into cards, then lets the backend fail in several
 * ways. One phone and one photographed note serve all tests, and in the first the saved cards add
 * up to 2, 4 and 6. Answers are put ready with answerStream before the step that asks for them,
 * and requests shows what was really sent.
 */
import { beforeAll, expect, test } from 'vitest';
import type { StreamAnswer } from '../server/controls';
import { tapTwice } from './application';
import {
  app,
  button,
  choosePhoto,
  goBack,
  openCardMenu,
  openPhone,
  page,
  photographNote,
  reload,
  see,
  seePage,
  selectPassage,
  startApplication,
} from './roads';

const answerPath = '/api/llm/stream/';

/** As stored: with a passage that the student highlighted and one with an idea. */
const content = `一切物体hp^h-17^没有受到外力作用hs^h-17^时，总保持静止状态。

==idea|||惯性|||idea-1==是物体保持原来运动状态的性质，公式是 $F=ma$。

汽车急刹车时，乘客会向前倾。`;

const card = (name: string) => `#CARD-QA\n#Q: ${name}是什么？\n#A: ${name}的答案，见 $v=\\frac{s}{t}$。\n\n`;
/**
 * A card opens with ---, so the line that opens the next one also closes this one; after the last
 * card the full answer adds one more.
 */
const photoCard = (name: string) => `---\n### 题卡：略\n**题目**：${name}是什么？\n\n**答案**：**${name}**的答案\n`;

/** The connection breaks while more is on its way. */
const brokenOff = (text: string): StreamAnswer => ({ text: [text, '长'.repeat(300)], breakAfter: 700 });

startApplication();
beforeAll(async () => {
  await openPhone();
  // The silent backend is waited out with fastForward, which needs an installed clock; until then
  // time runs on by itself.
  await page.clock.install();
  await photographNote(content, { title: '惯性定律', subject: '物理' });
});

const requests = () => app.backend.controls.requests.filter(({ url }) => url.startsWith(answerPath));
/**
 * As JSON, a line break is a backslash and an n, which is why the expected texts have a double
 * backslash.
 */
const sentText = (index: number) => JSON.stringify(requests()[index]!.body);

/** Removes one of three cards, keeps the others, looks at them, and goes back to the note page by page. */
async function keepTwo(preview: string, saved: number): Promise<void> {
  await seePage(preview);
  await tapTwice(button('删除'));
  // Had the second tap of the pair reached the confirming button, the dialog would already be
  // gone.
  await page.getByRole('dialog', { name: '确认删除' }).waitFor();
  await tapTwice(button('删除'));
  await see('已移除题卡');
  await tapTwice(button('保存'));
  await seePage(`我的题卡 (${saved} 道题)`);

  await tapTwice(page.getByRole('button', { name: '解题思路' }).first());
  await see('分析完成');
  await tapTwice(button('了解了'));
  await expect.poll(() => page.getByRole('dialog', { name: '解题思路分析' }).count()).toBe(0);
  await tapTwice(button('开始测试'));
  await seePage(`测试中 (1/${saved})`);

  await goBack();
  await seePage(`我的题卡 (${saved} 道题)`);
  await goBack();
  // Saving led on to a further page, so the preview still lies beneath it.
  await seePage(preview);
  await goBack();
  await seePage('详情');
}

test('a note, a passage and a photo become cards; every button is tapped twice', async () => {
  app.backend.controls.answerStream({ when: 'Anki卡片', text: card('惯性') + card('质量') + card('速度') });
  await openCardMenu('自动生成', tapTwice);
  await tapTwice(button('生成题卡'));
  await keepTwo('题卡预览', 2);
  // The marks of the highlight are gone and ==idea|||惯性|||idea-1== has become 惯性, so the request
  // carries the plain words.
  expect(sentText(0)).toContain('一切物体没有受到外力作用时，总保持静止状态。\\n\\n惯性是物体');

  app.backend.controls.answerStream({ when: 'Anki卡片', text: card('力') + card('功') + card('能') });
  await selectPassage('乘客会向前倾', '生成题卡');
  await see('AI将按照如下内容生成题卡');
  await tapTwice(button('生成题卡'));
  await keepTwo('题卡预览', 4);
  // Searched by content, as other questions may have been sent in between. JSON puts a backslash
  // before each quote, so the text looked for gets the same.
  const passage = requests().find(({ body }) =>
    JSON.stringify(body).includes('"""\\n乘客会向前倾\\n'.replaceAll('"', '\\"')),
  );
  expect(passage).toBeDefined();

  const text = `${photoCard('光')}${photoCard('声')}${photoCard('电')}---`;
  app.backend.controls.answerStream({ when: 'image_url', text });
  await choosePhoto(() => openCardMenu('上传图片生成题卡', tapTwice), undefined, tapTwice);
  await tapTwice(button('开始扫描题目'));
  await see('分析完成');
  await tapTwice(button('生成题卡'));
  await keepTwo('OCR题卡预览', 6);

  // What was kept is on the disk.
  await reload();
  await button('惯性定律').click();
  await openCardMenu('查看全部');
  await seePage('我的题卡 (6 道题)');
  await page.getByRole('img', { name: '图片' }).first().waitFor();
  await goBack();
  await seePage('详情');
});

/**
 * In the second case 乙 loses its last 8 characters and ends inside its formula, so 甲 is the one
 * whole card.
 */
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
  await openCardMenu('自动生成');
  await button('生成题卡').click();
  if (answer.silent) {
    await seePage('题卡生成中');
    const passMinute = async () => {
      // One minute passes per attempt, until the wait has run out and the heading is gone.
      await page.clock.fastForward(60_000);
      return page.getByRole('heading', { name: '题卡生成中' }).count();
    };
    // The wait begins anew while the question is still on its way.
    await expect.poll(passMinute).toBe(0);
  } else if (cards === 0) {
    await see('无法生成题卡，请稍后再试');
  } else {
    await seePage('题卡预览');
    await see('回答不完整，已保留收到的部分');
    await see(`共 ${cards} 道题`);
    // Else the next generation would begin with the card.
    await button('删除').click();
    // The first click asks, this one confirms.
    await button('删除').click();
    await see('没有生成任何题卡');
    await goBack();
  }
  await seePage('详情');
  // The note may be in sight before a dialog over it has closed.
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
});

test('of an answer about a photo that breaks off, the whole card is kept', async () => {
  // The second card is cut just before 的答案 and has no line that closes it, so one card is left of
  // the two.
  app.backend.controls.answerStream({
    when: 'image_url',
    ...brokenOff(photoCard('光') + photoCard('声').slice(0, -4)),
  });
  await choosePhoto(() => openCardMenu('上传图片生成题卡'));
  await button('开始扫描题目').click();
  await see('回答不完整，已保留收到的部分');
  await button('生成题卡').click();
  await seePage('OCR题卡预览');
  await see('共 1 道题');
  await goBack();
  await seePage('详情');
});
