/*
 * Drives a text prompt through a refusal and an acceptance, with the test itself settling each
 * verdict.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { promptText } from './dialogs';
import { NavigatorView } from './navigation/navigator_view';
import { AppTheme } from './theme/app_theme';

test('a refused answer can be corrected, and is judged once at a time', async () => {
  const screen = await render(
    <AppTheme mode="light">
      <NavigatorView source={navigator} />
    </AppTheme>,
  );
  const judged: string[] = [];
  // Each call of accepts puts its own resolver here, so a verdict reaches the latest call only.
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
  // The second Enter comes while the first verdict is pending and must not ask again; the text
  // arrives trimmed.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(judged).toEqual(['甲']);
  // A string refuses the answer and is shown as the reason, until the text changes.
  decide('太短');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('太短');

  await screen.getByRole('textbox').fill('甲乙');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: '确定' }).click();
  decide(true);
  expect(await answer).toBe('甲乙');
});
