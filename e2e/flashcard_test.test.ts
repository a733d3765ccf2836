/*
 * Plays tests of the four cards of one note and follows the results into the mistakes, the score
 * and the next review. The order of the cards isn't relied on: play looks at the card shown to
 * tell whether it is the choice card, which has an answer with 牛顿. The reloads in the first two
 * tests check that results were stored.
 */
import { test } from 'vitest';
import { tapTwice } from './application';
import {
  button,
  cardsOfAllKinds,
  goBack,
  openCardMenu,
  page,
  rateCard,
  reload,
  see,
  seePage,
  startWithCards,
} from './roads';

startWithCards([...cardsOfAllKinds, '#CARD-QA\n#Q: $F=ma$中的$a$是什么？\n#A: 加速度']);

/** The choice card is answered rightly, the three others are not known. */
async function play(cards: number): Promise<void> {
  await tapTwice(button('开始测试'));
  for (let card = 1; card <= cards; card++) {
    await seePage(`测试中 (${card}/4)`);
    // count doesn't wait, so the heading with this card's number has to be seen first.
    const isChoice = (await button(/牛顿/).count()) > 0;
    await tapTwice(isChoice ? button(/牛顿/) : button('查看答案'));
    await button('返回题目').waitFor();
    if (isChoice) await see('回答正确');
    await rateCard(card, 4, isChoice ? '会了' : '不会');
  }
}

test('a test left half way has its mistakes in the book, also after the application was closed', async () => {
  await play(2);
  await seePage('测试中 (3/4)');
  await button('返回').click();
  await see('请先完成当前题目的评价');
  await goBack();
  await seePage('我的题卡 (4 道题)');
  await reload();
  await button('牛顿定律').click();
  await openCardMenu('查看错题');
  // Two cards were rated: both are mistakes, or one if the choice card was among them.
  await seePage(/我的错题 \([12] 道题\)/);
  await goBack();
  await seePage('详情');
});

test('every card gets one result, and the test reviews its note', async () => {
  await play(4);
  await seePage('测试结果');
  // One right answer out of four; the other three are the mistakes counted after the reload.
  await see('25.0%');
  await tapTwice(button('查看错题集'));
  await seePage('错题集');
  await goBack();
  await seePage('测试结果');
  await tapTwice(button('安排后续复习'));
  await see('系统已根据你的表现安排了下次复习时间');
  await seePage('我的题卡 (4 道题)');

  await reload();
  await page.getByText(/更新于.*复习/).waitFor();
  await button('牛顿定律').click();
  await openCardMenu('查看错题');
  await seePage('我的错题 (3 道题)');
  await goBack();
  await seePage('详情');
});

test('without the backend only the analysis says what is wrong', async () => {
  // The test is opened while the backend can still be reached; from the next line on, requests to
  // it are aborted.
  await button('开始测试').click();
  await page.route('**/api/**', (route) => route.abort());
  await tapTwice(button('试题分析'));
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  await goBack();
  await page.getByRole('alert').last().waitFor();
  await page.getByRole('dialog', { name: '解题思路分析' }).getByRole('button', { name: '关闭' }).click();
  for (let card = 1; card <= 4; card++) {
    await seePage(`测试中 (${card}/4)`);
    if ((await button(/牛顿/).count()) > 0) await button(/牛顿/).click();
    await rateCard(card, 4, '会了');
  }
  await seePage('测试结果');
});
