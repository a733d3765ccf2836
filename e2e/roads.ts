import { fileURLToPath } from 'node:url';
import type { BrowserContextOptions, FileChooser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, vi } from 'vitest';
import type { BackendSettings } from '../server/settings';
import { Application, type PhoneOptions, tapTwice, waitUntilKept } from './application';
import { LastingPhone } from './lasting_phone';

export type PhotoFile = Parameters<FileChooser['setFiles']>[0];

const photo = fileURLToPath(new URL('../assets/public/images/userImage.png', import.meta.url));

/** The application of the test file, and what its student sees on the phone in hand. */
export let app: Application;
export let page: Page;
let lastingPhone: LastingPhone | undefined;

/** For the top of a test file. */
export function startApplication(settings?: Partial<BackendSettings>): void {
  beforeAll(async () => {
    app = await Application.start(settings);
  });
  afterAll(async () => {
    await lastingPhone?.end();
    await app?.close();
  });
  beforeEach(() => app.backend.controls.reset());
}

/** Takes a new phone in hand, signed in unless the number is null. */
export async function openPhone(options: PhoneOptions = {}): Promise<void> {
  page = await app.openPhone({ number: '13800138000', ...options });
}

/** The same with a phone on which `endAndReopen` works. */
export async function openLastingPhone({
  number = '13800138000',
  ...options
}: BrowserContextOptions & Pick<PhoneOptions, 'number'> = {}): Promise<void> {
  await lastingPhone?.end();
  lastingPhone = new LastingPhone(options);
  page = await lastingPhone.open('about:blank');
  await app.begin(page, { number });
}

/** The phone ends the application without a warning, as soon as the unsaved words lie on its disk. */
export async function endAndReopen(unsavedWords?: string): Promise<void> {
  if (unsavedWords) await waitUntilKept(page, unsavedWords);
  await lastingPhone!.kill();
  page = await lastingPhone!.open(app.backend.url);
}

// A page that is still moving out lies below the one that took its place.
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
export const editor = () => page.locator('.ql-editor[contenteditable=true]').last();
export const see = (text: string | RegExp) => page.getByText(text).last().waitFor();
export const seePage = (title: string | RegExp) =>
  page.getByRole('heading', { level: 1, name: title, exact: true }).last().waitFor();

const tapOnce = (target: Locator): Promise<void> => target.click();
export const goBack = () => page.evaluate(() => history.back());

/** The browser drops a reload, often without a word, while a step back in its history is still under way. */
export const reload = () => vi.waitFor(() => page.reload({ timeout: 5000 }), { timeout: 30_000 });

/** Passes time on an installed clock until the text is there: every sign of life lets the application wait on. */
export async function waitInVain(text: string): Promise<void> {
  const passTime = async () => {
    await page.clock.runFor(20_000);
    return page.getByText(text).count();
  };
  await expect.poll(passTime).toBeGreaterThan(0);
}

/** What a student does with the backend on another phone. Gives the answer's data. */
export async function send(number: string, method: string, path: string, body?: object) {
  const { accessToken } = app.backend.signIn(number).tokens;
  const headers = { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' };
  const answer = await fetch(app.backend.url + path, { method, headers, body: body && JSON.stringify(body) });
  return (await answer.json()).data;
}

/** Opens a main page by its name in the drawer. */
export async function openMainPage(name: string): Promise<void> {
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name }).click();
  // Only a shut drawer has this name. A click before would scroll its page into view and so stop it half way.
  await button('打开菜单').waitFor();
}

interface Description {
  title: string;
  subject?: string;
  keywords?: string[];
  summary?: string;
}

/** What the model will say about the next new note. */
export function describeNote(description: Description): void {
  app.backend.controls.answerStream({ when: '元数据', text: JSON.stringify(description) });
}

/** From the library to the page of the new note. */
export async function typeNote(text: string): Promise<void> {
  await button('记一记').click();
  await editor().fill(text);
  await button('保存').click();
}

/** The content is the title with "的内容". Ends in the library. */
export async function writeNote(title: string, subject = '物理', keywords: string[] = []): Promise<void> {
  describeNote({ title, subject, keywords });
  await typeNote(`${title}的内容`);
  await page.getByRole('heading', { name: title }).last().waitFor();
  await button('返回').click();
  await page.getByRole('button', { name: title, exact: true }).waitFor();
}

/** `open` taps the button that lets the student choose. */
export async function choosePhoto(open: () => Promise<void>, file: PhotoFile = photo, tap = tapOnce): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()]);
  await chooser.setFiles(file);
  await tap(button('完成'));
}

/** From the library to the page where the question about the photo is asked. */
export async function photographQuestion(file?: PhotoFile): Promise<void> {
  await button('拍一拍').click();
  await choosePhoto(() => page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click(), file);
}

/** From the library to the page of the new note. */
export async function photographNote(text: string, description?: Description): Promise<void> {
  app.backend.controls.answerStream({ when: 'image_url', text });
  if (description) describeNote(description);
  await photographQuestion();
  await button('开始解题').click();
  await button('生成笔记').click();
  if (description) await page.getByRole('heading', { name: description.title }).last().waitFor();
}

export const cardsOfAllKinds = [
  '#CARD-CLOZE 物体的初速度为$v={{c1::v_0}}$，这是{{c2::匀速}}运动。',
  '#CARD-CHOICE 下列哪个是力的单位？\nA. 米\nB. 牛顿\n#ANSWER: b',
  '#CARD-QA\n#Q: 什么是惯性？\n#A: 物体保持原来运动状态的性质。',
];

/** For the top of a test file. Each test begins with the cards of the new note "牛顿定律" on the screen of a new phone. */
export function startWithCards(cards: string[]): void {
  startApplication();
  beforeEach(async () => {
    await openPhone();
    describeNote({ title: '牛顿定律', subject: '物理' });
    await typeNote('力是改变物体运动状态的原因');
    await seePage('详情');
    app.backend.controls.answerStream({ when: 'Anki卡片', text: cards.join('\n\n') });
    await openCardMenu('自动生成');
    await button('生成题卡').click();
    await button('保存').click();
    await seePage(`我的题卡 (${cards.length} 道题)`);
  });
}

/** Chooses what the page of a note offers to do with cards. */
export async function openCardMenu(item: string, tap = tapOnce): Promise<void> {
  await tap(button('Anki题卡'));
  await tap(page.getByRole('dialog', { name: 'Anki题卡' }).getByRole('button', { name: item }));
}

/** In a running test of cards. The second tap meets the next card. */
export async function rateCard(number: number, count: number, rating: '会了' | '不会'): Promise<void> {
  await seePage(`测试中 (${number}/${count})`);
  await tapTwice(button(rating));
}

/** On the page of a note. */
export async function selectPassage(text: string, action: string): Promise<void> {
  await page.locator('[data-md-id]', { hasText: text }).first().waitFor();
  await page.evaluate((text) => {
    const passages = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT, (node) =>
      node.parentElement!.closest('[data-md-id]') && node.textContent!.includes(text)
        ? NodeFilter.FILTER_ACCEPT
        : NodeFilter.FILTER_SKIP,
    );
    const passage = passages.nextNode()!;
    const start = passage.textContent!.indexOf(text);
    document.getSelection()!.setBaseAndExtent(passage, start, passage, start + text.length);
  }, text);
  await tapTwice(page.getByRole('toolbar').getByRole('button', { name: action }));
}

/** In the library. */
export async function planReviews(title: string): Promise<void> {
  const card = page.getByRole('article').filter({ has: page.getByRole('heading', { name: title }) });
  await card.getByRole('button', { name: '更多操作' }).click();
  await page.getByRole('menuitem', { name: '开启复习' }).click();
  await page.getByRole('menuitem', { name: '关闭复习' }).waitFor();
  await page.goBack();
}

/** The note under review; the cards of the library don't tell the mastery. */
export const reviewedNote = () => page.locator('section:not([inert]) > article', { hasText: '掌握程度' });

export async function openReviewMenu(): Promise<void> {
  await reviewedNote().waitFor();
  // On the first visits it shows itself for a moment.
  await expect.poll(() => button('列表').isVisible()).toBe(false);
  await reviewedNote().click({ position: { x: 200, y: 300 } });
}

/** With the menu open. Tells which note it was. */
export async function rateNote(mastery: RegExp): Promise<string> {
  const title = await reviewedNote().getByRole('heading').first().innerText();
  await button(/^(完成|重新评价)$/).click();
  await page.getByRole('dialog').getByText(title, { exact: true }).waitFor();
  await button(mastery).click();
  return title;
}
