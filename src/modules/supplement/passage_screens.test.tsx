import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AiInteractionService } from '@/ai/ai_interaction_service';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { textStream } from '@/ai/text_stream';
import { clock } from '@/base/clock';
import { replacePrint } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { askAboutPassage } from './ask_about_passage';
import { openIdea } from './idea_sheet';

const generateStream = vi.fn((_prompt: string) => textStream('因为有 **惯性**。'));
let supplements: NoteSupplementProvider;
let noteId: number;

beforeEach(async () => {
  replacePrint(() => {});
  navigator.reset();
  registry.reset();
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability, { permanent: true });
  const factory = createMemoryDatabaseFactory();
  const files = new MemoryFiles();
  const notes = registry.put(NoteProvider, new NoteProvider(factory, files), { permanent: true });
  supplements = new NoteSupplementProvider(factory, files, notes);
  registry.put(NoteSupplementProvider, supplements, { permanent: true });
  registry.put(QwenProvider, { generateStream } as unknown as QwenProvider, { permanent: true });
  registry.put(AiInteractionService, new AiInteractionService(), { permanent: true });
  registry.put(StudentLogin, { checkPermission: async () => true }, { permanent: true });
  const [createTime, updateTime] = [clock.now(), clock.now()];
  const note = new NoteModel({ title: '', content: '物体静止。', format: NoteFormat.markdown, createTime, updateTime });
  noteId = (await notes.saveNote(note))!;
  navigator.to({ view: () => <p>home</p> });
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
});

const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();

test('the model answers a question about a passage, and the answer can be kept', async () => {
  const asked = askAboutPassage(noteId, '静止');
  await browser.getByLabelText('针对所选内容提问').fill('为什么？');
  await button('发送').click();
  await button('保存回答').click();
  await asked;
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
  await openIdea(99, '惯性');
  await expect.element(browser.getByText('未找到指定的想法')).toBeVisible();
});
