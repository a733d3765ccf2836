/*
 * Starts a save without awaiting it, so that both taps find an earlier text still being stored and
 * have to wait for it.
 */
import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { Draft } from './drafts';
import { storedNow } from './stored_now';

test('of several taps while an earlier text is being stored, only the last opens the editor', async () => {
  await testWorld();
  const draft = new Draft('nickname', { text: '小明' });
  void draft.save(
    () => ({ text: '小红' }),
    async () => true,
  );
  const tap = () => storedNow('nickname', '小明', async () => '小红');
  // Both wait for the same save, and by then the second tap has raised the shared counter, so the
  // first gives undefined.
  expect(await Promise.all([tap(), tap()])).toEqual([undefined, '小红']);
});
