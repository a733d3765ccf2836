/*
 * Checks that text a student typed and did not save is found again after a reload, the end of the
 * process, a sign-out or a change of tab, and that saved text doesn't come back as a draft. The
 * usual course is to type, wait until the draft is stored, end the application and open the same
 * field again, where 已恢复未保存的内容 can announce what was restored. Tests that don't open a phone go on
 * with the one before them, so notes and drafts left behind reach the next test.
 */
import { beforeAll, expect, test } from 'vitest';
import { tapTwice, waitUntilKept } from './application';
import {
  app,
  button,
  cardsOfAllKinds,
  describeNote,
  editor,
  endAndReopen,
  goBack,
  openCardMenu,
  openLastingPhone,
  openMainPage,
  page,
  photographNote,
  reload,
  see,
  seePage,
  startApplication,
  writeNote,
} from './roads';

startApplication();
beforeAll(() => openLastingPhone());

/**
 * Takes the last match in the document, where more than one field may bear the name. The name must
 * match whole, or 标题 would also find longer names that contain it.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true }).last();
const isRestored = () => see('已恢复未保存的内容');

test('a note that was being edited is found again as it was typed', async () => {
  await photographNote('动能定理的内容', { title: '动能定理', subject: '物理' });
  await button('编辑笔记').click();
  await page.getByText('动能定理的内容').last().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，我补的');
  await field('标题').fill('我的题目');
  await field('摘要').fill('我的摘要');
  await button('+ 添加关键词').click();
  await field('输入关键词').fill('功');
  await button('添加').click();
  await endAndReopen('"功"');

  await button('动能定理').click();
  await see('有未保存的修改');
  await tapTwice(button('继续编辑'));
  await isRestored();
  expect([await field('标题').inputValue(), await field('摘要').inputValue()]).toEqual(['我的题目', '我的摘要']);
  await button('移除功').waitFor();
  await button('保存').click();
  await see('动能定理的内容，我补的');
  await button('返回').click();
});

test('what had arrived of an answer when the process ended stands in the learning journey', async () => {
  const text = ['惯性是物体保持原来运动状态的性质。', '质量越大，'.repeat(100)];
  app.backend.controls.answerStream({ when: '什么是惯性？', text, chunkBytes: 400, pause: 600_000 });
  await button('问一问').click();
  await page.getByPlaceholder('学习的问题都可以问我喔...').fill('什么是惯性？');
  await button('发送消息').click();
  await see(/^惯性是物体/);
  await button('学习足迹').click();
  await seePage('历史消息');
  const kept = () =>
    page
      .getByRole('main')
      .last()
      .getByText(/^惯性是物体/);
  await kept().waitFor();
  // The answer is still paused here, so what the journey shows afterwards can only be the part
  // stored before the end.
  await endAndReopen();
  await button('问一问').click();
  await button('学习足迹').click();
  await kept().waitFor();
  await button('返回').click();
  await button('返回').click();
});

test('a new note and a rich text in its editor survive a reload and the end of the process', async () => {
  await button('记一记').click();
  await editor().click();
  await page.keyboard.type('牛顿第一定律');
  await reload();
  await button('记一记').click();
  await isRestored();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律');
  describeNote({ title: '惯性' });
  await button('保存').click();
  await page.getByRole('heading', { name: '惯性' }).last().waitFor();

  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await editor().click();
  await page.keyboard.press('End');
  await page.keyboard.type('，即惯性定律');
  await endAndReopen('牛顿第一定律，即惯性定律');
  await button('惯性').click();
  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await isRestored();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律，即惯性定律');
  // Gives up the draft of the editor: the text goes back to the 牛顿第一定律 that was saved with the
  // note.
  await button('放弃').click();
  await expect.poll(() => editor().textContent()).toBe('牛顿第一定律');
});

test('what is stored is no draft, even if the application ends right after "保存"', async () => {
  // The end of a draft reaches the disk a moment later than what is stored of it: here, never.
  const keepDrafts = () =>
    page.evaluate(() => {
      // count() takes the place of delete() because it too returns a request that succeeds:
      // whoever waits for it goes on, while the stored draft stays. The change lasts until the
      // page is loaded anew, so nothing may reload it before endAndReopen.
      IDBObjectStore.prototype.delete = function () {
        return this.count() as never;
      };
    });
  const openIdea = async () => {
    await button('补充笔记').click();
    await page.getByRole('button', { name: /^添加想法/ }).click();
    await field('想法').waitFor();
  };
  const openCountdown = async () => {
    await openMainPage('工具');
    await button('添加倒数日').click();
    await button('考试').click();
    await field('标题').waitFor();
  };
  await reload();
  await button('记一记').click();
  await keepDrafts();
  await editor().fill('浮力的方向');
  // Makes sure that a draft is on the disk before the note is saved. Otherwise the empty editor at
  // the end would prove nothing.
  await waitUntilKept(page, '浮力的方向');
  describeNote({ title: '浮力' });
  await button('保存').click();
  await page.getByRole('heading', { name: '浮力' }).last().waitFor();
  app.backend.controls.answerStream({ when: 'Anki卡片', text: cardsOfAllKinds.join('\n\n') });
  await openCardMenu('自动生成');
  await button('生成题卡').click();
  await waitUntilKept(page, '什么是惯性');
  await button('保存').click();
  await seePage('我的题卡 (3 道题)');
  await button('返回').click();
  await button('返回').click();
  await seePage('详情');
  await openIdea();
  await field('想法').fill('总是向上');
  await waitUntilKept(page, '总是向上');
  await button('添加').click();
  await see('总是向上');
  await button('返回').click();
  await openCountdown();
  await field('标题').fill('月考');
  await waitUntilKept(page, '月考');
  await button('创建倒数日').click();
  await see('月考 已添加到倒数日列表');
  await endAndReopen();

  // From here on the four places are opened again: new note, cards, idea and countdown. Their
  // drafts were not deleted, so they must be recognised as already stored.
  await button('记一记').click();
  await expect.poll(() => editor().textContent()).toBe('');
  await button('返回').click();
  await button('浮力').click();
  await button('Anki题卡').click();
  await button(/^自动生成/).waitFor();
  expect(await page.getByText('未保存的题卡').count()).toBe(0);
  await goBack();
  await openIdea();
  expect(await field('想法').inputValue()).toBe('');
  await goBack();
  await button('返回').click();
  await openCountdown();
  expect(await field('标题').inputValue()).toBe('');
});

test('another tab, or the icon that was just installed, takes over with what is half typed', async () => {
  const first = await app.openPhone();
  await first.getByRole('button', { name: '记一记' }).click();
  await first.locator('.ql-editor[contenteditable=true]').click();
  await first.keyboard.type('没写完的');
  const second = await first.context().newPage();
  await second.goto(app.backend.url);
  const openHere = second.getByRole('button', { name: '在这里打开' });
  // The first tab hears nothing.
  await second.evaluate(() => {
    const { postMessage } = BroadcastChannel.prototype;
    // Swallows the next message and puts the real postMessage back, so the first click on 在这里打开
    // gets no reply and asks for closing by hand, while the second click reaches the first tab.
    BroadcastChannel.prototype.postMessage = () => {
      BroadcastChannel.prototype.postMessage = postMessage;
    };
  });
  await openHere.click();
  await second.getByText('请手动关闭它').waitFor();
  // The first tab still works after the failed takeover. What is typed now has to arrive too: 没写完的
  // and 现在写完了 as one text.
  await first.keyboard.type('现在写完了');
  await openHere.click();
  await second.getByRole('button', { name: '记一记' }).click();
  await second.getByText('没写完的现在写完了').waitFor();
  await first.getByText('应用已在其他标签页中打开').waitFor();
  await second.close();
  // Once the second tab is closed, the first goes on by itself.
  await first.getByRole('button', { name: '记一记' }).waitFor();
});

test('what belongs to a note stays with it when its student signs out, a new note does not', async () => {
  await openLastingPhone({ number: '13800138002' });
  await writeNote('加速度');
  await button('加速度').click();
  await button('编辑笔记').click();
  await field('标题').fill('我的加速度');
  await button('返回').click();
  await button('记一记').click();
  await editor().fill('写给自己的');
  await button('返回').click();
  await openMainPage('我的');
  await button('退出登录').click();
  // Two drafts exist, but the warning names the new note only: the changes to 加速度 belong to a
  // stored note and stay.
  await see('会一并删除：新笔记。');
  await button('确定退出').click();
  await see('点击登录');
  await endAndReopen('我的加速度');
  await button('加速度').click();
  await button('继续编辑').click();
  await expect.poll(() => field('标题').inputValue()).toBe('我的加速度');
  await tapTwice(button('取消编辑'));
  await see('放弃所有修改');
  // Giving up the changes can be taken back: 撤销 must bring the changed title, not the stored one.
  await button('撤销').click();
  await expect.poll(() => field('标题').inputValue()).toBe('我的加速度');
  await button('返回').click();
  await button('记一记').click();
  await expect.poll(() => editor().textContent()).toBe('');
});
