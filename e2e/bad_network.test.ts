/*
 * Leads one phone through a whole task, from photo to edited note, while the network between it
 * and the backend changes its state. The phone is opened under the network's address, so its
 * traffic passes there, whereas the test scripts the backend directly. Answers are queued before
 * the tap that asks for them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Network } from './network';
import {
  app,
  button,
  describeNote,
  openPhone,
  page,
  photographQuestion,
  reload,
  see,
  startApplication,
  waitInVain,
} from './roads';

let network: Network;
startApplication();
beforeAll(async () => {
  network = await Network.to(app.backend.url);
  await openPhone({ address: network.address });
});
afterAll(() => network?.close());

/** Tells of every moment in which the application shows nothing at all. */
async function watchForWhitePages(): Promise<string[]> {
  // Handed out empty and filled later by the listener, so it is compared at the very end.
  const whitePages: string[] = [];
  page.on('console', (message) => {
    if (message.text().startsWith('white page')) whitePages.push(message.text());
  });
  // The script takes effect from the next load of the page, hence the reload after this call.
  await page.addInitScript(() => {
    new MutationObserver(() => {
      const root = document.getElementById('root');
      // White means neither text nor a progress bar; a page that shows it is loading does not
      // count.
      const isWhite = !root?.textContent?.trim() && !root?.querySelector('[role=progressbar]');
      if (document.readyState !== 'loading' && isWhite) console.error('white page', performance.now());
    }).observe(document, { childList: true, subtree: true });
  });
  return whitePages;
}

test('from the photo to the edited note on a network that comes and goes', async () => {
  const { controls } = app.backend;
  const whitePages = await watchForWhitePages();
  await page.clock.install();
  network.become('slow');
  await reload();
  await photographQuestion();
  await page.getByRole('textbox', { name: '提示词' }).fill('只要答案');

  network.become('absent');
  await button('开始解题').click();
  await page.getByRole('dialog', { name: '网络连接异常' }).waitFor();
  network.become('silent');
  // Two parts with a second between them leave time to cut the network off after the first.
  controls.answerStream({ when: '只要答案', text: ['先求半径', '再求面积'], chunkBytes: 150, pause: 1000 });
  await button('重试').click();
  await expect.poll(() => page.getByRole('dialog', { name: '网络连接异常' }).count()).toBe(0);
  await waitInVain('分析超时，请重试...');

  network.become('slow');
  await see('先求半径');
  network.become('absent');
  await see('回答不完整，已保留收到的部分');
  // The part received before the break must still stand beside the message.
  await see('先求半径');
  network.become('good');
  controls.answerStream({ when: '只要答案', text: '先求半径，再求面积' });
  await button('重试').click();
  await see('分析完成，可生成笔记');

  network.become('silent');
  describeNote({ title: '圆', summary: '圆的面积' });
  await button('生成笔记').click();
  await see('先求半径，再求面积');
  network.become('slow');
  await see('圆的面积');
  network.become('absent');
  await button('编辑笔记').click();
  await see('先求半径，再求面积');
  await page.getByText('先求半径，再求面积').last().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，最后检验');
  await page.getByRole('textbox', { name: '标题' }).fill('我的题目');
  await button('保存').click();
  await button('编辑笔记').waitFor();

  // The edit was saved while the network was absent; the reload shows that it was kept.
  network.become('good');
  await reload();
  await button('我的题目').click();
  await see('先求半径，再求面积，最后检验');
  await see('圆的面积');
  await page.getByRole('region', { name: '图片附件' }).last().waitFor();
  expect(whitePages).toEqual([]);
});
