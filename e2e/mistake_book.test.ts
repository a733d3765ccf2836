/*
 * Fills the book of mistakes by failing a test of three cards, one of each kind, before each test,
 * then looks at the book, its filters, the model's analysis and its search. `rateAll` walks
 * through such a test with one rating for all cards, and `openMistakeBook` reloads first, so that
 * the book is read from what was stored.
 */
import { beforeEach, expect, test } from 'vitest';
import { tapTwice } from './application';
import {
  app,
  button,
  cardsOfAllKinds,
  goBack,
  openMainPage,
  page,
  rateCard,
  reload,
  seePage,
  startWithCards,
} from './roads';

startWithCards(cardsOfAllKinds);
beforeEach(async () => {
  await tapTwice(button('开始测试'));
  await rateAll(3, '不会');
});

const shown = (text: string) => page.getByText(text, { exact: true }).last().waitFor();

async function openMistakeBook(): Promise<void> {
  await reload();
  await openMainPage('题库');
  await tapTwice(button('错题本'));
  await seePage('错题本');
}

/** Further down the list still moves right after it was scrolled. */
const explainFirstMistake = () => tapTwice(page.getByRole('button', { name: '错因分析', exact: true }).first());

async function rateAll(count: number, rating: '会了' | '不会'): Promise<void> {
  for (let card = 1; card <= count; card++) {
    await seePage(`测试中 (${card}/${count})`);
    const isChoice = (await button(/牛顿/).count()) > 0;
    // A choice needs an option picked before it can be rated. The pick agrees with the rating: 牛顿
    // for 会了, 米 for 不会.
    if (isChoice) await button(rating === '会了' ? /牛顿/ : /米/).click();
    await rateCard(card, count, rating);
  }
  await seePage('测试结果');
}

test('wrong answers stand in the book with their causes, also after the application was closed', async () => {
  await tapTwice(button('查看错题集'));
  await seePage('错题集');
  await tapTwice(button('修改'));
  await button('粗心').click();
  await tapTwice(button('确认'));
  await shown('已将错误原因标记为"粗心"');

  await openMistakeBook();
  for (const section of ['填空题 (1)', '选择题 (1)', '问答题 (1)']) await shown(section);
  await tapTwice(button('粗心'));
  // Just one of the three mistakes was given this cause, so the filter leaves one card.
  await expect.poll(() => page.getByRole('article').count()).toBe(1);
  await page.getByRole('article').getByText('粗心', { exact: true }).waitFor();
  await tapTwice(button('全部错误类型'));
  await shown('问答题 (1)');
});

test('the model explains a mistake, and the mistakes are tested again', async () => {
  await openMistakeBook();
  // Set before the tap, because the request for the analysis goes out with it.
  app.backend.controls.answerStream({ when: '常见错因', text: '你把**单位**和物理量弄混了。' });
  await explainFirstMistake();
  await page.getByRole('dialog', { name: '错题分析' }).getByText('单位').waitFor();
  await button('了解了').click();

  await tapTwice(button('选题测试'));
  await tapTwice(button('全选'));
  await seePage('已选择 3 项');
  await tapTwice(button('开始测试'));
  await rateAll(3, '会了');
  await shown('100.0%');
  await goBack();
  await seePage('错题本');
  // Passing the repeated test with 100.0% does not take a mistake out of the book.
  await shown('填空题 (1)');
});

test('without the backend only the analysis says what is wrong', async () => {
  // The book and its search still work with each call to the backend broken off; only the analysis
  // needs it.
  await page.route('**/api/**', (route) => route.abort());
  await openMistakeBook();
  await button('搜索').click();
  await page.getByRole('searchbox').fill('惯性');
  await shown('找到 1 个与"惯性"相关的错题');
  await explainFirstMistake();
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  // Closes the message about the network, and the analysis beneath it still shows its own alert.
  await goBack();
  await page.getByRole('dialog', { name: '错题分析' }).getByRole('alert').waitFor();
  await button('关闭').click();
  await button('退出搜索').click();
  await shown('填空题 (1)');
});
