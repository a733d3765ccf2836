import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { replacePrint } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteModel } from '@/models/note_model';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { NoteController } from '../store/note_controller';
import { page } from './keyword_explorer_view';

afterEach(() => {
  navigator.reset();
  registry.reset();
});

test('keywords collected in all three views become the filter of the library', async () => {
  replacePrint(() => {});
  const noteProvider = new NoteProvider(createMemoryDatabaseFactory(), new MemoryFiles());
  const time = new Date();
  for (const keywords of [['函数', '导数'], ['函数', '导数'], ['函数', '极限'], ['函数']]) {
    await noteProvider.saveNote(
      new NoteModel({ title: '', content: '', keywords, createTime: time, updateTime: time }),
    );
  }
  const applyKeywordFilter = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  registry.put(NoteController, { noteProvider, applyKeywordFilter } as unknown as NoteController);
  navigator.to({ view: () => null });
  const explorer = navigator.to(page);
  const screen = await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
  const tap = (name: string | RegExp) => screen.getByRole('button', { name }).first().click();

  await tap('极限');
  await screen.getByRole('tab', { name: '频率分布' }).click();
  await expect.element(screen.getByText('共发现 3 个关键词，总出现次数 7')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /极限 1/, pressed: true })).toBeVisible();
  await tap(/^1\s*函数\s*4/);
  await screen.getByRole('tab', { name: '关键词关联' }).click();
  await expect.element(screen.getByText('相关度 50%')).toBeVisible();
  await tap('导数');
  await tap('移除 函数');

  await tap('筛选笔记');
  await expect.poll(() => navigator.snackbars[0]?.message).toBe('应用筛选条件失败');
  expect(explorer.isOpen).toBe(true);
  await tap('筛选笔记');
  await explorer.result;
  expect(applyKeywordFilter).toHaveBeenLastCalledWith(['极限', '导数']);
});
