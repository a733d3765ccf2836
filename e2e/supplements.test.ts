/*
 * Adds ideas and photographed content to a single note and deletes them again, first with the
 * model's answer prepared, then with the network cut off. The tests share one phone and one note,
 * so their order matters: the second counts its cards from zero because the first has removed its
 * own.
 */
import { beforeAll, expect, test } from 'vitest';
import { tapTwice } from './application';
import {
  app,
  button,
  choosePhoto,
  goBack,
  openPhone,
  page,
  photographNote,
  reload,
  see,
  startApplication,
} from './roads';

const content = '一切物体在没有受到外力作用时，总保持静止状态。';
const organized = '【标题】惯性\n\n【原文】汽车刹车。\n\n汽车急刹车时，乘客会向前倾，因为有**惯性**。';

startApplication();
beforeAll(async () => {
  await openPhone();
  await photographNote(content, { title: '惯性定律', subject: '物理' });
});

const panel = () => page.getByRole('region', { name: '补充内容' }).last();
const cards = () => panel().getByRole('article').allTextContents();

async function openMenu(): Promise<void> {
  // The second tap must not open a second menu: the wait below fails if it finds two dialogs of
  // this name.
  await tapTwice(button('补充笔记'));
  await page.getByRole('dialog', { name: '补充笔记' }).waitFor();
}

async function addIdea(text: string): Promise<void> {
  await openMenu();
  await page.getByRole('button', { name: '添加想法' }).click();
  await page.getByPlaceholder('记录你的想法和心得...').fill(text);
  await button('添加').click();
}

async function organizePhoto(): Promise<void> {
  await openMenu();
  await choosePhoto(() => page.getByRole('button', { name: '选图片补充内容' }).click());
  await tapTwice(button('开始整理'));
}

async function deleteCard(text: string): Promise<void> {
  const card = panel().getByRole('article').filter({ hasText: text });
  await card.getByRole('button', { name: '删除' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await card.waitFor({ state: 'detached' });
}

test('what the student adds stands below the note, at once and after a reload', async () => {
  await addIdea('想到了安全带');
  await expect.poll(cards).toEqual([expect.stringContaining('想到了安全带')]);

  // Prepared before the photo is sent, and given only to requests that contain `image_url`.
  app.backend.controls.answerStream({ when: 'image_url', text: organized });
  await organizePhoto();
  await see('分析结束');
  await tapTwice(button('保存内容'));
  await see('已保存整理结果');
  // The newest card stands first. Two cards, not three, also show that tapping save twice stored
  // the result once.
  await expect.poll(cards).toEqual([expect.stringContaining('乘客会向前倾'), expect.stringContaining('安全带')]);

  await reload();
  await button('惯性定律').click();
  await expect.poll(cards).toHaveLength(2);
  await panel().getByRole('img', { name: '图片' }).waitFor();
  await panel().getByRole('button', { name: '查看详情' }).first().click();
  await page.getByRole('heading', { name: '图片内容详情' }).waitFor();
  await button('删除').click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await see('图片内容已删除');
  await deleteCard('安全带');
  await see(content);
});

test('without a network ideas work as always, and what needs the model says so', async () => {
  // Cuts off the API alone. The route stays in force until `unroute` at the end of the test.
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'));
  await addIdea('离线的想法');
  await expect.poll(cards).toHaveLength(1);
  await organizePhoto();
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  // Going back closes the message about the network and uncovers the dialog of the analysis, which
  // must report the failure too.
  await goBack();
  await page.getByRole('dialog', { name: '内容整理分析' }).getByRole('alert').waitFor();
  // Nothing was organized, so there must be nothing to save, and the idea remains the only card.
  expect(await button('保存内容').count()).toBe(0);
  await button('关闭').click();
  await expect.poll(() => cards()).toEqual([expect.stringContaining('离线的想法')]);
  await page.unroute('**/api/**');
});
