/*
 * Taps through the action bar in a browser and checks what ends up in the database, in the files
 * and on the screen. Before each test a note with the tag 物理 is stored and the bar is shown for
 * it, so the tests share its id, the world and the onAdded mock. Tests that need a photo call
 * prepareAnswer first, which sets the model's answer and puts a drawn picture into the photo
 * picker.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { textStream } from '@/ai/text_stream';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MemoryFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { MemoryPhotoPicker } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { handleImageCapture } from '../photos/photo_supplements';
import { NoteBottomActionBar } from './note_bottom_action_bar';

let world: TestScreen;
let noteId: number;
const onAdded = vi.fn();

beforeEach(async () => {
  world = await testScreen({ stores: true, expectedErrors: /保存图片补充内容失败/ });
  // The tests below rely on this tag: it is pressed already when a photo is to be organised, and
  // it is stored as the subjectTag of what comes out.
  const { 物理: physics } = await storedTags();
  noteId = (await world.find(NoteProvider).saveNote(newNote({ content: '物体静止。', tags: [physics!] })))!;
  world.show(<NoteBottomActionBar noteId={noteId} onAdded={onAdded} />);
});

/**
 * Of several matches the one latest in the document is taken, because a sheet may repeat a name
 * that is on the page below it.
 */
const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true }).last();
const openSheets = () => navigator.entries.filter(({ isOpen, kind }) => isOpen && kind !== 'page').length;

test('impatient taps while the sign-in is checked open one question', async () => {
  let answer!: (isAllowed: boolean) => void;
  // Held open by the test, so that all three taps fall into the time in which the sign-in is still
  // being checked.
  const isAllowed = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  world.put(StudentLogin, { checkPermission: () => isAllowed });
  // Clicks on the element itself run synchronously, so the three follow each other before any
  // promise can go on. Clicks of the browser locator would have to be awaited one by one.
  const ask = button('追问').element() as HTMLElement;
  for (let tap = 0; tap < 3; tap++) ask.click();
  answer(true);
  await expect.poll(openSheets).toBe(1);
  await navigator.back();
  await expect.poll(openSheets).toBe(0);
  // Once the sheet is closed the button must work again; a guard that stayed shut after its first
  // use would fail here.
  await button('追问').click();
  await expect.poll(openSheets).toBe(1);
});

/** The model answers the photo that is chosen next. */
async function prepareAnswer(answer: string): Promise<void> {
  world.put(StudentLogin, { checkPermission: async () => true });
  world.put(ImageCodec, new BrowserImageCodec());
  world.put(QwenProvider, { analyzeAndSolveFromImage: () => textStream(answer) });
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d')!.fillRect(0, 0, 40, 30);
  world.find(MemoryPhotoPicker).photos = [await canvas.convertToBlob()];
}
/**
 * The paths of all files that are kept. Comparing them with a record's imagePath shows both that
 * its photo is there and that no other was left behind.
 */
const storedFiles = () => [...world.find(MemoryFiles).contents.keys()];

test('an organised page that could not be stored is stored by "重试", once and with its photo', async () => {
  await prepareAnswer('【标题】惯性\n【原文】物体静止。');
  const store = world.find(NoteSupplementProvider);
  const database = await store.ready;
  // Makes the database itself refuse each new row in ImageContent, so the failure takes the same
  // way through the code as a real one.
  await database.execute("CREATE TRIGGER full BEFORE INSERT ON ImageContent BEGIN SELECT RAISE(ABORT, 'full'); END");

  await button('补充笔记').click();
  await button(/选图片补充内容/).click();
  await button('完成').click();
  await expect.element(button('物理')).toHaveAttribute('aria-pressed', 'true');
  await button('开始整理').click();
  await button('保存内容').click();
  await expect.element(browser.getByText('保存到数据库失败，请重试')).toBeVisible();
  // From here on storing can succeed, and the sheet must still hold the answer and the photo for
  // the second try.
  await database.execute('DROP TRIGGER full');
  await button('重试').click();
  await expect.element(browser.getByText('已保存整理结果')).toBeVisible();
  await expect.poll(openSheets).toBe(0);

  // The rest must be empty: the failed try and the retry together leave one record.
  const [content, ...others] = await store.getNoteImageContents(noteId);
  expect(others).toEqual([]);
  expect(content).toMatchObject({ title: '惯性', ocrText: '物体静止。', subjectTag: { name: '物理' } });
  expect(storedFiles()).toEqual([content!.imagePath]);
  // Polled, because the bar calls onAdded only some time after the supplement is stored.
  await expect.poll(() => onAdded.mock.calls.length).toBe(1);
});

test('a solved problem becomes a card of the note', async () => {
  await prepareAnswer('【题目】求 $x$\n【解题】$x=1$');
  // Awaited only after 完成 is tapped, since the flow waits for that tap; awaiting it here would
  // leave the test stuck.
  const isOpen = handleImageCapture('gallery', noteId, 'solve', onAdded);
  await button('完成').click();
  await isOpen;
  await button('开始解题').click();
  await button('保存题目').click();
  await expect.poll(() => onAdded.mock.calls.length).toBe(1);
  const { flashcards } = await world.find(NoteSupplementProvider).getAllNoteSupplements(noteId);
  // The text after each of the two marks in the answer becomes a field of the card, without the
  // mark itself.
  expect(flashcards).toMatchObject([{ question: '求 $x$', answer: '$x=1$', subjectTag: { name: '物理' } }]);
  expect(storedFiles()).toEqual([flashcards[0]!.imagePath]);
});

test('a photo that was left without a question stays once the student has gone on with it', async () => {
  await prepareAnswer('【标题】惯性\n【原文】物体静止。');
  await button('补充笔记').click();
  await button(/选图片补充内容/).click();
  await button('完成').click();
  await expect.element(button('开始整理')).toBeVisible();
  // Leaves before an answer was asked for, so there is a photo but nothing to save yet.
  await navigator.back();
  const offer = browser.getByText('照片还没有解答');
  await expect.element(offer).toBeVisible();

  await button('补充笔记').click();
  // Goes on with the same photo through the menu instead of through the offer that is still on the
  // screen.
  await button(/^未保存的解答/).click();
  await button('开始整理').click();
  await button('保存内容').click();
  await expect.poll(() => onAdded.mock.calls.length).toBe(1);
  const [content] = await world.find(NoteSupplementProvider).getNoteImageContents(noteId);
  await expect.poll(openSheets).toBe(0);
  // The list is copied first, as closing an entry may change it while the loop runs.
  for (const { close } of [...navigator.snackbars]) close();
  // An offer that comes late would be missed by a check for absence that passes at once, so the
  // test gives it time to appear.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(offer).not.toBeInTheDocument();
  expect(storedFiles()).toEqual([content!.imagePath]);
});
