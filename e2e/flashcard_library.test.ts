/*
 * Runs a library of fourteen cards through tests of picked cards and through search, tabs and the
 * back key. Both tests start with openLibrary, which reloads first, so they see what was stored
 * rather than what was in memory. testCards leaves the result page open, and its caller checks the
 * score there.
 */
import { expect, test } from 'vitest';
import { tapTwice } from './application';
import { button, goBack, openMainPage, page, rateCard, reload, see, seePage, startWithCards } from './roads';

const count = 14;
const cards = Array.from({ length: count }, (_, index) => `#CARD-QA\n#Q: 第${index + 1}题\n#A: 答案${index + 1}`);

startWithCards(cards);

async function openLibrary(): Promise<void> {
  await reload();
  await openMainPage('题库');
  await seePage('AI题卡');
}

/** Picks the cards, and doesn't know the first of them. */
async function testCards(numbers: readonly number[]): Promise<void> {
  await tapTwice(button('选题测试'));
  for (const number of numbers) await page.getByText(`第${number}题`, { exact: true }).click();
  await seePage(`已选择 ${numbers.length} 项`);
  await tapTwice(button('开始测试'));
  for (const [index, number] of numbers.entries()) {
    await seePage(`测试中 (${index + 1}/${numbers.length})`);
    // The same words may also stand in the list they were picked from, so the last match is
    // awaited.
    await page.getByText(`第${number}题`, { exact: true }).last().waitFor();
    // One miss among twelve gives 11/12, shown as 91.7%, and one among two gives 50.0%.
    await rateCard(index + 1, numbers.length, index === 0 ? '不会' : '会了');
  }
  await seePage('测试结果');
  // Cards of several notes have no common review.
  expect(await button('安排后续复习').count()).toBe(0);
}

test('cards picked over two pages are tested one after the other, also after the application was closed', async () => {
  await openLibrary();
  await testCards([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
  await see('91.7%');
  await goBack();
  await seePage('AI题卡');
  await openLibrary();
  await testCards([1, 2]);
  await see('50.0%');
});

test('without the backend the library works as always', async () => {
  await page.route('**/api/**', (route) => route.abort());
  await openLibrary();
  await button('搜索').click();
  await page.getByRole('searchbox').fill('第13');
  // 第13 occurs in one of the titles 第1题 to 第14题, while 第1 would match six.
  await button('共 1 道题').waitFor();
  await button('退出搜索').click();
  await tapTwice(button('我拍的'));
  await see('还没有上传的图片题卡');
  await tapTwice(button('AI生成的'));
  await button(`共 ${count} 道题`).waitFor();
  // From each main page the back key leads to the notes, not out of the application.
  await goBack();
  await button('记一记').waitFor();
});
