/*
 * Drives the editor page in a real browser, with the model, the permission check and the saving
 * replaced by mocks. `open` brings up an editor and waits for its focus, the tests type and tap as
 * a student would, and `stored` reads the document back by way of the save button. Every editor
 * here uses the draft `new_note`, so what one leaves unsaved is found by the next within a test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, cdp, userEvent } from 'vitest/browser';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { navigator } from '@/core/navigator';
import type { RichTextOperation } from '@/models/rich_text';
import { testScreen } from '@/testing/test_screen';
import { openRichTextEditor } from './open_rich_text_editor';
// Loaded before the tests begin, so that none of them waits for it.
import './quill_note_editor_page';

/**
 * True lets the editor close after saving. Tests that need it to stay override the answer for a
 * single call.
 */
const save = vi.fn(async (_text: string, _document: RichTextOperation[]) => true);
const ask = vi.fn<(prompt: string) => AsyncGenerator<string>>();
const checkPermission = vi.fn(async () => true);

beforeEach(async () => {
  // One test has the saving fail with this message, and the editor logs the failure.
  const world = await testScreen({ expectedErrors: /无法写入/ });
  world.put(QwenProvider, { generateStream: ask });
  world.put(StudentLogin, { checkPermission });
  world.show(<p>home</p>);
});

const button = (name: string) => browser.getByRole('button', { name, exact: true });
/**
 * Looks the element up afresh on each call, since a covered or closed editor leaves the DOM. It is
 * null then, despite the `!`.
 */
const text = () => document.querySelector('.ql-editor')!;

/**
 * Without operations the page gets no initial document. The cursor starts at 0, so what a test
 * types stands before the given text: "牛" typed into "惯性" gives "牛惯性".
 */
async function open(...initialDelta: RichTextOperation[]) {
  const page = openRichTextEditor({
    draft: 'new_note',
    initialDelta: initialDelta.length > 0 ? initialDelta : undefined,
    cursor: 0,
    onSave: save,
  });
  // Keys go to whatever has the focus, so typing any earlier would miss the editor.
  await vi.waitFor(() => expect(document.activeElement).toBe(text()));
  return page;
}

/** Opens another page above the editor, writes there and comes back. */
async function cover() {
  // Held before leaving, because `text()` can't find the editor once it is covered.
  const covered = text();
  const above = navigator.to({ view: () => <textarea aria-label="手机号" /> });
  await browser.getByLabelText('手机号').fill('138');
  // Coming back has to put the editor into the DOM again, which is what the callers test. Closing
  // before it was taken out would prove nothing.
  await expect.poll(() => covered.isConnected).toBe(false);
  above.close();
  await above.result;
}

/** What would be stored now. */
async function stored(): Promise<RichTextOperation[]> {
  // An answer of false keeps the page open and its draft alive, so a test can look at the document
  // several times.
  save.mockResolvedValueOnce(false);
  const { length } = save.mock.calls;
  await button('保存').click();
  await vi.waitFor(() => expect(save.mock.calls).toHaveLength(length + 1));
  // The editor takes no input while it saves. Keys sent before the button is enabled again would
  // be lost.
  await expect.element(button('保存')).toBeEnabled();
  return save.mock.lastCall![1];
}

test('the editor stays open with the text until it is stored, and leaves from beneath the new page', async () => {
  const page = await open();
  await button('保存').click();
  await expect.element(browser.getByText('笔记内容不能为空')).toBeVisible();
  await userEvent.keyboard('牛顿');
  // A word of which the student has not picked the characters yet.
  await cdp().send('Input.imeSetComposition', { text: 'dinglü', selectionStart: 6, selectionEnd: 6 });
  // Saving ends the composition first, so the unfinished word is part of what is stored.
  expect(await stored()).toEqual([{ insert: '牛顿dinglü\n' }]);
  save.mockRejectedValueOnce(new Error('无法写入'));
  await button('保存').click();
  await expect.element(browser.getByText('保存笔记失败: 无法写入')).toBeVisible();
  expect([page.isOpen, text().textContent]).toEqual([true, '牛顿dinglü']);

  // The new page opens before the saving is reported as done. The editor then has to close from
  // beneath it and leave the new page standing.
  save.mockImplementationOnce(async () => {
    navigator.to({ view: () => <p>新笔记</p> });
    return true;
  });
  await button('保存').click();
  expect(await page.result).toBe(true);
  await expect.element(browser.getByText('新笔记')).toBeVisible();
});

test('a word that was begun while the text was being stored belongs to it, also when its keyboard never ends it', async () => {
  const page = await open();
  await userEvent.keyboard('牛顿');
  // Replaced as soon as the promise below is created, since its executor runs at once. Calling it
  // later lets the first saving finish.
  let goOn = (_isStored: boolean) => {};
  save.mockReturnValueOnce(
    new Promise((resolve) => {
      goOn = resolve;
    }),
  );
  // Answers the second call: the word was begun after the first had taken its document, so the
  // text is stored once more.
  save.mockResolvedValueOnce(true);
  await button('保存').click();
  await cdp().send('Input.imeSetComposition', { text: 'law', selectionStart: 3, selectionEnd: 3 });
  // Just `setTimeout` is faked, which lets the test pass the waiting time without sitting through
  // it.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  goOn(true);
  // The composition is never ended here. The page is still open after 4.9 seconds and has to
  // finish by 5.2.
  await vi.advanceTimersByTimeAsync(4900);
  expect(page.isOpen).toBe(true);
  await vi.advanceTimersByTimeAsync(300);
  // The checks that follow need real time again.
  vi.useRealTimers();
  expect(await page.result).toBe(true);
  expect(save.mock.lastCall![1]).toEqual([{ insert: '牛顿law\n' }]);
});

test('what was left unsaved is there again, and what is thrown away can be undone', async () => {
  // No editor in the DOM means that the page has closed.
  const left = () => vi.waitFor(() => expect(text()).toBeNull());
  const page = await open({ insert: '惯性\n' });
  expect(browser.getByText('已恢复未保存的内容').elements()).toEqual([]);
  await userEvent.keyboard('牛');
  // Left in composition on purpose: the page closes before the character is confirmed, and it
  // still has to be in the draft.
  await cdp().send('Input.imeSetComposition', { text: '顿', selectionStart: 1, selectionEnd: 1 });
  page.close();
  await left();

  // The same initial text is passed again, but the draft takes precedence over it.
  await open({ insert: '惯性\n' });
  await expect.element(browser.getByText('已恢复未保存的内容')).toBeVisible();
  expect(text().textContent).toBe('牛顿惯性');
  await button('放弃').click();
  expect(text().textContent).toBe('惯性');
  // Throwing away the draft is a single step in the history, so one undo brings back the whole
  // text.
  await button('撤销').click();
  expect(text().textContent).toBe('牛顿惯性');
  save.mockResolvedValueOnce(true);
  await button('保存').click();
  await left();
  // Storing has ended the draft, so this opening shows no notice of restored text.
  await open({ insert: '惯性\n' });
  expect(browser.getByText('已恢复未保存的内容').elements()).toEqual([]);
});

test('a formula alone can be stored, and counts as one character', async () => {
  await open({ insert: { latex: 'x^2' } }, { insert: '\n' });
  // The document's length is 2, the formula and the closing line break, and the break isn't
  // counted.
  await expect.element(browser.getByText('编辑 (1字)')).toBeVisible();
  await stored();
  // In plain text the formula becomes the object replacement character. Without it the text would
  // be empty and the saving refused.
  expect(save).toHaveBeenCalledWith('\uFFFC', [{ insert: { latex: 'x^2' } }, { insert: '\n' }]);
});

test('the tools format where the cursor is, and show what is there', async () => {
  await open({ insert: '惯性' }, { insert: '\n', attributes: { list: 'bullet' } });
  await expect.element(button('无序列表')).toHaveAttribute('aria-pressed', 'true');
  // The line is in a bullet list, and the button for numbered lists takes it out instead of
  // changing its kind.
  await button('有序列表').click();
  await button('段落格式: 正文').click();
  await browser.getByRole('menuitem', { name: '标题2' }).click();
  await expect.element(button('段落格式: 标题2')).toBeVisible();
  // The first step would lead to -1 and is passed over. Three steps then lead to 3, the deepest
  // level, and the last one changes nothing.
  for (const entry of ['减少缩进', '增加缩进', '增加缩进', '增加缩进', '增加缩进']) {
    await button('更多工具').click();
    await browser.getByRole('menuitem', { name: entry }).click();
  }
  expect(await stored()).toEqual([{ insert: '惯性' }, { insert: '\n', attributes: { header: 2, indent: 3 } }]);

  await userEvent.keyboard('{Control>}a{/Control}');
  await button('粗体').click();
  await button('链接').click();
  // The blanks around the address have to be gone from the stored link.
  await browser.getByLabelText('链接地址').fill(' a.cn ');
  await button('确定').click();
  await button('高亮').click();
  const attributes = { bold: true, background: '#fffde7', link: 'a.cn' };
  expect((await stored())[0]).toEqual({ insert: '惯性', attributes });
  await button('清除格式').click();
  // The indent survives, since clearing covers the heading and the character formats but not the
  // place of a line.
  const plain = [{ insert: '惯性' }, { insert: '\n', attributes: { indent: 3 } }];
  expect(await stored()).toEqual(plain);

  // Makes one of the two characters bold. The formats of the whole selection then don't mention
  // bold, and clearing must not rely on them.
  await userEvent.keyboard('{Home}{Shift>}{ArrowRight}{/Shift}');
  await button('粗体').click();
  await userEvent.keyboard('{Control>}a{/Control}');
  await button('清除格式').click();
  expect(await stored(), 'only a part of the selection was bold').toEqual(plain);
});

test('after a tool was tapped within a word, the student writes on behind it', async () => {
  await open({ insert: '惯性\n' });
  // The tool is tapped while the word is still being composed. The exclamation mark shows that the
  // cursor is behind the word afterwards and not back at 0.
  await cdp().send('Input.imeSetComposition', { text: 'dinglü', selectionStart: 6, selectionEnd: 6 });
  await button('粗体').click();
  await userEvent.keyboard('！');
  expect(text().textContent).toBe('dinglü！惯性');
});

test('a pasted line that lies deeper than the tools go comes back step by step', async () => {
  await open({ insert: '惯性' }, { insert: '\n', attributes: { list: 'bullet', indent: 5 } });
  for (const entry of ['增加缩进', '减少缩进', '减少缩进']) {
    await button('更多工具').click();
    await browser.getByRole('menuitem', { name: entry }).click();
  }
  expect((await stored())[1]!.attributes).toEqual({ list: 'bullet', indent: 3 });
});

test('the answer of the model takes the place of the selection, in one step', async () => {
  ask.mockImplementationOnce(async function* () {
    yield '动能是 $\\frac{1}{2}mv^2$';
  });
  await open({ insert: '动能 ' }, { insert: { 'latex-inline': 'E_k' } }, { insert: '\n第二行\n' });
  // Selects the first line without its break, including the formula.
  await userEvent.keyboard('{Shift>}{End}{/Shift}');
  // A refused permission opens nothing, so the same button is tapped a second time below.
  checkPermission.mockResolvedValueOnce(false);
  await button('AI助手').click();
  expect(checkPermission).toHaveBeenCalledWith(true);
  await button('AI助手').click();
  await browser.getByText('改进表达').click();
  await button('替换选中内容').click();
  await expect.element(browser.getByText('选择插入位置')).toBeVisible();
  // Backs out of the choice of a position. The answer must still be there with its button, ready
  // for another try.
  await navigator.back();
  await expect.element(browser.getByText('选择插入位置')).not.toBeInTheDocument();
  await button('替换选中内容').click();
  await browser.getByText('将选中的文本替换为AI生成的内容').click();
  await expect.element(browser.getByText('插入成功')).toBeVisible();
  // The formula reaches the model as `$E_k$`, and the second line, which isn't selected, isn't
  // sent.
  expect(ask).toHaveBeenCalledWith(expect.stringMatching(/\n\n动能 \$E_k\$$/));
  // The answer ends without a line break of its own, so the second line begins just once.
  expect(await stored()).toEqual([
    { insert: '动能是 ' },
    { insert: { 'latex-inline': '\\frac{1}{2}mv^2' } },
    { insert: '\n第二行\n' },
  ]);
  await button('撤销').click();
  expect((await stored())[0]).toEqual({ insert: '动能 ' });
});

test('what is continued ends at the cursor, and an answer comes in as a document, without what the tutor says of itself', async () => {
  ask.mockImplementationOnce(async function* () {
    // The first paragraph is the tutor speaking of itself and must not reach the note. The heading
    // and the table show how Markdown is converted.
    yield '练习助教：我还不会续写。\n\n## 小结\n| 词 | 释义 |\n|---|---|\n| 渚 | 小洲 |';
  });
  await open({ insert: '第一行\n第二行\n' });
  // Puts the cursor at the end of the first line, so that the second one must be missing from the
  // prompt.
  await userEvent.keyboard('{Control>}{Home}{/Control}{End}');
  await button('AI助手').click();
  await browser.getByText('从当前位置继续写作').click();
  await button('插入到笔记').click();
  await browser.getByText('在笔记末尾插入').click();
  await expect.element(browser.getByText('插入成功')).toBeVisible();
  expect(ask).toHaveBeenCalledWith(expect.stringMatching(/\n\n第一行$/));
  // A table comes in as a list: the head row becomes a plain line, and each row below it a bullet
  // with its first cell in bold.
  expect(await stored()).toEqual([
    { insert: '第一行\n第二行\n小结' },
    { insert: '\n', attributes: { header: 2 } },
    { insert: '词：释义\n' },
    { insert: '渚', attributes: { bold: true } },
    { insert: '：小洲' },
    { insert: '\n', attributes: { list: 'bullet' } },
    { insert: '\n' },
  ]);
});

test('a question and its answer outlast the editor until the answer is put in', async () => {
  // Answers every call, not just one, so that an unwanted second request would show in the count
  // at the end.
  ask.mockImplementation(async function* () {
    yield '质量与加速度之积';
  });
  const question = browser.getByRole('textbox', { name: '针对所选内容提问' });
  const unsaved = browser.getByRole('button', { name: /^未保存的解答/ });
  let page = await open({ insert: '力\n' });
  await button('AI助手').click();
  await browser.getByText('询问问题').click();
  await question.fill('力是什么');
  // Cancelling keeps the question in its own draft, which is why the field is filled when it opens
  // again.
  await button('取消').click();
  await browser.getByText('询问问题').click();
  await expect.element(question).toHaveValue('力是什么');
  await button('确定').click();
  await expect.element(browser.getByText('质量与加速度之积')).toBeVisible();
  // Leaves the answer without placing it, then the editor closes, too. The answer has to live
  // outside of both.
  await navigator.back();
  page.close();
  await page.result;

  page = await open({ insert: '力\n' });
  await button('AI助手').click();
  await expect.element(unsaved).toHaveTextContent('力是什么');
  await unsaved.click();
  await button('插入到笔记').click();
  await browser.getByText('在笔记末尾插入').click();
  await expect.element(browser.getByText('插入成功')).toBeVisible();
  // `textContent` has no line breaks between paragraphs, so the answer directly follows the old
  // text.
  expect(text().textContent).toContain('力质量与加速度之积');
  await button('AI助手').click();
  await expect.element(browser.getByText('询问问题')).toBeVisible();
  expect(unsaved.elements()).toEqual([]);
  // The reopened answer came from what was kept; the model wasn't asked again.
  expect(ask).toHaveBeenCalledOnce();
});

test('after a page above, such as the one to sign in, the student goes on where they were', async () => {
  await open({ insert: '惯性是物体的性质\n第二行\n' });
  await userEvent.keyboard('{Shift>}{ArrowRight}{ArrowRight}{/Shift}');
  ask.mockImplementationOnce(async function* () {
    yield '解释';
  });
  // Has the permission check cover the editor, as signing in would. The two selected characters
  // must still be the ones sent afterwards.
  checkPermission.mockImplementationOnce(async () => {
    await cover();
    return true;
  });
  await button('AI助手').click();
  await browser.getByText('解释所选内容').click();
  expect(ask).toHaveBeenCalledWith(expect.stringMatching(/\n\n惯性$/));
  await navigator.back();
  await vi.waitFor(() => expect(document.activeElement).toBe(text()));

  // The arrow key collapses the selection to its end, at 2, and the comma goes there. After
  // another cover the next character has to follow it.
  await userEvent.keyboard('{ArrowRight}，');
  await cover();
  await vi.waitFor(() => expect(document.activeElement).toBe(text()));
  await userEvent.keyboard('！');
  expect(text().textContent).toBe('惯性，！是物体的性质第二行');
});

test('who has scrolled away from the cursor stays there; otherwise the keyboard never covers it', async () => {
  await open({ insert: '惯性\n'.repeat(100) });
  const line = text().children[50]!;
  const { height, width } = document.documentElement.getBoundingClientRect();
  const top = () => Math.round(line.getBoundingClientRect().top);
  // Scrolls far away from the cursor, which is still in the first line.
  line.scrollIntoView({ block: 'end' });
  const place = top();
  await cover();
  await vi.waitFor(() => expect(document.activeElement).toBe(text()));
  // A lower viewport stands in for the keyboard on the screen.
  await browser.viewport(width, 400);
  // A few frames give an unwanted scroll the time to happen before the place is compared.
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
  expect(top()).toBe(place);
  await browser.viewport(width, height);
  // Now the cursor is in this line, so the same change of height has to bring it into view.
  await userEvent.click(line);
  await browser.viewport(width, 400);
  await expect.poll(top).toBeLessThan(340);
  await browser.viewport(width, height);
});

test('what was written in the same text in a page above stands here, too; once it is saved there, this page goes', async () => {
  const editors = () => [...document.querySelectorAll('.ql-editor')];
  // `open` won't do here: it waits for the first editor in the DOM to have the focus, and the
  // lower one already does.
  const openAbove = async () => {
    const [covered] = editors();
    const page = openRichTextEditor({
      draft: 'new_note',
      initialDelta: [{ insert: '惯性\n' }],
      cursor: 0,
      onSave: save,
    });
    // The covered page is no longer drawn.
    await expect.poll(() => !covered!.isConnected && document.activeElement === editors()[0]).toBe(true);
    return page;
  };
  const below = await open({ insert: '惯性\n' });
  await userEvent.keyboard('牛');
  const above = await openAbove();
  await userEvent.keyboard('顿');
  // The upper page began with the lower one's draft and not with its initial text. Its cursor is
  // at 0, so the new character comes first.
  expect(editors()[0]!.textContent).toBe('顿牛惯性');
  above.close();
  // The lower page is back and shows what was written above it.
  await expect.poll(() => editors().map(({ textContent }) => textContent)).toEqual(['顿牛惯性']);
  const last = await openAbove();
  save.mockResolvedValueOnce(true);
  await button('保存').last().click();
  await last.result;
  // Nobody closes the lower page here; it has to go by itself once its text has been stored from
  // above.
  await below.result;
});
