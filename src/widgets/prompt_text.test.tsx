/*
 * Runs the text prompt in a browser page and checks its answer, its draft and its layout. The
 * answer's promise settles only when the dialog closes, so a test keeps it aside while it drives
 * the field and the buttons.
 */
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { testScreen } from '@/testing/test_screen';
import { promptText } from './prompt_text';

test('a refused answer can be corrected, and is judged once at a time', async () => {
  await testScreen();
  const judged: string[] = [];
  let decide!: (verdict: boolean | string) => void;
  const answer = promptText({
    title: '名称',
    accepts: (text) => {
      judged.push(text);
      // The verdict stays open until the test calls `decide`, which leaves time for a second
      // Enter.
      return new Promise((resolve) => {
        decide = resolve;
      });
    },
  });
  await screen.getByRole('textbox').fill(' 甲 ');
  await userEvent.keyboard('{Enter}{Enter}');
  // The second Enter came while the first verdict was pending and asked for no other.
  expect(judged).toEqual(['甲']);
  decide('太短');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('太短');

  await screen.getByRole('textbox').fill('甲乙');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: '确定' }).click();
  decide(true);
  expect(await answer).toBe('甲乙');
});

test('what was typed waits for the next time, unless "取消" gives up a change of what is stored', async () => {
  await testScreen();
  const field = screen.getByRole('textbox');
  const ask = (stored: string) =>
    promptText({ title: '名称', draft: new Draft(stored ? 'nickname' : 'new-group', { text: stored }) });
  // With '甲' stored, going back keeps the typed '甲乙' for the next time, while the button brings
  // '甲' back; with nothing stored even the button keeps it.
  for (const [stored, close, shown] of [
    ['', () => screen.getByRole('button', { name: '取消' }).click(), '甲乙'],
    ['甲', () => navigator.back(), '甲乙'],
    ['甲', () => screen.getByRole('button', { name: '取消' }).click(), '甲'],
  ] as const) {
    const first = ask(stored);
    await field.fill('甲乙');
    await close();
    await first;
    // `field` finds any textbox, so the closed dialog must be gone before the next one opens.
    await expect.element(field).not.toBeInTheDocument();
    void ask(stored);
    await expect.element(field).toHaveValue(shown);
    await navigator.back();
    await expect.element(field).not.toBeInTheDocument();
  }
});

test('a long text leaves its button on the screen above the keyboard', async () => {
  await screen.viewport(390, 420);
  await testScreen();
  // Twenty lines are more than `maxLines`, so the field is at its tallest.
  void promptText({ title: '你的问题', lines: 4, maxLines: 12, initial: '为什么？\n'.repeat(20) });
  await expect.element(screen.getByRole('button', { name: '确定' })).toBeInViewport({ ratio: 1 });
  await screen.viewport(390, 844);
});
