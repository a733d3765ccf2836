/*
 * Drives both notices over one draft in a real browser: their buttons are tapped while a save
 * hangs, and again after it has failed.
 */
import { expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { Draft } from '@/core/drafts';
import { testScreen } from '@/testing/test_screen';
import { DraftNotice, LeftNotice } from './draft_notice';

test('what was restored can be given up, but not while it is being stored', async () => {
  const world = await testScreen();
  // A first draft of the same name keeps its text, so the one built next starts out restored and
  // both notices show.
  new Draft('new_note', { text: '' }).keepNow({ text: '甲' });
  const draft = new Draft('new_note', { text: '' });
  const onGiveUp = vi.fn();
  world.show(
    <>
      <DraftNotice draft={draft} onSwitch={onGiveUp} />
      <LeftNotice draft={draft} onGiveUp={onGiveUp} />
    </>,
  );
  const giveUp = () => {
    // The DOM's own click does nothing on a disabled button, whereas the locator's would wait
    // until it is enabled.
    for (const button of screen.getByRole('button', { name: '放弃' }).elements()) (button as HTMLElement).click();
  };
  let answer!: (isStored: boolean) => void;
  const saved = draft.save(
    () => draft.initial,
    () => new Promise((resolve) => (answer = resolve)),
  );
  await new Promise(requestAnimationFrame);
  giveUp();
  expect([onGiveUp.mock.calls, draft.isKept]).toEqual([[], true]);
  answer(false);
  await saved;
  await expect.element(screen.getByRole('button').first()).toBeEnabled();
  giveUp();
  // DraftNotice hands over the stored fields, LeftNotice calls with none.
  expect([onGiveUp.mock.calls, draft.isKept]).toEqual([[[{ text: '' }], []], false]);
});
