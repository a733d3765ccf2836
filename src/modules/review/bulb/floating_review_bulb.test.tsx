/*
 * Drives the bulb and its popup in a browser over stored notes that are all due. The test walks
 * through one popup life after another: closing by a tap, following removals, starting a review,
 * and a failed count. The steps share one set of notes, so the numbers expected later depend on
 * what was removed before.
 */
import { expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { UiPositionService } from '@/core/ui_position_service';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { ReviewController } from '../review_controller';
import { FloatingReviewBulb } from './floating_review_bulb';

test('the popup tells what is due, follows it, and begins one review', async () => {
  const now = new Date(2027, 2, 1, 9);
  const world = await testScreen({
    stores: true,
    now,
    expectedErrors: /磁盘/,
    pages: { '/review_immersive': '复习页' },
  });
  world.put(UiPositionService, new UiPositionService());
  const reviews = world.find(ReviewService);
  await reviews.init();
  world.put(ReviewController, new ReviewController());
  const tags = await storedTags();
  const noteIds: number[] = [];
  // A note counts once, under its first tag: the one with 物理 and 化学 adds to 物理 alone. The two
  // without tags are expected as 其它.
  for (const names of [['物理', '化学'], ['数学'], [], ['数学'], []]) {
    const note = newNote({ title: '笔记', tags: names.map((name) => tags[name]!) });
    const noteId = await world.find(NoteProvider).saveNote(note);
    await reviews.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime: now });
    noteIds.push(noteId);
  }
  world.show(<FloatingReviewBulb />);
  const bulb = browser.getByRole('button', { name: /今日复习/ });
  const popup = browser.getByRole('dialog', { name: '今日复习' });
  // Reads the page anew at each call, so that polling sees later counts.
  const subjects = () =>
    popup
      .getByRole('listitem')
      .elements()
      .map(({ textContent }) => textContent);

  await bulb.click();
  await expect.poll(subjects).toEqual(['数学 2', '其它 2', '物理 1']);
  // Plain text has no handler of its own. The click rises to the popup's root, which closes it.
  await popup.getByText('待复习笔记').click();
  await expect.element(popup).not.toBeInTheDocument();

  await bulb.click();
  // Both notes of 数学 go while the popup is open, so its row must vanish without reopening.
  await reviews.removeMemoryHealth(noteIds[1]!, noteIds[3]!);
  await expect.poll(subjects).toEqual(['其它 2', '物理 1']);
  // The bare element is clicked twice in a row, with no wait in which the popup could go away.
  // Still one page may open.
  const start = popup.getByRole('button', { name: '开始复习' }).element() as HTMLElement;
  start.click();
  start.click();
  await expect.element(browser.getByText('复习页')).toBeVisible();
  expect(navigator.openPages('/review_immersive')).toHaveLength(1);
  await navigator.back();

  // What can't be counted is still due.
  vi.spyOn(world.find(NoteProvider), 'countSubjects').mockRejectedValueOnce(new Error('磁盘'));
  await bulb.click();
  // Five notes less the two removed leave three, all under 未知.
  await expect.poll(subjects).toEqual(['未知 3']);
  await reviews.removeMemoryHealth(...noteIds);
  await expect.element(popup).not.toBeInTheDocument();
});
