import { askModel, askModelAside, NoAnswer } from '@/ai/ask_model';
import type { Prospect } from '@/ai/failure_texts';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { isSameName } from '@/base/text';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { TagController } from '@/data/tag_controller';
import type { NoteModel } from '@/models/note_model';
import { noteTextForModel } from '@/models/note_text';
import { defaultSubjectName, subjectNames, TagCategory, type TagModel } from '@/models/tag_model';
import type { PhotoMode } from '@/modules/ai_sheets/photo_modes';
import { NoteController } from '../shared/note_controller';
import { letWait, postpone, waitingNote } from '../shared/waiting_note';
import { isLongText, longestFinishing } from './new_note_rules';
import { findClosestSubject, type NoteMetadata, nameOfUnreadable, parseNoteMetadata } from './note_metadata';

const isSubject = ({ category }: TagModel) => category === TagCategory.subject;

/** New notes about which the model is still being asked. */
const beingFinished = new Set<number>();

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
  const noteId = made.id!;
  const answer = askForMetadata(text, mode).catch((error) => {
    log('后台生成笔记元数据失败: ', error);
    postpone(noteId, prospectOf(error));
    return null;
  });
  beingFinished.add(noteId);
  try {
    // Once the note counts as finished, nothing else tells that the model has said nothing about it.
    await letWait(made);
    const isOverdue = await atMost(
      longestFinishing,
      Promise.race([answer.then(() => false), left.then(() => true)]),
      true,
    );
    if (isOverdue) await complete(noteId, null);
    const metadata = await answer;
    if (metadata || !isOverdue) await complete(noteId, metadata);
  } finally {
    beingFinished.delete(noteId);
  }
}

/**
 * The same for a note that still waits for it, without a word to the student. Answers whether the model may be asked
 * about the next one.
 */
export async function finishWaitingNote(noteId: number): Promise<boolean> {
  if (beingFinished.has(noteId)) return true;
  const notes = registry.find(NoteProvider);
  const note = await notes.getNote(noteId);
  const waiting = waitingNote(noteId);
  const { firstTitle, hasSubject } = waiting.initial;
  if (!note || firstTitle === null || (note.title !== firstTitle && hasSubject)) {
    waiting.end();
    return true;
  }
  try {
    const { title, ...others } = await askForMetadata(noteTextForModel(note), undefined, askModelAside);
    // The student has known the note by its first words.
    const metadata = title === nameOfUnreadable ? others : { title, ...others };
    await complete(noteId, metadata, async (id, change, ...drafts) =>
      Boolean(await notes.updateNote(id, change, ...drafts)),
    );
    return true;
  } catch (error) {
    log('⚠️ 笔记仍在等待元数据: ', error);
    const prospect = prospectOf(error);
    postpone(noteId, prospect);
    return prospect === 'hopeless';
  }
}

/** An answer that could not be stored is paid for as well. */
const prospectOf = (error: unknown): Prospect => (error instanceof NoAnswer ? error.prospect : 'open');

async function askForMetadata(text: string, mode?: PhotoMode, ask = askModel): Promise<NoteMetadata> {
  const known = registry.find(TagController).subjectTags.map(({ name }) => name);
  const subjects = known.length > 0 ? known : subjectNames;
  const isLong = isLongText(text);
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
  const metadata = parseNoteMetadata(await ask(prompt));
  return mode || isLong ? metadata : { ...metadata, summary: undefined };
}

/**
 * Fills only what still is as it was in the new note, because the student may have been quicker. Without an answer of the
 * model the note counts as finished, but waits on.
 */
async function complete(
  noteId: number,
  metadata: NoteMetadata | null,
  store = registry.find(NoteController).changeNote,
): Promise<void> {
  if (!(await registry.find(NoteController).getNote(noteId))) {
    log('❌ 无法更新笔记元数据: 笔记不存在');
    return;
  }
  const waiting = waitingNote(noteId);
  const { firstTitle, hasSubject } = waiting.initial;
  const { title, keywords, summary, subject: name } = (firstTitle !== null && metadata) || {};
  const subject = name ? await findOrCreateSubjectTag(name) : null;
  let takesSubject = false;
  const change = (stored: NoteModel) => {
    // A note that was finished without a subject has the default, which counts as none unless the student chose it.
    const tags = hasSubject
      ? stored.tags
      : stored.tags.filter((tag) => !(isSubject(tag) && tag.name === defaultSubjectName));
    takesSubject = subject !== null && !tags.some(isSubject);
    return stored.copyWith({
      title: stored.title === firstTitle ? title : undefined,
      keywords: stored.keywords.length === 0 ? keywords : undefined,
      summary: stored.summary ? undefined : summary,
      tags: takesSubject ? [...tags, subject!] : undefined,
      isDraft: false,
      // What comes late moves nothing in the library.
      updateTime: stored.isDraft ? clock.now() : undefined,
    });
  };
  const isStored = await store(noteId, change, ...(metadata ? [waiting.name] : []));
  if (!metadata) return;
  if (!isStored) {
    postpone(noteId, 'open');
    return;
  }
  waiting.end();
  if (takesSubject) await updateFlashcardsSubject(noteId, subject!);
}

/** The student's own subject of this name, or the nearest usual one. */
async function findOrCreateSubjectTag(subject: string): Promise<TagModel | null> {
  const tags = registry.find(TagController);
  const find = (name: string) => tags.subjectTags.find((tag) => isSameName(tag.name, name));
  const usual = findClosestSubject(subject);
  return find(subject) ?? find(usual) ?? (await tags.addTag(usual));
}

/** Cards made from the note before it had a subject. */
async function updateFlashcardsSubject(noteId: number, subject: TagModel): Promise<void> {
  const unsorted = registry.find(TagController).subjectTags.find(({ name }) => name === defaultSubjectName)?.id ?? null;
  await registry.find(FlashcardProvider).fillSubjectTagForNote(noteId, subject.id!, unsorted);
}
