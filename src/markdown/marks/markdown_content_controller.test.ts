/*
 * Runs marks through the controller against a stored note and compares what it holds with what is
 * stored. Operations queue up one behind the other, and a removal returns no promise, so several
 * tests await a further operation just to let the queue run out. The cases cover each operation,
 * calls made together, texts saved elsewhere, a deleted note and rich text.
 */
import { beforeEach, expect, test } from 'vitest';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { MarkdownOperation, markupPatterns } from '@/markdown_text/markup_format';
import { NoteFormat } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { RemoveMarkupCommand } from './annotation_commands';
import { MarkdownContentController } from './markdown_content_controller';
import { MarkdownDocument } from './markdown_document';

const { highlight, idea, flashcard, question, association } = MarkdownOperation;
const at = (start: number) => ({ start, end: start + 1 });

let notes: NoteProvider;

beforeEach(async () => {
  const world = await testWorld({ stores: true, expectedErrors: /已不存在|holds no Markdown/ });
  notes = world.find(NoteProvider);
});

const saveNote = (content: string, format = NoteFormat.markdown) => notes.saveNote(newNote({ content, format }));
const storedText = async (id: number) => (await notes.getNote(id))?.content;

async function openNote(content: string) {
  const id = await saveNote(content);
  const controller = registry.find(MarkdownContentController, id);
  controller.follow(content, id);
  return { id, controller };
}

test('each operation writes its own mark, saves it and can take it out again', async () => {
  const { id, controller } = await openNote('甲乙丙丁戊');
  await controller.handleOperation('甲', highlight, at(0));
  // Offset 100 lies past the end of the text, so these passages have to be found by their words.
  await controller.handleOperation('乙', idea, at(100), '1');
  await controller.handleOperation('丙', flashcard, at(100));
  await controller.handleOperation('丁', association, at(100));
  await controller.handleOperation('戊', question, at(100), 'question-12');
  // This second idea on 乙 brings no id and must leave no mark, or the text could not come back
  // whole below.
  await controller.handleOperation('乙', idea, at(0));
  expect(controller.content).toContain('==idea|||乙|||idea-1==');
  expect(controller.content).toContain('q^12^戊');
  expect(await storedText(id)).toBe(controller.content);

  for (const operation of [highlight, idea, flashcard, association, question]) {
    const found = markupPatterns[operation].exec(controller.content)!;
    // Highlight and question patterns capture the id before the passage, as in q^12^戊, the others
    // after it.
    const isNumberFirst = operation === highlight || operation === question;
    controller.removeMarkup('', operation, found[isNumberFirst ? 1 : 2]!);
    // 无处 is not in the note; the call is awaited because it queues behind the removal.
    await controller.handleOperation('无处', idea, at(0));
  }
  expect(controller.isProcessing).toBe(false);
  expect(await storedText(id)).toBe('甲乙丙丁戊');
});

test('tables and equations take no idea as a mark, and the student is told', async () => {
  const { id, controller } = await openNote('| 量 | 单位 |\n|---|---|\n| 力 | 牛 |\n\n速度 v=2');
  const { content } = controller;
  await controller.handleOperation('力', idea, at(content.indexOf('力')), '1');
  await controller.handleOperation('v=2', idea, at(content.indexOf('v=2')), '2');
  const messages = navigator.snackbars.map(({ message }) => message);
  expect(messages).toEqual(['表格中的文字暂不支持标记', '已保存在补充内容中']);
  expect(await storedText(id)).toBe(content);
});

test('operations started together keep each other’s marks', async () => {
  // The three x stand at 0, 61 and 122.
  const { id, controller } = await openNote(`x${'-'.repeat(60)}x${'-'.repeat(60)}x`);
  const first = controller.handleOperation('x', highlight, at(0));
  // Each of these calls counts in the unmarked text, since content changes only once an operation
  // has run. The range at 61 must therefore be moved behind the signs that the highlight adds.
  const last = controller.handleOperation('x', question, at(122), '3');
  // Queued behind the question, so it finds a mark that did not exist yet when it was called.
  controller.removeMarkup('', question, '3');
  const second = controller.handleOperation('x', idea, at(61), '1');
  await first;
  expect(controller.isProcessing).toBe(true);
  await Promise.all([last, second]);
  expect(controller.isProcessing).toBe(false);
  expect(controller.content).toMatch(/^hp\^h-(\d+)\^xhs\^h-\1\^-{60}==idea\|\|\|x\|\|\|idea-1==-{60}x$/);
  expect(await storedText(id)).toBe(controller.content);
});

test('a text saved elsewhere meanwhile takes the mark and is not overwritten', async () => {
  const { id, controller } = await openNote('甲乙');
  await notes.updateNoteContent(id, '新的一句。甲乙');
  // The controller still holds 甲乙 with 乙 at 1. Saving repeats the edit on the stored text, where
  // five more characters stand in front and 乙 is at 6.
  await controller.handleOperation('乙', question, at(1), '1');
  expect(await storedText(id)).toBe('新的一句。甲q^1^乙');
  expect(controller.content).toBe('新的一句。甲q^1^乙');

  await notes.updateNoteContent(id, '全新');
  controller.removeMarkup('', question, '1');
  // An empty text returns at once without queueing, so it is the next call that waits for the
  // removal.
  await controller.handleOperation('', highlight, at(0));
  await controller.handleOperation('==', idea, at(0), '');
  expect(await storedText(id)).toBe('全新');
});

test('a mark stays in view when its removal was not stored', async () => {
  const { id, controller } = await openNote('q^1^甲');
  await notes.deleteNote(id);
  expect(await new RemoveMarkupCommand(new MarkdownDocument(id, 'q^1^甲'), '1', question).execute()).toBe(false);
  controller.removeMarkup('甲', question, '1');
  await controller.handleOperation('甲', highlight, at(4));
  await controller.handleOperation('甲', idea, at(4), '7');
  expect(controller.content).toBe('q^1^甲');
  const messages = navigator.snackbars.map(({ message }) => message);
  expect(messages).toEqual(['标记未能保存，请重试', '已保存在补充内容中']);

  const unsaved = new MarkdownDocument(0, 'q^1^甲');
  // A note with id 0 has nothing to save, so the removal counts as done in memory. The id is also
  // accepted with its question- prefix.
  expect(await new RemoveMarkupCommand(unsaved, 'question-1', question).execute()).toBe(true);
  expect(unsaved.content).toBe('甲');
});

test('a mark can be removed before any view has shown the note, but never from rich text', async () => {
  const id = await saveNote('q^1^甲');
  const delta = '[{"insert":"q^1^甲\\n"}]';
  const richTextId = await saveNote(delta, NoteFormat.richText);
  // Without follow, each controller knows only its own id and loads the stored text when its first
  // operation runs. For the rich text note that load throws, so nothing is written.
  for (const noteId of [id, richTextId]) {
    const controller = registry.find(MarkdownContentController, noteId);
    controller.removeMarkup('甲', question, '1');
    await controller.handleOperation('甲乙丙', association, at(-1));
  }
  expect(await storedText(id)).toMatch(/^甲 \n\n ==association/);
  // Handing the text in directly goes around the load, so here it is saving that must refuse the
  // rich text note.
  await new RemoveMarkupCommand(new MarkdownDocument(richTextId, 'q^1^甲\n'), '1', question).execute();
  expect(await storedText(richTextId)).toBe(delta);
});

test('a page that still holds the old text does not bring it back', async () => {
  const { id, controller } = await openNote('q^1^甲');
  const other = new MarkdownDocument(id, 'q^1^甲');
  expect(await other.removeMarkupBySuffix('1', question)).toBe(true);
  // Saved texts are announced on the asap scheduler, so a microtask has to pass before the
  // controller hears of them.
  await Promise.resolve();
  expect(controller.content).toBe('甲');
  // The text that was given first counts as old and is ignored; 乙 below differs from it and is
  // taken.
  controller.follow('q^1^甲', id);
  expect(controller.content).toBe('甲');
  controller.follow('乙', id);
  expect(controller.content).toBe('乙');
});
