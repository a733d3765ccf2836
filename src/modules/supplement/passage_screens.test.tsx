import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { AiInteractionService } from '@/ai/ai_interaction_service';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { textStream } from '@/ai/text_stream';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { askAboutPassage } from './ask_about_passage';
import { openIdea } from './idea_sheet';

/**
 * Takes the prompt as a parameter so that a test can read from the last call what the model was
 * asked.
 */
const generateStream = vi.fn((_prompt: string) => textStream('因为有 **惯性**。'));
let supplements: NoteSupplementProvider;
let noteId: number;

beforeEach(async () => {
  const world = await testScreen({ stores: true });
  supplements = world.find(NoteSupplementProvider);
  world.put(QwenProvider, { generateStream });
  world.put(AiInteractionService, new AiInteractionService());
  world.put(StudentLogin, { checkPermission: async () => true });
  // The id given on saving is what the tests use to tie questions and ideas to this note.
  noteId = (await world.find(NoteProvider).saveNote(newNote({ content: '物体静止。', format: NoteFormat.markdown })))!;
  world.show(<p>home</p>);
});

/**
 * Several buttons may bear the same name while sheets lie over one another; the last one in the
 * document is taken.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();

test('the model answers a question about a passage, and the answer can be kept', async () => {
  // Not awaited yet: the promise settles only after the steps below have gone through the sheets,
  // so waiting here would hang.
  const asked = askAboutPassage(noteId, '静止');
  await browser.getByLabelText('针对所选内容提问').fill('为什么？');
  await button('发送').click();
  await button('保存回答').click();
  await asked;
  // The note has to come before the question in the prompt. The s flag lets the dot match line
  // breaks between them.
  expect(generateStream.mock.lastCall![0]).toMatch(/物体静止。.*关于以下内容: "静止"，为什么？/s);
  const [question] = await supplements.getNoteQuestions(noteId);
  expect(question).toMatchObject({ question: '关于以下内容: "静止"，为什么？', questionTemplate: 'freetalk' });
  expect(question!.answer).toContain('惯性');
});

test('an idea is shown with its passage', async () => {
  const category = InspirationCategory.textFragmentIdea;
  const id = await supplements.saveInspiration(new InspirationModel({ noteId, content: '想到了刹车', category }));
  await openIdea(id!, '惯性');
  await expect.element(browser.getByText('想到了刹车')).toBeVisible();
  await expect.element(browser.getByText('惯性')).toBeVisible();
  // No idea has this id, and the screen has to say so.
  await openIdea(99, '惯性');
  await expect.element(browser.getByText('未找到指定的想法')).toBeVisible();
});
