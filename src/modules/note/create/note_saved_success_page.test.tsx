import { afterEach, beforeEach, expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteModel } from '@/models/note_model';
import { MemoryBackStack } from '@/platform/back_stack';
import { memoryPlatform } from '@/platform/memory_platform';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { page } from './note_saved_success_page';

const names = () => navigator.entries.filter((entry) => entry.isOpen).map((entry) => 'name' in entry && entry.name);

beforeEach(async () => {
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
  const plain = (name: string) => ({ name, load: async () => ({ view: () => null }) });
  const routes = [plain('/'), plain('/notes'), plain('/note'), { name: '/saved', load: async () => page }];
  navigator.attach(routes, new MemoryBackStack());
  for (const name of ['/', '/notes']) navigator.toNamed(name);
  const now = new Date();
  const savedNote = new NoteModel({ id: 7, title: '', content: '', createTime: now, updateTime: now });
  navigator.toNamed('/saved', { arguments: { savedNote } });
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
});

afterEach(() => {
  navigator.reset();
  registry.reset();
});

test('the note takes the place of the page, also by a tap on a tip', async () => {
  await browser.getByRole('button', { name: /前往完善/ }).click();
  expect(names()).toEqual(['/', '/notes', '/note']);
  expect(navigator.topPage!.arguments).toEqual({ noteId: 7 });
});

test('the way home leaves everything above it', async () => {
  await browser.getByRole('button', { name: '返回首页' }).click();
  expect(names()).toEqual(['/']);
});
