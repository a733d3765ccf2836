import { askModel } from '@/ai/ask_model';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { TagController } from '@/data/tag_controller';
import type { NoteModel } from '@/models/note_model';
import { defaultSubjectName, subjectNames, TagCategory, type TagModel } from '@/models/tag_model';
import type { PhotoMode } from '@/modules/ai_sheets/photo_modes';
import { NoteController } from '../store/note_controller';
import { findClosestSubject, type NoteMetadata, parseNoteMetadata } from './note_metadata';

const summaryFrom = 200;
const patience = 30_000;

const isSubject = ({ category }: TagModel) => category === TagCategory.subject;

/**
 * Has the model give a new note its title, keywords, subject and, for longer texts, a summary. The note counts as
 * finished whatever comes of it, and at the latest when the student's patience ends or the note's page is left: until
 * then it is in no list. Never fails.
 */
export async function finishNote(
  made: NoteModel,
  text: string,
  mode?: PhotoMode,
  left: Promise<unknown> = new Promise(() => {}),
): Promise<void> {
  const answer = askForMetadata(text, mode).catch((error) => log('后台生成笔记元数据失败: ', error));
  const isOverdue = await atMost(patience, Promise.race([answer.then(() => false), left.then(() => true)]), true);
  if (isOverdue) await complete(made, {});
  const metadata = await answer;
  if (!metadata) {
    if (!isOverdue) await complete(made, {});
    return;
  }
  const subject = metadata.subject ? await findOrCreateSubjectTag(metadata.subject) : null;
  const isNewSubject = await complete(made, metadata, subject, isOverdue);
  if (mode === 'solve' && isNewSubject) await updateFlashcardsSubject(made.id!, subject!);
}

async function askForMetadata(text: string, mode?: PhotoMode): Promise<NoteMetadata> {
  const known = registry.find(TagController).subjectTags.map(({ name }) => name);
  const subjects = known.length > 0 ? known : subjectNames;
  // Every document ends with a line break.
  const isLong = text.trimEnd().length >= summaryFrom;
  let prompt: string;
  if (mode) {
    const template = isLong ? 'metadataExtractionWithSummary' : 'metadataExtractionWithoutSummary';
    prompt = NotePromptTemplates[template](text, mode, subjects);
  } else {
    const template = isLong
      ? 'metadataExtractionFromMessagesWithSummary'
      : 'metadataExtractionFromMessagesWithoutSummary';
    prompt = NotePromptTemplates[template](text, subjects);
  }
  const metadata = parseNoteMetadata(await askModel(prompt));
  return mode || isLong ? metadata : { ...metadata, summary: undefined };
}

/**
 * Fills only what still is as it was in the new note, because the student may have been quicker. Answers whether the note
 * got the subject. A note that was finished without one has the default, which counts as none.
 */
async function complete(
  made: NoteModel,
  { title, keywords, summary }: NoteMetadata,
  subject: TagModel | null = null,
  hasDefaultSubject = false,
): Promise<boolean> {
  const notes = registry.find(NoteController);
  if (!(await notes.getNote(made.id!))) {
    log('❌ 无法更新笔记元数据: 笔记不存在');
    return false;
  }
  let takesSubject = false;
  const isStored = await notes.changeNote(made.id!, (stored) => {
    const others = stored.tags.filter(
      (tag) => !(hasDefaultSubject && isSubject(tag) && tag.name === defaultSubjectName),
    );
    takesSubject = subject !== null && !others.some(isSubject);
    return stored.copyWith({
      title: stored.title === made.title ? title : undefined,
      keywords: stored.keywords.length === 0 ? keywords : undefined,
      summary: stored.summary ? undefined : summary,
      tags: takesSubject ? [...others, subject!] : undefined,
      isDraft: false,
      updateTime: clock.now(),
    });
  });
  return isStored && takesSubject;
}

/** The student's own subject of this name, or the nearest usual one. */
async function findOrCreateSubjectTag(subject: string): Promise<TagModel | null> {
  const tags = registry.find(TagController);
  const find = (name: string) => tags.subjectTags.find((tag) => tag.name === name);
  const usual = findClosestSubject(subject);
  return find(subject) ?? find(usual) ?? (await tags.addTag(usual));
}

/** Cards made from the note before it had a subject. */
async function updateFlashcardsSubject(noteId: number, subject: TagModel): Promise<void> {
  const store = registry.find(FlashcardProvider);
  const unsorted = registry.find(TagController).subjectTags.find(({ name }) => name === defaultSubjectName)?.id ?? null;
  const cards = (await store.getNoteFlashcards(noteId)).filter(
    ({ subjectTagId }) => subjectTagId === null || subjectTagId === unsorted,
  );
  if (cards.length === 0) return;
  for (const card of cards) card.subjectTagId = subject.id;
  await store.saveFlashcards(cards);
}
