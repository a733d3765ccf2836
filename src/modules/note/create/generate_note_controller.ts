import mime from 'mime/lite';
import { plainWords } from '@/ai/plain_words';
import { clock } from '@/base/clock';
import { firstTap } from '@/base/first_tap';
import { cutText } from '@/base/text';
import type { DraftName } from '@/core/draft_kinds';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { type ChatMessage, ImageFileAttachment } from '@/models/chat_message';
import { NoteAttachmentModel, noteAttachmentRoot } from '@/models/note_attachment_model';
import { type NoteFields, NoteFormat, NoteModel } from '@/models/note_model';
import { noteTextForModel } from '@/models/note_text';
import type { RichTextOperation } from '@/models/rich_text';
import { askAboutPhoto, type PhotoQuestion, reopenPhotoAnswer } from '@/modules/ai_sheets/ask_about_photo';
import { type PhotoMode, photoModes, photoPrompt } from '@/modules/ai_sheets/photo_modes';
import type { UnsavedPhotoAnswer } from '@/modules/ai_sheets/unsaved_answers';
import type { PhotoSource } from '@/platform/photo_picker';
import type { NotePageArguments } from '../detail/note_detail_controller';
import { NoteController } from '../shared/note_controller';
import { ChatTranscript, markdownOf } from './chat_transcript';
import { finishNote } from './finish_note';

const titleLength = 20;

type NewNote = Pick<NoteFields, 'title' | 'content' | 'format' | 'directAttachments'>;

/**
 * Makes notes of photos, typed text and chat messages. Each is stored before anything else happens, then shown while
 * the model finishes it.
 */
export class GenerateNoteController {
  static readonly lives = 'always';
  readonly #makingChatNote = firstTap();

  /** Done when the image sheet is open, or there is none. */
  handleImageCapture(source: PhotoSource, mode: PhotoMode): Promise<void> {
    return askAboutPhoto(source, this.#questionFor(mode));
  }

  reopenAnswer(answer: UnsavedPhotoAnswer): void {
    reopenPhotoAnswer(this.#questionFor(answer.initial.mode), answer);
  }

  #questionFor(mode: PhotoMode): PhotoQuestion {
    const isSolving = mode === 'solve';
    return {
      mode,
      place: '',
      reopen: (answer) => this.reopenAnswer(answer),
      crop: photoModes[mode].crop,
      imageSheet: {
        title: isSolving ? '解题分析' : '内容整理',
        confirmText: photoModes[mode].confirmText,
        showPromptInput: true,
      },
      prompt: (context) => photoPrompt(mode, context),
      answerSheet: {
        title: isSolving ? '题目解析' : '内容整理',
        statusText: '分析中...',
        emptyResultText: '未能获取分析结果，请重试。',
        timeoutText: '分析超时，请重试...',
        errorPrefix: '分析过程中出错',
        buttonText: '生成笔记',
        completedStatusText: '分析完成，可生成笔记',
      },
      onConfirm: (answer, photos, draft) => this.#savePhotoNote(answer, mode, photos, draft),
    };
  }

  /**
   * Stores a typed note, or a longer text of the one that was `made` of it a moment ago. Gives the note, which is still to
   * be finished; without one the student has been told why.
   */
  async handleTextNote(
    plainText: string,
    document: readonly RichTextOperation[],
    { made, draft }: { made?: NoteModel | null; draft?: DraftName } = {},
  ): Promise<NoteModel | null> {
    if (plainText.trim() === '') {
      navigator.snackbar('提示', '笔记内容不能为空', { position: 'bottom' });
      return null;
    }
    // Formulas are no text that a title could show.
    const words = plainText.replaceAll('\uFFFC', '');
    const title = words.trim() === '' ? '未命名笔记' : titleOf(words);
    const content = JSON.stringify(document);
    const drafts = draft === undefined ? [] : [draft];
    if (!made) return this.#store({ title, content, format: NoteFormat.richText }, ...drafts);
    const change = (stored: NoteModel) => stored.copyWith({ title, content });
    const isChanged = await registry.find(NoteController).changeNote(made.id!, change, ...drafts);
    return isChanged ? change(made) : null;
  }

  /** Leads to a new note, if its student still waits for it, and has the model finish it. */
  finish(note: NoteModel, { isAwaited = true, mode }: { isAwaited?: boolean; mode?: PhotoMode } = {}): void {
    const shown: NotePageArguments = { noteId: note.id!, isGeneratingMetadata: true };
    const left = isAwaited ? navigator.toNamed('/note', { arguments: shown }).result : Promise.resolve();
    void finishNote(note, noteTextForModel(note), mode, left);
  }

  /**
   * Answers whether the note was stored and opened; the student has been told why not. One note is made at a time: what
   * impatient fingers ask for meanwhile is not.
   */
  async createNoteFromChatMessages(
    messages: readonly ChatMessage[],
    { initialTitle = '' }: { initialTitle?: string } = {},
  ): Promise<boolean> {
    if (messages.length === 0) {
      navigator.snackbar('错误', '保存笔记失败: 没有可保存的消息', { tone: 'error' });
      return false;
    }
    return (await this.#makingChatNote(() => this.#saveChatNote(messages, initialTitle))) ?? false;
  }

  async #saveChatNote(messages: readonly ChatMessage[], initialTitle: string): Promise<boolean> {
    const transcript = new ChatTranscript();
    for (const message of messages) transcript.appendMessage(message);
    const content = transcript.toString();
    const title = initialTitle || titleOf(plainWords(markdownOf(messages[0]!))) || '来自对话的笔记';
    const photos = (await registry.find(DbHistoryProvider).withBytes(messages)).flatMap(({ id, attachments }) =>
      attachments
        .filter((attachment) => attachment instanceof ImageFileAttachment)
        .map(({ name, mimeType, data }) => newAttachment({ name, mimeType, data, originalRef: id })),
    );
    const directAttachments = photos.filter(({ data }) => data!.length > 0);
    const isSaved = await this.#create({ title, content, format: NoteFormat.markdown, directAttachments });
    if (isSaved && directAttachments.length < photos.length) {
      navigator.snackbar('错误', '保存图片失败：图片已丢失', { position: 'bottom', tone: 'error' });
    }
    return isSaved;
  }

  #savePhotoNote(content: string, mode: PhotoMode, photos: readonly string[], draft: DraftName): Promise<boolean> {
    const title = mode === 'solve' ? '解题分析笔记' : '内容整理笔记';
    const directAttachments = photos.map((path) => {
      const mimeType = mime.getType(path) ?? 'image/jpeg';
      const attachment = newAttachment({ name: path.split('/').at(-1)!, mimeType, originalRef: path });
      const [, storedPath] = path.split(`${noteAttachmentRoot}/`);
      return storedPath ? attachment.copyWithStorageInfo(storedPath) : attachment;
    });
    return this.#create({ title, content, format: NoteFormat.markdown, directAttachments }, mode, draft);
  }

  /** The note is shown above the page or sheet from which it was asked for, and above no other. */
  async #create(fields: NewNote, mode?: PhotoMode, ...drafts: DraftName[]): Promise<boolean> {
    const { top } = navigator;
    const note = await this.#store(fields, ...drafts);
    if (note) this.finish(note, { mode, isAwaited: navigator.top === top });
    return note !== null;
  }

  async #store(fields: NewNote, ...drafts: DraftName[]): Promise<NoteModel | null> {
    const now = clock.now();
    const note = new NoteModel({ ...fields, createTime: now, updateTime: now, isDraft: true });
    const id = await registry.find(NoteController).saveNoteWithAttachments(note, ...drafts);
    return id === null ? null : new NoteModel({ ...note, id });
  }
}

const titleOf = (text: string) => cutText(text, titleLength, '...');

type NewAttachment = Pick<NoteAttachmentModel, 'name' | 'mimeType' | 'originalRef'> & { data?: Uint8Array };

/** The store gives it its note. */
const newAttachment = (fields: NewAttachment) => new NoteAttachmentModel({ ...fields, noteId: 0 });
