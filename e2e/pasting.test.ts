/*
 * Follows formatted text through the clipboard: from a foreign page into the tutor's question, and
 * from the tutor's answer into a note. The clipboard is the real one and outlives the reload in
 * between, so the steps must stay in this order.
 */
import { beforeAll, expect, test } from 'vitest';
import { app, button, describeNote, editor, openPhone, page, reload, see, startApplication } from './roads';

startApplication();
beforeAll(() => openPhone());

const field = () => page.getByPlaceholder('学习的问题都可以问我喔...');

/** As from another application, into the field that has the focus. */
async function paste(html: string, text: string): Promise<void> {
  // The copy event is caught at the window before the application can see it. Cancelling it makes
  // the browser keep the data set here instead of the current selection. It works once, so later
  // copying is the application's own.
  await page.evaluate(
    (content) => {
      const fill = (event: ClipboardEvent) => {
        event.preventDefault();
        event.stopImmediatePropagation();
        for (const [type, data] of content) event.clipboardData!.setData(type, data);
      };
      window.addEventListener('copy', fill, { capture: true, once: true });
    },
    [
      ['text/html', html],
      ['text/plain', text],
    ] as const,
  );
  await page.keyboard.press('Control+C');
  await page.keyboard.press('Control+V');
}

test('the tutor is asked for the number that stood on the page, and its copied answer looks the same in a note', async () => {
  await button('问一问').click();
  await field().click();
  await paste('<p>求2<sup>10</sup>和<math><msqrt><mn>9</mn></msqrt></math>的值</p>', '求210和9的值');
  // The plain text has lost the exponent and reads 210. Only the HTML still tells 2¹⁰ from it, and
  // the root becomes a formula.
  await expect.poll(() => field().inputValue()).toBe('求2¹⁰和$\\sqrt{9}$的值');
  app.backend.controls.answerStream({ when: '求2¹⁰和$\\sqrt{9}$的值', text: '等于$2^{10}=1024$，这是**乘方**。' });
  await button('发送消息').click();
  const answer = page.getByRole('article').filter({ hasText: '这是乘方' });
  await page.getByRole('article').filter({ hasText: '求2¹⁰' }).locator('.katex').waitFor();
  await answer.getByRole('button', { name: '消息操作' }).focus();
  // Right after the tap that sent the question, Enter would count as its second half.
  await page.waitForTimeout(350);
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem', { name: '复制' }).click();
  await see('已复制到剪贴板');
  await reload();

  await button('记一记').click();
  await editor().click();
  await page.keyboard.press('Control+V');
  await editor().locator('strong', { hasText: '乘方' }).waitFor();
  // The formula must arrive as one rendered formula, and not as its source text.
  expect(await editor().locator('.katex').count()).toBe(1);
  describeNote({ title: '乘方' });
  await button('保存').click();
  await page.getByRole('heading', { name: '乘方' }).waitFor();
});
