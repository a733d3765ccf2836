/*
 * Exercises the library page in a real browser against a test world with its own stores and a
 * clock that can be set. The usual path is to store numbered notes, register a fresh note
 * controller and show the page, then act on it through visible roles and texts. The world and the
 * controller are shared variables that are filled again for the next test, so openList must run
 * before a test touches the library. Besides behavior, two tests count redraws.
 */
import { Profiler } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { TagController } from '@/data/tag_controller';
import { TagCategory, TagModel } from '@/models/tag_model';
import { DocumentService } from '@/modules/about/document_service';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { FloatingFocusTimer } from '@/modules/focus/timer/floating_focus_timer';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { Preferences } from '@/platform/preferences';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { NoteController } from '../shared/note_controller';
import { NoteListView } from './note_list_view';

let world: TestScreen;
let library: NoteController;

/**
 * Stores the notes before the controller exists, so its first reading finds them. A spy on a store
 * has to be set before this call if it is to catch that reading.
 */
async function openList(count: number, view = <NoteListView />) {
  const store = world.find(NoteProvider);
  for (let number = 1; number <= count; number++) {
    // Note n is stamped n minutes after midnight, so higher numbers are newer. Date carries the
    // overflow: minute 1000 becomes 16:40 of the same day.
    const time = new Date(2027, 0, 1, 0, number);
    await store.saveNote(newNote({ title: `笔记${number}`, content: '内容', createTime: time, updateTime: time }));
  }
  library = world.put(NoteController, new NoteController(store, world.find(TagController)));
  world.show(view);
}

beforeEach(async () => {
  world = await testScreen({ stores: true, expectedErrors: /磁盘/ });
  world.put(DocumentService, new DocumentService(new AppConfig()));
});

test('a long press selects and its click does not undo it; a second selection draws one card again', async () => {
  // Consent is recorded beforehand because the page asks for it 200 ms after mounting, and a
  // dialog would cover the cards.
  world.find(Preferences).setBool('agreed_privacy_policy', true);
  await openList(3);
  const card = (title: string) => screen.getByRole('button', { name: title, exact: true });
  // The subjects come a moment later and move the cards, which ends a press.
  await expect.element(screen.getByRole('navigation', { name: '学科' })).toBeVisible();
  await expect.element(card('笔记3')).toBeVisible();

  const pointer = { bubbles: true, button: 0, clientX: 9, clientY: 9 };
  // The press is held by leaving out the pointerup until the count shows that the long press has
  // been recognized.
  card('笔记3').element().dispatchEvent(new PointerEvent('pointerdown', pointer));
  await expect.element(screen.getByText('已选择: 1')).toBeVisible();
  card('笔记3').element().dispatchEvent(new PointerEvent('pointerup', pointer));
  // A browser sends a click after the release. Were it taken as a tap, it would toggle the note
  // and undo the selection.
  (card('笔记3').element() as HTMLElement).click();
  await expect.element(card('笔记3')).toHaveAttribute('aria-pressed', 'true');

  // A card calls has while it is drawn, so the recorded calls tell which cards were drawn from
  // here on.
  const draws = vi.spyOn(library.selection, 'has');
  await card('笔记1').click();
  await expect.element(screen.getByText('已选择: 2')).toBeVisible();
  // Selection mode was already on, so the second selection changes the answer for 笔记1 alone and
  // the other two cards stay as they are.
  expect(draws.mock.calls.map(([note]) => note.title)).toEqual(['笔记1']);

  await screen.getByLabelText('取消选择').click();
  await expect.element(screen.getByRole('heading', { name: '笔记', exact: true })).toBeVisible();

  // A chosen subject stays in sight without notes, or nobody could see why the list is empty.
  library.filterBySubject(library.subjectTags.find(({ name }) => name === '地理')!);
  await expect.element(screen.getByText('没有符合筛选条件的笔记')).toBeVisible();
  // Tapping the chosen subject a second time lifts the filter, and the notes come back.
  await screen.getByRole('button', { name: '地理 0' }).click();
  await expect.element(card('笔记3')).toBeVisible();
});

test('subjects that could not be counted come with a tap', async () => {
  world.find(Preferences).setBool('agreed_privacy_policy', true);
  // The rejection is good for one call, so the first count fails and the retry behind the button
  // reaches the real store.
  vi.spyOn(world.find(NoteProvider), 'getTagNoteCounts').mockRejectedValueOnce(new Error('磁盘'));
  await openList(1);
  await screen.getByRole('button', { name: '学科导航加载失败，点击重试' }).click();
  await expect.element(screen.getByRole('navigation', { name: '学科' })).toBeVisible();
});

test('a subject may have any name', async () => {
  // Plain objects inherit a property of this name. A count looked up in one without care would
  // yield a function where a number or nothing is expected.
  const tag = new TagModel({ name: 'constructor', category: TagCategory.subject });
  const subject = await world.find(TagProvider).saveTag(tag);
  await world.find(NoteProvider).saveNote(newNote({ title: '构造函数', tags: [subject] }));
  // Adds no notes of its own; the one saved above is the whole library.
  await openList(0);
  await expect.element(screen.getByRole('button', { name: 'constructor 1' })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: '构造函数', exact: true })).toBeVisible();
});

test('cards tell the time that it is, also of notes that are not in the review plan', async () => {
  await openList(1);
  // The note was stamped 00:01, so at 00:04 it is three minutes old.
  world.now = new Date(2027, 0, 1, 0, 4);
  const lifecycle = world.find(MemoryLifecycle);
  lifecycle.setInForeground(false);
  await expect.element(screen.getByText('更新于:3分钟前')).toBeVisible();
  // Back at the note's own minute the age is zero, and returning to the foreground makes the card
  // tell it anew.
  world.now = new Date(2027, 0, 1, 0, 1);
  lifecycle.setInForeground(true);
  await expect.element(screen.getByText('更新于:刚刚')).toBeVisible();
  lifecycle.setInForeground(false);
  // From 00:01 on 1 January to 09:00 on 8 January is 7 days and almost 9 hours, told in whole
  // days.
  world.now = new Date(2027, 0, 8, 9);
  lifecycle.setInForeground(true);
  await expect.element(screen.getByText('更新于:7天前')).toBeVisible();
});

test('asks for consent in one dialog, which only an answer closes', async () => {
  await openList(0);
  const question = screen.getByText('晴窗手帐欢迎你！');
  await expect.element(question).toBeVisible();
  // A second library page opens and closes at once, before its 200 ms timer could put the question
  // again.
  navigator.to({ view: NoteListView }).close();
  await navigator.back();
  // Outlasts the 200 ms timer, so a second dialog would be there to be counted.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(question.elements()).toHaveLength(1);
  await screen.getByRole('button', { name: '同意', exact: true }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(world.find(Preferences).getBool('agreed_privacy_policy')).toBe(true);
});

test('the clock of a running focus session draws no part of a long list again', async () => {
  world.find(Preferences).setBool('agreed_privacy_policy', true);
  const drawn = vi.fn();
  await openList(
    1000,
    <Profiler id="list" onRender={drawn}>
      <NoteListView />
    </Profiler>,
  );
  await expect.element(screen.getByRole('button', { name: '笔记1000', exact: true })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: '免打扰' })).toBeVisible();
  const focus = world.find(FocusAssistantController);
  // The session lasts 60,000 ms. The checks below follow its remaining time rather than a fixed
  // wait.
  await focus.startFocusMode(60_000);
  FloatingFocusTimer.show();
  await expect.element(screen.getByRole('button', { name: '免打扰' })).not.toBeInTheDocument();
  // Lets the session run for more than a second, so that the redraws caused by its start are over
  // before counting begins.
  await expect.poll(() => focus.remainingTime).toBeLessThan(59_000);

  const clock = screen.getByRole('button', { name: '专注计时' }).element();
  const before = clock.innerHTML;
  drawn.mockClear();
  // Leaves the clock about three seconds to tick while draws are counted.
  await expect.poll(() => focus.remainingTime).toBeLessThan(56_000);
  // Proves that the clock did move; otherwise a stopped one would pass the check below as well.
  expect(clock.innerHTML).not.toBe(before);
  // A minute that begins meanwhile moves the times on the cards.
  expect(drawn.mock.calls.length).toBeLessThan(2);
});
