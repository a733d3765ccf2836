import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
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
      return new Promise((resolve) => {
        decide = resolve;
      });
    },
  });
  await screen.getByRole('textbox').fill(' 甲 ');
  await userEvent.keyboard('{Enter}{Enter}');
  expect(judged).toEqual(['甲']);
  decide('太短');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('太短');

  await screen.getByRole('textbox').fill('甲乙');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: '确定' }).click();
  decide(true);
  expect(await answer).toBe('甲乙');
});
