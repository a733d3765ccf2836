/*
 * Drives the immersive review and its thought input in a real browser, on top of working stores,
 * and checks what a student sees and what is stored. A setup before each test builds a fresh
 * screen with the home page at the bottom. Most tests then save numbered notes, open the review
 * with their ids and wait for the first note. The shared helpers look elements up anew on each
 * call, since notes and menu come and go. Steps depend on order: the greeting menu has to be gone
 * before a tap can open the menu.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { NoteFormat } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ReviewController } from '../review_controller';
import { page } from './immersive_review_page';
import { page as thoughtPage } from './thought_input_page';

let world: TestScreen;
/**
 * In the order of saving, so noteIds[0] is 笔记1. Tests that save their own notes leave it alone.
 */
let noteIds: number[];

// ReviewController has to be registered before a review opens, because ImmersiveReviewController
// looks it up while it is constructed. The home page lies underneath, so that closing a review
// leads somewhere.
beforeEach(async () => {
  const pages = { '/': '首页', '/review_immersive': page, '/thought_input': thoughtPage, '/review_summary': '总结' };
  world = await testScreen({ stores: true, expectedErrors: /磁盘|富文本/, pages });
  await world.find(ReviewService).init();
  world.put(ReviewController, new ReviewController());
  navigator.toNamed('/');
});

/**
 * Saves the notes one after the other, which makes their ids follow their numbers, and hands the
 * ids over as a chosen list. It returns only when 内容1 is on screen, so it needs a count of at
 * least 1.
 */
async function openReview(count: number): Promise<void> {
  noteIds = [];
  for (let number = 1; number <= count; number++) {
    const note = newNote({ title: `笔记${number}`, content: `内容${number}`, format: NoteFormat.markdown });
    noteIds.push(await world.find(NoteProvider).saveNote(note));
  }
  navigator.toNamed('/review_immersive', { arguments: { noteIds } });
  await expectNote('内容1');
}

/**
 * Neighbouring notes are drawn too, in inert sections. Without the filter this could find a note
 * beside the screen.
 */
const shownNote = () => document.querySelector('section:not([inert]) article');
const expectNote = (text: string) => expect.poll(() => shownNote()?.textContent).toContain(text);
const button = (name: string | RegExp) => browser.getByRole('button', { name });
/**
 * The 完成 button stands for the whole menu: it is in the document only while the menu is shown.
 */
const menu = () => button('完成');
/** Waits until the menu that greets a new student has gone. */
const whenMenuHasGone = () => expect.element(menu()).not.toBeInTheDocument();
/**
 * Counts the inert neighbours as well, unlike shownNote.
 */
const drawn = () => document.querySelectorAll('article').length;

test('one rating after the other leads to the end, and a double tap rates one note only', async () => {
  await openReview(3);
  // On a first visit the greeting lasts 2000 - 500 * 1 = 1500 ms. A tap on the paper toggles, so
  // during that time it would hide the menu instead of opening it.
  await whenMenuHasGone();
  await browser.getByText('内容1').click();
  for (const [number, level] of [/基本掌握/, /需要重学/, /完全掌握/].entries()) {
    await button('完成').click();
    await expect.element(browser.getByRole('dialog')).toHaveTextContent(`笔记${number + 1}`);
    // The element is taken once and clicked twice in the same turn, before the dialog can be drawn
    // away. Clicks through the locator would wait in between and look it up again.
    const choice = button(level).element() as HTMLElement;
    choice.click();
    choice.click();
    // After the third rating there is no next note: the controller closes the page, and the home
    // page appears.
    if (number < 2) await expectNote(`内容${number + 2}`);
  }
  await expect.element(browser.getByText('首页')).toBeVisible();
  await expect.element(browser.getByText('很棒！我们将安排下次复习')).toBeVisible();
  await button('复习总结').click();
  await expect.element(browser.getByText('总结', { exact: true })).toBeVisible();
  // One entry for each note, in the order of noteIds. Had the second tap counted, a history would
  // hold two levels or a level would sit with the wrong note.
  const histories = noteIds.map((id) => world.find(ReviewService).getMemoryHealth(id)!.reviewHistory);
  expect(histories.map((history) => history.map(({ masteryLevel }) => masteryLevel))).toEqual([
    ['good'],
    ['poor'],
    ['excellent'],
  ]);
});

test('a rated note is marked, and can be rated anew, until it is due again', async () => {
  await openReview(2);
  await whenMenuHasGone();
  await browser.getByText('内容1').click();
  await button('完成').click();
  await button(/基本掌握/).click();
  await expectNote('内容2');
  // The rating has moved the review on to 笔记2, so the rated note is one step back.
  await button('上一条').click();
  await expectNote('已复习');
  await expect.element(button('重新评价')).toBeVisible();
  await button('列表').click();
  await expect.element(browser.getByText('已复习 1/2 笔记')).toBeVisible();

  // The list still counts what was rated here.
  await world.find(ReviewController).addNoteToImmediateReviewList(noteIds[0]!);
  await expect.element(button('重新评价')).not.toBeInTheDocument();
  expect(shownNote()!.textContent).not.toContain('已复习');
  // reviewedNotes takes a note that is done or was rated in this review. The note is no longer
  // done, but its id is still among the rated ones, so the count stays at 1.
  await expect.element(browser.getByText('已复习 1/2 笔记')).toBeVisible();
});

// openReview would wait for a first note in vain. An empty list still counts as a chosen one,
// hence 没有找到指定的笔记 and not the text for a day without due notes.
test('a review without any note leads back', async () => {
  navigator.toNamed('/review_immersive', { arguments: { noteIds: [] } });
  await expect.element(browser.getByText('没有找到指定的笔记')).toBeVisible();
  await button('返回').click();
  await expect.element(browser.getByText('首页')).toBeVisible();
});

test('a rating that is not stored is not confirmed', async () => {
  await openReview(2);
  await whenMenuHasGone();
  await browser.getByText('内容1').click();
  await button('完成').click();
  vi.spyOn(world.find(ReviewService), 'isStored').mockReturnValue(false);
  await button(/基本掌握/).click();
  // The comparison covers the whole list of snackbars, so it also fails if 已完成复习 is shown beside
  // the failure.
  await expect.poll(() => navigator.snackbars.map(({ title }) => title)).toEqual(['保存失败']);
});

test('the end of a selection leaves the menu alone; the list leads anywhere, and three pages are drawn at most', async () => {
  await openReview(40);
  await whenMenuHasGone();
  // The first note has a neighbour on one side only: itself and the next make 2. In the middle, at
  // 笔记25, it is 3.
  expect(drawn()).toBe(2);
  const title = browser.getByRole('heading', { name: '笔记1' });
  // With the title selected, the first click merely ends the selection. The second one finds
  // nothing selected and counts as a tap.
  document.getSelection()!.selectAllChildren(title.element());
  await title.click({ position: { x: 5, y: 5 } });
  expect(menu().query()).toBeNull();
  await title.click({ position: { x: 200, y: 5 } });
  await expect.element(menu()).toBeVisible();

  await button('列表').click();
  await expect.element(browser.getByText('已复习 0/40 笔记')).toBeVisible();
  const list = browser.getByRole('dialog');
  // The space after 笔记1 keeps 笔记10 to 笔记19 from matching. The scroller is found by a part of its
  // class name, since CSS modules may add to it.
  const scroller = list
    .getByRole('button', { name: /笔记1 / })
    .element()
    .closest('[class*=scroller]')!;
  scroller.scrollTop = 30 * 60;
  await list.getByRole('button', { name: /笔记25/ }).click();
  await expectNote('内容25');
  expect(drawn()).toBe(3);
  await button('下一条').click();
  await expectNote('内容26');

  // What goes before the note on screen moves nothing.
  const left = () => shownNote()!.getBoundingClientRect().left;
  // The swipe to 笔记26 has to come to rest first. Otherwise the check after the deletion could not
  // tell its movement from one caused by the deletion.
  await expect.poll(left).toBe(0);
  // 笔记26 had index 25. With ten notes gone before it, it has index 15 of 30, shown as 16 / 30. The
  // last check does not poll, so that a pager sliding to the new index would be noticed.
  await world.find(NoteProvider).deleteNotes(noteIds.slice(0, 10));
  await expect.element(browser.getByText('16 / 30')).toBeVisible();
  await expectNote('内容26');
  expect(left()).toBe(0);
});

test('Enter leads from the paper to the rating, and Escape back', async () => {
  await openReview(2);
  // Also while the menu shows itself only for a moment, and from a page without anything to stand on.
  await userEvent.keyboard('{Enter}');
  // The greeting's timer must be stopped by then: it toggles, and would take the menu away from
  // under the focus.
  await expect.element(menu()).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await whenMenuHasGone();
  const onTap = vi.fn();
  // A button outside the paper keeps Enter for itself: it is pressed once, and the menu stays
  // hidden.
  navigator.addFloating(() => (
    <button type="button" onClick={onTap}>
      计时
    </button>
  ));
  await expect.element(button('计时')).toBeVisible();
  (button('计时').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(onTap).toHaveBeenCalledOnce();
  expect(menu().query()).toBeNull();

  // A hundred paragraphs make the note taller than the screen, so its container scrolls and can
  // hold the focus.
  const content = '内容1\n\n'.repeat(100);
  await world.find(NoteProvider).updateNote(noteIds[0]!, (note) => note.copyWith({ content }));
  const text = shownNote()!.parentElement!;
  await expect.poll(() => text.scrollHeight).toBeGreaterThan(2000);
  text.focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(menu()).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // Focus returns to the very element it came from, so the keyboard goes on scrolling the note.
  expect(document.activeElement).toBe(text);
  await whenMenuHasGone();

  navigator.dialog(() => <p>提示</p>, { label: '提示' });
  await expect.element(browser.getByText('提示')).toBeVisible();
  // An open dialog lies over the paper, and Enter must not reach through to the menu behind it.
  await userEvent.keyboard('{Enter}');
  expect(menu().query()).toBeNull();
});

test('a photo that fills the screen shows the menu first, and opens while the menu is there', async () => {
  const notes = world.find(NoteProvider);
  const noteId = await notes.saveNote(newNote({ title: '电路图' }));
  // atob gives a string with one character per byte, and charCodeAt turns each back into its
  // number.
  const data = Uint8Array.from(atob('R0lGODlhAQABAIAAAP///wAAACwAAAAAAQABAAACAkQBADs='), (sign) => sign.charCodeAt(0));
  await notes.saveNoteAttachment(new NoteAttachmentModel({ noteId, name: '1.gif', mimeType: 'image/gif', data }));
  navigator.toNamed('/review_immersive', { arguments: { noteIds: [noteId] } });
  const photo = button('查看图片1');
  await expect.element(photo).toBeVisible();
  await whenMenuHasGone();
  // Set up only after the review has opened, so that just the calls made by the photo are counted.
  // The spy lets them through.
  const opened = vi.spyOn(navigator, 'to');
  await photo.click();
  await expect.element(menu()).toBeVisible();
  expect(opened).not.toHaveBeenCalled();
  await photo.click({ position: { x: 9, y: 9 } });
  expect(opened).toHaveBeenCalledOnce();
});

test("the note's cards open as soon as it has some", async () => {
  await openReview(1);
  await whenMenuHasGone();
  await browser.getByText('内容1').click();
  await expect.element(button('题卡')).toBeDisabled();
  const card = new FlashcardModel({
    noteId: noteIds[0]!,
    type: FlashcardType.questionAnswer,
    question: '什么是力？',
    answer: '物体间的作用',
    isAutoGenerated: true,
  });
  // The review stays open: its subscription to the note's flashcards delivers the new list, and
  // noteHasFlashcards turns true.
  await world.find(FlashcardProvider).saveFlashcards([card]);
  await expect.element(button('题卡')).toBeEnabled();
  await button('题卡').click();
  await expect.element(browser.getByRole('heading', { name: '复习题卡 (1 道题)' })).toBeVisible();
  expect(button('删除').query()).toBeNull();
});

test('a deleted idea takes its mark along, and the last one the title of the supplements', async () => {
  await openReview(1);
  const supplements = browser.getByRole('region', { name: '补充内容' });
  expect(supplements.query()).toBeNull();
  const idea = { noteId: noteIds[0]!, content: '想到了', category: InspirationCategory.textFragmentIdea };
  // Saved before the note is changed, because the mark carries the id of the idea.
  const id = await world.find(NoteSupplementProvider).saveInspiration(new InspirationModel(idea));
  const marked = `==idea|||内容|||idea-${id}==1`;
  await world.find(NoteProvider).updateNote(noteIds[0]!, (note) => note.copyWith({ content: marked }));
  await expect.element(button('想法标记')).toBeVisible();
  await supplements.getByRole('button', { name: '删除' }).click();
  // The first 删除 belongs to the idea, the second confirms in the dialog. Without the mark its text
  // 内容 remains, and with the 1 behind it the note reads 内容1 again.
  await browser.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect.element(supplements).not.toBeInTheDocument();
  await expect.element(button('想法标记')).not.toBeInTheDocument();
  await expectNote('内容1');
});

test('a thought outlives the page until it is stored', async () => {
  await openReview(1);
  const field = () => browser.getByRole('textbox', { name: '想法' });
  navigator.toNamed('/thought_input');
  // Nothing is typed yet, so nothing is stored and the page stays open. The single message at the
  // end shows that this attempt was not reported as a success.
  await button('保存').click();
  await field().fill('为什么是这样？');
  await navigator.back();
  await expect.element(field()).not.toBeInTheDocument();
  navigator.toNamed('/thought_input');
  await expect.element(field()).toHaveValue('为什么是这样？');
  await button('保存').click();
  await expect.element(field()).not.toBeInTheDocument();
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['想法保存成功']);
});
