/*
 * Fills one phone with notes, cards, reviews, countdowns, scores and a chat, then runs axe-core on
 * the pages in light and dark. The steps of the preparation build on each other: reviews need
 * planned notes, and the mistake book needs failed cards. For every place expectNoFaults loads
 * axe-core into the page and runs inspect there, which restyles elements for the check and puts
 * them back. What the test opens later relies on names and texts written in the preparation.
 */
import axe from 'axe-core';
import { beforeAll, expect, test } from 'vitest';
import { openRoute } from './application';
import {
  app,
  button,
  cardsOfAllKinds,
  openCardMenu,
  openPhone,
  page,
  photographNote,
  planReviews,
  rateCard,
  see,
  seePage,
  startApplication,
  writeNote,
} from './roads';

const subjects = ['语文', '数学', '英语', '物理', '化学', '生物'];

startApplication();
// The phone holds some of everything, on a screen so high that no bar covers a text.
beforeAll(async () => {
  await openPhone({ time: '2027-03-01T20:00+08:00', viewport: { width: 390, height: 2000 } });
  for (const subject of subjects) await writeNote(`${subject}笔记`, subject, ['重点', subject]);
  for (const subject of subjects) await planReviews(`${subject}笔记`);
  await makeMistakes();
  await rateNotes();
  await addCountdowns();
  await addScores();
  await focusForAMoment();
  await askTutor();
});

/** From the library to the new cards of a note. */
async function previewCards(): Promise<void> {
  await button('生物笔记').click();
  // The answer has to be ready before 生成题卡 is tapped, since that tap asks the model.
  app.backend.controls.answerStream({ when: 'Anki卡片', text: cardsOfAllKinds.join('\n\n') });
  await openCardMenu('自动生成');
  await button('生成题卡').click();
  await seePage('题卡预览');
}

async function makeMistakes(): Promise<void> {
  await previewCards();
  await button('保存').click();
  await button('开始测试').click();
  for (const card of [1, 2, 3]) {
    await seePage(`测试中 (${card}/3)`);
    // Only the choice card shows 牛顿 on a button. Its answer is B, so 米 is the wrong option. The
    // check makes the loop independent of the order in which the cards come.
    if ((await button(/牛顿/).count()) > 0) await button(/米/).click();
    await rateCard(card, 3, '不会');
  }
  await seePage('测试结果');
}

/** All are due, and some stay so. */
async function rateNotes(): Promise<void> {
  await page.clock.fastForward(24 * 60 * 60_000);
  await openPage('/review', '生物笔记');
  // Pairs the first four subjects with one level each, from 语文 with 不会 to 物理 with 精通. 化学 and 生物
  // stay unrated, and the test later looks for 生物笔记 on this very page.
  for (const [index, level] of ['不会', '模糊', '熟悉', '精通'].entries()) {
    const note = page.getByRole('article').filter({ hasText: `${subjects[index]}笔记` });
    await note.getByRole('button', { name: level }).click();
  }
}

async function addCountdowns(): Promise<void> {
  await openPage('/tools', '即将到来');
  // 活动 is left out here; the test adds it itself to have the message on the screen.
  for (const type of ['考试', '生日', '旅行', '截止日', '纪念日', '节日']) await addCountdown(type);
}

async function addCountdown(type: string): Promise<void> {
  await button('添加倒数日').click();
  await button(type).click();
  if (type === '节日') await button(/劳动节/).click();
  await page.getByRole('textbox', { name: '标题' }).fill(`我的${type}`);
  await button('创建倒数日').click();
  await see(`我的${type} 已添加到倒数日列表`);
}

async function addScores(): Promise<void> {
  await button('记成绩').click();
  // Both scores belong to 语文, whose 成绩趋势分析 the test opens later.
  for (const digit of ['8', '9']) {
    await button('添加成绩').click();
    await button(/语文$/).click();
    await button(digit).click();
    await button('完成').click();
  }
}

async function focusForAMoment(): Promise<void> {
  await openPage('/notes', '生物笔记');
  await button('免打扰').click();
  await button('知道了，不再展示').click();
  await button('免打扰').dblclick();
  await page.clock.fastForward(10 * 60_000);
  await button('专注计时').click();
  await button('结束').click();
}

async function askTutor(): Promise<void> {
  await openPage('/chat', '您可以尝试这些问题');
  app.backend.controls.answerStream({ when: '什么是惯性？', text: '物体保持原来运动状态的**性质**。' });
  await page.getByPlaceholder('学习的问题都可以问我喔...').fill('什么是惯性？');
  await button('发送消息').click();
  // The button 停止 goes when the answer is complete. Leaving earlier could cut off the text that
  // the test looks for in the chat.
  await button('停止').waitFor({ state: 'detached' });
}

async function openPage(route: string, text: string): Promise<void> {
  await openRoute(page, route);
  await see(text);
}

/** Runs in the page. Changes for the moment what axe-core would pass over. */
async function inspect() {
  // Undone from last to first, because an element can be restyled twice. An empty absolute layer
  // with a gradient first shrinks and then gets a plain background; the style saved first, the
  // original one, must be the last to return.
  const restored: (() => void)[] = [];
  const restyle = (element: HTMLElement, styles: Partial<CSSStyleDeclaration>) => {
    const { cssText } = element.style;
    Object.assign(element.style, styles);
    restored.push(() => {
      element.style.cssText = cssText;
    });
  };
  for (const element of document.querySelectorAll<HTMLElement>('#root *')) {
    // The values are read before any restyling of this element. A tall layer that takes no taps
    // gets "contents": its own box goes while its children stay visible. On this screen of 2000
    // pixels, tall means more than 1000.
    const { position, pointerEvents, backgroundImage, backgroundSize } = getComputedStyle(element);
    // Above the texts lie the layers of messages and floating controls, and buttons as large as a card.
    if (pointerEvents === 'none' && element.offsetHeight > innerHeight / 2) restyle(element, { display: 'contents' });
    else if (position === 'absolute' && !element.hasChildNodes()) restyle(element, { width: '1px', height: '1px' });
    // Takes the first colour function inside a gradient: "linear-gradient(rgb(1, 2, 3), rgb(4, 5,
    // 6))" gives "rgb(1, 2, 3)". Without a gradient nothing matches and firstColor is undefined.
    const [firstColor] = backgroundImage.match(/(?<=gradient\(.*)\w+\([^()]+\)/) ?? [];
    // axe-core can't work out the contrast on a gradient, so a plain colour takes its place.
    // Gradients with a size of their own are left as they are.
    if (firstColor && backgroundSize === 'auto') restyle(element, { background: firstColor });
  }
  // Turns placeholders into real values of the same colour, with the opacity folded in, so that
  // they are judged as text. The list is fixed when it is queried, so a field that no longer
  // matches after its change doesn't disturb the loop.
  for (const field of document.querySelectorAll<HTMLInputElement>(':placeholder-shown')) {
    const { color, opacity } = getComputedStyle(field, '::placeholder');
    restyle(field, { color: `rgb(from ${color} r g b / ${opacity})` });
    field.value = field.placeholder;
    // An empty value is the right one to restore, as a placeholder shows only in an empty field.
    restored.push(() => {
      field.value = '';
    });
  }
  // A text that is still fading in would be judged in a passing colour. Endless animations are
  // left running, because finish() throws on them.
  for (const animation of document.getAnimations()) {
    if (animation.effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY) animation.finish();
  }

  const { violations, passes, incomplete } = await (window as unknown as { axe: typeof axe }).axe.run({
    rules: {
      // A name says what a sign or a running clock means: "平方" for "x²".
      'label-content-name-mismatch': { enabled: false },
      // Chromium gives the focus to what scrolls by itself.
      'scrollable-region-focusable': { enabled: false },
    },
  });
  // The same page is inspected again in the other scheme and then used further, so nothing may
  // stay changed.
  for (const restore of restored.reverse()) restore();
  const countTexts = (results: typeof passes) => results.find(({ id }) => id === 'color-contrast')?.nodes.length ?? 0;
  return {
    faults: violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`)),
    judgedTexts: countTexts(passes),
    otherTexts: countTexts(incomplete),
  };
}

async function expectNoFaults(place: string): Promise<void> {
  // Needed at every place, since loading a new document drops the global axe that inspect reads.
  await page.evaluate(axe.source);
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme });
    const shownScheme = () => page.evaluate(() => getComputedStyle(document.documentElement).colorScheme);
    // Waits until the document itself has taken the scheme; before that the old colours would be
    // judged.
    await expect.poll(shownScheme).toBe(colorScheme);
    const { faults, judgedTexts, otherTexts } = await page.evaluate(inspect);
    // Soft, so that one run reports the faults of all places and not just the first.
    expect.soft(faults, `${place}, ${colorScheme}`).toEqual([]);
    // An empty list of faults proves little if axe-core could not decide. With 30 texts passed and
    // 30 undecided this fails, and so it does with none at all.
    expect.soft(judgedTexts, `${place}: texts that axe-core can compare with their ground`).toBeGreaterThan(otherTexts);
  }
}

test('all main pages can be read in light and dark, and have names for those who hear them', async () => {
  const pages = {
    '/note/search': '热门关键词',
    '/keyword_explorer': '关键词云',
    '/flashcard_summary/mistake_book': '什么是惯性？',
    '/my_uploads': '还没有上传的图片题卡',
    '/review': '生物笔记',
    '/review_immersive': '上次: ',
    '/review_summary': '掌握程度分布',
    '/statistics': '关键数据',
    '/time-wall': '时光墙还没有任何倒数日',
    '/settings': '学科管理',
    '/subject-tag-management': '默认学科',
    '/user/profile': '个人资料',
    '/chat': '物体保持原来运动状态的',
    '/history/search': '匹配的消息条数',
    '/study-room': '加入自习室',
    '/study-room/create': '创建房间',
    '/grade-input': '选择学科',
  };
  for (const [route, text] of Object.entries(pages)) {
    await openPage(route, text);
    await expectNoFaults(route);
  }

  await openPage('/tools', '记成绩');
  await button('计算器').click();
  await seePage('计算器');
  await expectNoFaults('计算器');
  await button('倒数日').click();
  await addCountdown('活动');
  await expectNoFaults('倒数日, with a message in amber');
  await button('记成绩').click();
  await seePage('记成绩');
  await expectNoFaults('记成绩');
  await button(/^语文/).click();
  await see('成绩趋势分析');
  await expectNoFaults('成绩趋势分析');

  await openPage('/flashcard_summary', '什么是惯性？');
  await button(/^生物/).click();
  await expectNoFaults('题库');

  await openPage('/statistics', '关键数据');
  await button('按月').click();
  await button('选择月份').click();
  await expectNoFaults('选择月份');

  await openPage('/notes', '生物笔记');
  await photographNote('**惯性**见[课本](https://example.com)', { title: '惯性' });
  await expectNoFaults('详情');

  await openPage('/notes', '生物笔记');
  await expectNoFaults('笔记');
  await button('更多操作').click();
  await expectNoFaults('更多操作');
  // Shuts the menu, as previewCards starts from the library.
  await page.goBack();
  await previewCards();
  await expectNoFaults('题卡预览');
}, 120_000);
