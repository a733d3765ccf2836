/*
 * Drives the search page in a browser, first as a plain search and then for filling a group, and
 * checks focus, results, history and group membership by what the screen shows. The setup before
 * each test saves three notes whose titles share 圆, which is where the counts of 3 come from. Both
 * tests follow one long path, so a step relies on the state that the steps before it have left.
 * Where a second tap must come quickly, events are dispatched on the elements directly, and where
 * a store must fail, one single call of the group provider is mocked.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { NoteGroup } from '@/models/note_group';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { doubleTapTime } from '@/widgets/double_tap_guard';
import { NoteGroupController } from '../group/note_group_controller';
import { page } from './note_search_view';

let world: TestScreen;
let notes: NoteProvider;
let groups: NoteGroupProvider;

beforeEach(async () => {
  // The pattern matches the message of the errors that the second test lets the group provider
  // reject with.
  world = await testScreen({ stores: true, pages: { '/note/search': page, '/note': '详情' }, expectedErrors: /磁盘/ });
  notes = world.find(NoteProvider);
  groups = world.find(NoteGroupProvider);
  // Words come back without synonyms, so a search finds only what holds the typed words
  // themselves.
  world.put(SynonymService, { expandKeywords: async (words) => [...words] });
  world.put(NoteGroupController, new NoteGroupController({ noteProvider: notes, selectedNotes: [] }, groups));
  for (const title of ['圆 1', '圆 2', '圆 3']) await notes.saveNote(newNote({ title }));
});

const button = (name: string | RegExp) => screen.getByRole('button', { name, exact: true });
const card = (title: string) => screen.getByRole('article').filter({ hasText: title });
const field = () => screen.getByRole('searchbox');
/**
 * React handles events at the root of its tree, so a dispatched click has to bubble to reach a
 * handler.
 */
const tap = { bubbles: true, cancelable: true, pointerType: 'touch' };

test('typing keeps the keyboard, a submitted search closes it, and a suggestion leaves the field alone', async () => {
  navigator.toNamed('/note/search');
  await expect.element(field()).toHaveFocus();
  await userEvent.keyboard('圆');
  await expect.element(screen.getByText('3 条结果')).toBeVisible();
  await expect.element(field()).toHaveFocus();
  await userEvent.keyboard(' 2{Enter}');
  await expect.element(field()).not.toHaveFocus();

  // Stands in no title, so the page turns to its message instead of a list.
  await field().fill('没有');
  await expect.element(screen.getByText('没有找到相关结果')).toBeVisible();
  await screen.getByRole('main').getByRole('button', { name: '返回' }).click();
  await expect.element(field()).toHaveValue('没有');
  // The field still shows 没有, yet the button is gone: it goes by the text that was searched, not
  // by the text in the field.
  await expect.element(button('清空')).not.toBeInTheDocument();
  await button('圆').click();
  await expect.element(screen.getByText('3 条结果')).toBeVisible();
  await expect.element(field()).toHaveValue('没有');
  await button('清空').click();
  // "返回" was tapped a moment ago.
  await new Promise((resolve) => setTimeout(resolve, doubleTapTime));
  const crosses = () =>
    screen.getByRole('region', { name: '搜索历史' }).getByRole('button', { name: /^移除/ }).elements();
  // Searching 圆 a second time has added no entry, since the history holds a query once and only
  // moves it to the front.
  expect(crosses()).toHaveLength(2);
  crosses()[0]!.dispatchEvent(new PointerEvent('click', tap));
  // Looks every 5 ms, so that the second tap follows the first closely enough to count as part of
  // a double tap.
  await vi.waitFor(() => expect(crosses()).toHaveLength(1), { interval: 5 });
  // The next one has come under the finger.
  crosses()[0]!.dispatchEvent(new PointerEvent('click', tap));
  // A removal that must not happen cannot be waited for. One frame gives it the time to show
  // before the entries are counted.
  await new Promise(requestAnimationFrame);
  expect(crosses()).toHaveLength(1);
});

test('a search for a group shows everywhere what the group holds', async () => {
  const targetGroup = new NoteGroup('期末', { id: 'a' });
  await groups.createGroup(targetGroup);
  navigator.toNamed('/note/search', { arguments: { targetGroup } });
  // Nothing is typed yet, so this card comes from the newest notes and not from a search.
  await card('圆 3').getByRole('button', { name: '添加到分组' }).click();
  await expect.element(button(/^当前分组「期末」.*1$/)).toBeVisible();
  await card('圆 3').getByRole('button', { name: '从分组移除' }).click();
  await expect.element(card('圆 3').getByRole('button', { name: '添加到分组' })).toBeEnabled();
  await field().fill('圆');
  await expect.element(screen.getByText('3 条结果')).toBeVisible();
  // Only the first call fails. In the table below 圆 1 therefore still offers 添加到分组 after its first
  // tap, and a second try adds it; 圆 2 and 圆 3 go in at once, which makes 3.
  vi.spyOn(groups, 'addNotesToGroup').mockRejectedValueOnce(new Error('磁盘'));
  for (const [title, name] of [
    ['圆 1', '添加到分组'],
    ['圆 1', '从分组移除'],
    ['圆 2', '从分组移除'],
    ['圆 3', '从分组移除'],
  ] as const) {
    await card(title).getByRole('button', { name: '添加到分组' }).click();
    await expect.element(card(title).getByRole('button', { name })).toBeEnabled();
  }
  await expect.element(button(/^当前分组「期末」.*3$/)).toBeVisible();
  // The second tap of a double tap comes when the first has done its work.
  const action = () => card('圆 3').getByRole('button').last().element() as HTMLElement;
  action().click();
  await vi.waitFor(() => expect(action().textContent).toBe('添加到分组'), { interval: 5 });
  // If this tap got through, it would add 圆 3 again and the bar would return to 3 instead of
  // staying at 2.
  action().dispatchEvent(new PointerEvent('click', tap));
  await expect.element(button(/^当前分组「期末」.*2$/)).toBeVisible();
  await card('圆 3').getByRole('button', { name: '添加到分组' }).click();
  await expect.element(button(/^当前分组「期末」.*3$/)).toBeVisible();

  await button(/^当前分组/).click();
  const sheet = screen.getByRole('dialog');
  const titles = () =>
    sheet
      .getByRole('button', { name: /^圆/ })
      .elements()
      .map((row) => row.textContent);
  let refuse = (_: Error) => {};
  // The executor runs at once, so `refuse` is already the real reject when it is called further
  // down.
  const refusal = new Promise<void>((_, reject) => {
    refuse = reject;
  });
  // The first removal hangs until the test refuses it; the one after that reaches the real method
  // again.
  vi.spyOn(groups, 'removeNotesFromGroup').mockReturnValueOnce(refusal);
  const remove = sheet.getByRole('button', { name: '移除分组 圆 1' });
  const nextRow = sheet.getByRole('button', { name: '移除分组 圆 2' });
  await expect.element(nextRow).toBeVisible();
  const standStill = () => Promise.all(document.getAnimations().map((animation) => animation.finished));
  // The position is measured only after the running animations have ended, or it would be one from
  // the middle of a movement.
  await standStill();
  const { top } = nextRow.element().getBoundingClientRect();
  await remove.click();
  // The row leaves the titles while the store has not answered yet.
  await expect.poll(titles).toEqual(['圆 2', '圆 3']);
  // Sets the running animations to 490 ms instead of waiting for them. The next row must still
  // stand where it stood before the tap.
  for (const animation of document.getAnimations()) animation.currentTime = 490;
  expect(nextRow.element().getBoundingClientRect().top).toBe(top);
  // A slow store answers when the row has long been out of sight.
  await standStill();
  refuse(new Error('磁盘'));
  // The refused row returns to its old place, not to the end.
  await expect.poll(titles).toEqual(['圆 1', '圆 2', '圆 3']);
  // A locator looks its element up anew at each use, so `remove` also finds the row that came
  // back.
  await remove.click();
  await expect.element(sheet.getByText('2 条')).toBeVisible();
  await expect.poll(titles).toEqual(['圆 2', '圆 3']);
  await button('关闭').click();
  await expect.element(card('圆 1').getByRole('button', { name: '添加到分组' })).toBeVisible();
  await expect.element(card('圆 3').getByRole('button', { name: '从分组移除' })).toBeVisible();
});
