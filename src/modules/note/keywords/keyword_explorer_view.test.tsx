/*
 * Walks the keyword explorer through a real browser page, with notes saved in the provider and the
 * note controller replaced by a stub. The first test picks keywords in one view after another,
 * which proves that the views share one selection, and then applies it twice, once in vain. The
 * second makes one read fail and retries.
 */
import { expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { NoteController } from '../shared/note_controller';
import { page } from './keyword_explorer_view';

test('keywords collected in all three views become the filter of the library', async () => {
  const world = await testScreen({ stores: true });
  const noteProvider = world.find(NoteProvider);
  // 函数 stands in four notes, 导数 in two and 极限 in one: 3 keywords, 7 occurrences. 函数 and 导数 share
  // two of the four notes that carry either, hence the 50% below.
  for (const keywords of [['函数', '导数'], ['函数', '导数'], ['函数', '极限'], ['函数']]) {
    await noteProvider.saveNote(newNote({ keywords }));
  }
  // The first attempt is turned down and later ones succeed, so one test covers both the page that
  // stays open and the page that closes.
  const applyKeywordFilter = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  world.put(NoteController, { noteProvider, applyKeywordFilter });
  navigator.to({ view: () => null });
  const explorer = navigator.to(page);
  const tap = (name: string | RegExp) => screen.getByRole('button', { name }).first().click();

  await tap('极限');
  await screen.getByRole('tab', { name: '频率分布' }).click();
  await expect.element(screen.getByText('共发现 3 个关键词，总出现次数 7')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /极限 1/, pressed: true })).toBeVisible();
  await tap(/^1\s*函数\s*4/);
  await screen.getByRole('tab', { name: '关键词关联' }).click();
  await expect.element(screen.getByText('相关度 50%')).toBeVisible();
  // The views before this one can hold a button for 导数 too, so the last match is taken.
  await screen.getByRole('button', { name: '导数' }).last().click();
  await tap('移除 函数');

  await tap('筛选笔记');
  await expect.poll(() => navigator.snackbars[0]?.message).toBe('应用筛选条件失败');
  expect(explorer.isOpen).toBe(true);
  await tap('筛选笔记');
  await explorer.result;
  expect(applyKeywordFilter).toHaveBeenLastCalledWith(['极限', '导数']);
});

test('a library that could not be read is not one without keywords', async () => {
  const world = await testScreen({ stores: true, expectedErrors: /关键词数据/ });
  const noteProvider = world.find(NoteProvider);
  await noteProvider.saveNote(newNote({ keywords: ['惯性'] }));
  // Only the first read fails; the retry reaches the real method.
  vi.spyOn(noteProvider, 'getNotesKeywordData').mockRejectedValueOnce(new Error('busy'));
  world.put(NoteController, { noteProvider });
  navigator.to(page);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('关键词没有读取成功');
  await screen.getByRole('button', { name: '重试' }).click();
  await expect.element(screen.getByRole('button', { name: '惯性', exact: true })).toBeVisible();
});
