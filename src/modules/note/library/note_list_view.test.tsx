import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { replacePrint } from '@/base/log';
import { EventService } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { NoteGroup } from '@/models/note_group';
import { NoteModel } from '@/models/note_model';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { Preferences } from '@/platform/preferences';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { NoteGroupController } from '../group/note_group_controller';
import { NoteController } from '../store/note_controller';
import { NoteCard } from './note_card';
import { NoteListView } from './note_list_view';

let library: NoteController;

async function openList(count: number) {
  const factory = createMemoryDatabaseFactory();
  const store = new NoteProvider(factory, new MemoryFiles());
  for (let number = 1; number <= count; number++) {
    const time = new Date(2027, 0, 1, 0, number);
    await store.saveNote(
      new NoteModel({ title: `笔记${number}`, content: '内容', createTime: time, updateTime: time }),
    );
  }
  registry.put(ReviewService, new ReviewService(new MemoryHealthProvider(factory)));
  library = registry.put(NoteController, new NoteController(store, new TagProvider(factory)));
  navigator.to({ view: NoteListView });
  return render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
}

beforeEach(() => {
  replacePrint(() => {});
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
});

afterEach(() => {
  navigator.reset();
  registry.reset();
});

test('a long press selects and its click does not undo it; a second selection draws one card again', async () => {
  registry.find(Preferences).setBool('agreed_privacy_policy', true);
  const screen = await openList(3);
  const card = (title: string) => screen.getByRole('button', { name: title, exact: true });
  // The subjects come a moment later and move the cards, which ends a press.
  await expect.element(screen.getByRole('navigation', { name: '学科' })).toBeVisible();
  await expect.element(card('笔记3')).toBeVisible();

  const pointer = { bubbles: true, button: 0, clientX: 9, clientY: 9 };
  card('笔记3').element().dispatchEvent(new PointerEvent('pointerdown', pointer));
  await expect.element(screen.getByText('已选择: 1')).toBeVisible();
  card('笔记3').element().dispatchEvent(new PointerEvent('pointerup', pointer));
  (card('笔记3').element() as HTMLElement).click();
  await expect.element(card('笔记3')).toHaveAttribute('aria-pressed', 'true');

  const draws = vi.spyOn(library, 'isNoteSelected');
  await card('笔记1').click();
  await expect.element(screen.getByText('已选择: 2')).toBeVisible();
  expect(draws.mock.calls.map(([note]) => note.title)).toEqual(['笔记1']);

  await screen.getByLabelText('取消选择').click();
  await expect.element(screen.getByRole('heading', { name: '笔记', exact: true })).toBeVisible();

  // A chosen subject stays in sight without notes, or nobody could see why the list is empty.
  library.filterBySubject(library.subjectTags.find(({ name }) => name === '地理')!);
  await expect.element(screen.getByText('没有符合筛选条件的笔记')).toBeVisible();
  await screen.getByRole('button', { name: '地理 0' }).click();
  await expect.element(card('笔记3')).toBeVisible();
});

test('a card changes its group button only when the note was filed', async () => {
  registry.find(Preferences).setBool('agreed_privacy_policy', true);
  await openList(1);
  registry.put(EventService, new EventService());
  const store = new NoteGroupProvider(createMemoryDatabaseFactory());
  registry.put(NoteGroupController, new NoteGroupController(library, store));
  const group = new NoteGroup('期末', { id: await store.createGroup(new NoteGroup('期末')) });
  await vi.waitFor(() => expect(library.notes).toHaveLength(1));
  const card = <NoteCard note={library.notes[0]!} targetGroup={group} onTap={() => {}} onLongPress={() => {}} />;
  const screen = await render(<AppTheme mode="light">{card}</AppTheme>);
  const button = (name: string) => screen.getByRole('button', { name });

  vi.spyOn(store, 'addNotesToGroup').mockRejectedValueOnce(new Error('disk'));
  await button('添加到分组').click();
  await vi.waitFor(() => expect(navigator.snackbars).toHaveLength(1));
  await button('添加到分组').click();
  await expect.element(button('从分组移除')).toBeVisible();
  expect(await store.getNoteIdsInGroup(group.id!)).toEqual([String(library.notes[0]!.id)]);
});

test('asks for consent in one dialog, which only an answer closes', async () => {
  const screen = await openList(0);
  const question = screen.getByText('晴窗手帐欢迎你！');
  await expect.element(question).toBeVisible();
  navigator.to({ view: NoteListView }).close();
  await navigator.back();
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(question.elements()).toHaveLength(1);
  await screen.getByRole('button', { name: '同意', exact: true }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(registry.find(Preferences).getBool('agreed_privacy_policy')).toBe(true);
});
