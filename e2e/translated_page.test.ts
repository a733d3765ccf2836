/*
 * Checks that the application survives a browser that translates its page, by rewriting text nodes
 * the way such a browser does. A script that runs before the page's own wraps texts in font
 * elements, and an observer repeats that for what is added later. The test then writes, edits and
 * saves a note, visits the main pages and adds subjects, and fails where a text is lost or a
 * changed one isn't shown.
 */
import type { BrowserContext } from 'playwright-core';
import { test } from 'vitest';
import { button, editor, openMainPage, openPhone, page, seePage, startApplication } from './roads';

startApplication();

/** Puts each text into elements of its own, as browsers do that translate a page, and goes on with what comes later. */
const translateAll = async (context: BrowserContext) => {
  await context.addInitScript(() => {
    const translate = (root: Node) => {
      const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
      const found: Text[] = [];
      // The texts are gathered before any is replaced: a walker whose current node is taken out of
      // the page would find no way on to the next.
      while (texts.nextNode()) found.push(texts.currentNode as Text);
      for (const text of found) {
        const parent = text.parentElement;
        // Texts already in a font element are left alone. The observer also reports the
        // replacements made here, and without this check they would be wrapped again without end.
        if (!parent?.translate || !text.data.trim() || parent.closest('font, script, style, textarea')) continue;
        const font = document.createElement('font');
        font.append(text.data);
        text.replaceWith(font);
      }
    };
    const observer = new MutationObserver((changes) => {
      for (const { target } of changes) if (target.isConnected) translate(target);
    });
    observer.observe(document, { childList: true, subtree: true, characterData: true });
  });
};

test('a browser that translates the page changes no word of a student, and all main pages go on working', async () => {
  await openPhone({ prepare: translateAll });
  await button('记一记').click();
  await editor().pressSequentially('apple 是苹果');
  await button('保存').click();
  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  await editor().press('Control+End');
  await page.keyboard.type('!');
  await button('保存').click();
  await seePage('详情');
  await button('返回').click();
  await page.getByRole('article').getByText('apple 是苹果!').waitFor();
  for (const name of ['题库', '数据', '工具', '我的']) await openMainPage(name);
  // What changes within a translated text is seen.
  await page.getByText('学科管理').click();
  await page.getByRole('tab', { name: '自定义学科' }).click();
  for (const [index, name] of ['日语', '韩语'].entries()) {
    await page.getByLabel('新学科的名称').fill(name);
    await button('添加').click();
    await page.getByLabel(`选择${name}`).check();
    await button(new RegExp(`删除 ?${index + 1} ?项`)).waitFor();
  }
  await button('返回').click();
  await openMainPage('笔记');
  await page.getByRole('article').getByText('apple 是苹果!').click();
  await button('编辑笔记').waitFor();
});
