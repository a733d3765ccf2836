import { makeAutoObservable, observableRef, observableStruct, runInAction } from 'mobx';
import { askModel } from '@/ai/ask_model';
import { plainWords } from '@/ai/plain_words';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { StudentLogin } from '@/ai/student_login';
import { changedFields } from '@/base/changed_fields';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { firstTap } from '@/base/first_tap';
import { Draft, endDrafts } from '@/core/drafts';
import { navigator, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MarkdownDocument } from '@/markdown/marks/markdown_document';
import { followMarks } from '@/markdown_text/marked_text';
import type { NoteModel } from '@/models/note_model';
import { noteTextForModel } from '@/models/note_text';
import type { RichTextOperation } from '@/models/rich_text';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Haptics } from '@/platform/haptics';
import { scrollToPlace } from '@/widgets/screen_places';
import type { NoteController } from '../store/note_controller';
import { keepSubject } from '../store/waiting_note';
import { type EditedNote, editedNoteOf, type NoteTexts, textsOf } from './edited_note';

export interface NotePageArguments {
  noteId: number;
  /** The model is finishing this new note; until then the page shows a placeholder, but not for long. */
  isGeneratingMetadata?: boolean;
}

const longestPlaceholder = 30_000;

/**
 * One open page of a note. It shows the note as it is stored, whoever changes it, and holds what the student edits
 * apart from it: a field that the student left alone follows the stored note and is never written back.
 */
export class NoteDetailController {
  note: NoteModel | null = null;
  isLoading = true;
  isGeneratingMetadata: boolean;
  isContentMaximized = false;
  isGeneratingSummary = false;
  /** The element behind the content, before the supplements. */
  readonly contentEnd: { current: HTMLDivElement | null } = { current: null };
  /** The unsaved texts of edit mode. */
  draft: Draft<NoteTexts> | null = null;
  private _edited: EditedNote | null = null;
  readonly #saving = firstTap();
  readonly #noteId: number | undefined;
  readonly #page: PageOf<'/note'>;
  readonly #cleanups = new Cleanups();

  constructor(
    readonly noteController: NoteController,
    page: PageOf<'/note'>,
  ) {
    const { noteId, isGeneratingMetadata = false } = page.arguments;
    this.#page = page;
    this.#noteId = noteId;
    this.isGeneratingMetadata = isGeneratingMetadata;
    makeAutoObservable<this, '_edited'>(
      this,
      {
        note: observableStruct,
        draft: observableRef,
        _edited: observableRef,
        noteController: false,
        contentEnd: false,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    if (this.#noteId === undefined) {
      this._leave('没有提供有效的笔记');
      return;
    }
    if (this.isGeneratingMetadata) {
      const placeholder = setTimeout(this._endPlaceholder, longestPlaceholder);
      this.#cleanups.add(() => clearTimeout(placeholder));
    }
    void this.loadNote();
  }

  onClose(): void {
    this._edited = null;
    this.#cleanups.run();
  }

  // --- The note

  get subjectTag(): TagModel | null {
    return this.note?.tags.find(({ category }) => category === TagCategory.subject) ?? null;
  }

  /** Whether a new note of this length gets a summary. */
  get isLongText(): boolean {
    return this.note !== null && noteTextForModel(this.note).trimEnd().length >= 200;
  }

  /** Reads the note and follows it from then on. After a failure it can be called again. */
  async loadNote(): Promise<void> {
    this.isLoading = true;
    try {
      const note = await this.noteController.noteProvider.getNote(this.#noteId!);
      if (!this.#page.isOpen) return;
      if (!note) {
        this._leave('找不到笔记');
        return;
      }
      this._hold(note);
      this._follow(note.id!);
    } catch (error) {
      tellFailure('错误', '加载笔记失败: ', error);
    }
    runInAction(() => {
      this.isLoading = false;
    });
  }

  toggleContentMaximized(): void {
    this.isContentMaximized = !this.isContentMaximized;
  }

  /** Shows where the content ends and the supplements begin. */
  scrollToContentBottom(): void {
    const { current } = this.contentEnd;
    if (!current) return;
    void scrollToPlace(current, { glides: true });
    registry.find(Haptics).tap('selection');
  }

  // --- Edit mode. Editors show exactly these values, also when one changes that the student has not touched.

  get isEditing(): boolean {
    return this._edited !== null;
  }

  get editedTitle(): string {
    return this._edited?.title ?? '';
  }

  /** Markdown, or the document of a rich-text note as it is stored. */
  get editedContent(): string {
    return this._edited?.content ?? '';
  }

  get editedSummary(): string {
    return this._edited?.summary ?? '';
  }

  get editedKeywords(): readonly string[] {
    return this._edited?.keywords ?? [];
  }

  get editedTags(): readonly TagModel[] {
    return this._edited?.tags ?? [];
  }

  /** Opens edit mode, or saves and leaves it. */
  toggleEditingMode(): void {
    if (this.isEditing) {
      void this.saveChanges();
    } else if (this.note) {
      this._endPlaceholder();
      this.draft = new Draft(`${this.draftNames}texts`, textsOf(this.note));
      this._edited = { ...editedNoteOf(this.note), ...this.draft.initial };
    }
  }

  /** How the names of all drafts of this note's edit mode begin. */
  get draftNames(): string {
    return `note/${this.#noteId}/edit/`;
  }

  /** What is written in the page for rich text. */
  get documentDraft(): string {
    return `${this.draftNames}text`;
  }

  /** Shows other texts in the editors, as the notice about unsaved ones offers them. */
  showTexts(texts: NoteTexts): void {
    if (this._edited) this._edited = { ...this._edited, ...texts };
  }

  cancelEditing(): void {
    this._edited = null;
    endDrafts(this.draftNames);
    navigator.snackbar('已取消', '放弃所有修改', { position: 'bottom', duration: 1000 });
  }

  /**
   * Stores what the student changed and leaves edit mode. Answers whether it is stored; after a failure, which has been
   * shown, everything typed is still there. The texts of further drafts are among it.
   */
  async saveChanges(...drafts: string[]): Promise<boolean> {
    if (!this._edited) return false;
    const isSaved = await this.#saving(async () => {
      // The student may go on typing while the note is being stored.
      while (this._edited && Object.keys(changedFields(this.note!, this._edited)).length > 0) {
        if (!(await this._store(this._edited, drafts))) return false;
      }
      this.draft?.end();
      runInAction(() => {
        this._edited = null;
      });
      return true;
    });
    return isSaved ?? false;
  }

  /** What the rich-text editor hands back; answers as `saveChanges` does. */
  saveDocument(document: readonly RichTextOperation[]): Promise<boolean> {
    this.updateContent(JSON.stringify(document));
    return this.saveChanges(this.documentDraft);
  }

  updateTitle(title: string): void {
    this._edit({ title });
  }

  updateSummary(summary: string | null): void {
    this._edit({ summary: summary || null });
  }

  updateContent(content: string): void {
    this._edit({ content });
  }

  addKeyword(keyword: string): void {
    if (keyword === '' || this.editedKeywords.includes(keyword)) return;
    this._edit({ keywords: [...this.editedKeywords, keyword] });
  }

  removeKeyword(keyword: string): void {
    this._edit({ keywords: this.editedKeywords.filter((other) => other !== keyword) });
  }

  addTag(tag: TagModel): void {
    if (this.editedTags.some(({ id }) => id === tag.id)) return;
    this._edit({ tags: [...this.editedTags, tag] });
  }

  removeTag(tag: TagModel): void {
    this._edit({ tags: this.editedTags.filter(({ id }) => id !== tag.id) });
  }

  /** Has the stored text summed up. When edit mode has ended meanwhile, the summary is stored by itself. */
  async generateSummary(): Promise<void> {
    const { note } = this;
    if (!note || this.isGeneratingSummary) return;
    const text = noteTextForModel(note);
    if (text.trim() === '') {
      navigator.snackbar('无法生成摘要', '笔记内容为空，请先添加内容', { position: 'bottom' });
      return;
    }
    if (!(await registry.find(StudentLogin).checkPermission(true))) return;
    runInAction(() => {
      this.isGeneratingSummary = true;
    });
    try {
      const summary = plainWords(await askModel(NotePromptTemplates.generateSummaryPrompt(text)));
      if (this.isEditing) this.updateSummary(summary);
      else await this._change(note.id!, { summary });
    } catch (error) {
      tellFailure('摘要生成失败', '请稍后重试: ', error, { position: 'bottom' });
    } finally {
      runInAction(() => {
        this.isGeneratingSummary = false;
      });
    }
  }

  // --- Inside

  private _follow(noteId: number): void {
    this.#cleanups.add(
      this.noteController.onNote(noteId).subscribe((note) => {
        if (note) this._hold(note);
        else this.#page.close();
      }),
    );
    // A mark is announced sooner than the store can be read again.
    this.#cleanups.add(
      MarkdownDocument.onContentUpdated.subscribe((updates) => {
        const content = updates.get(noteId);
        if (content !== undefined && this.note) this._hold(this.note.copyWith({ content }));
      }),
    );
  }

  /** Shows the stored note. What the student changed since `before` stays as it was typed. */
  private _hold(note: NoteModel, before: EditedNote | null = this.note): void {
    if (this._edited && before) {
      const changes = changedFields(before, this._edited);
      // An answer that is stored meanwhile writes its mark into the note.
      const isMarked = changes.content !== undefined && note.content !== before.content;
      const content = isMarked && { content: followMarks(changes.content!, before.content, note.content) };
      this._edited = { ...editedNoteOf(note), ...changes, ...content };
    }
    this.note = note;
    if (this.draft) this.draft.stored = textsOf(note);
    if (!note.isDraft) this._endPlaceholder();
  }

  private _edit(change: Partial<EditedNote>): void {
    if (!this._edited) return;
    const edited = { ...this._edited, ...change };
    this._edited = edited;
    this.draft?.keep(() => textsOf(edited));
  }

  private async _store(edited: EditedNote, drafts: readonly string[]): Promise<boolean> {
    const note = this.note!;
    const noteId = note.id!;
    const before = this.subjectTag;
    const changes = changedFields(note, edited);
    if (!(await this._change(noteId, changes, this.draft!.name, ...drafts))) return false;
    // Read again, because the store settles the subject by rules of its own.
    this._hold((await this.noteController.getNote(noteId)) ?? note.copyWith(changes), edited);
    const { subjectTag } = this;
    if (subjectTag && !subjectTag.equals(before)) {
      keepSubject(noteId);
      await registry.find(FlashcardProvider).updateFlashcardsSubjectTagForNote(noteId, subjectTag.id!);
    }
    return true;
  }

  private _change(noteId: number, changes: Partial<EditedNote>, ...drafts: string[]): Promise<boolean> {
    const change = (stored: NoteModel) => stored.copyWith({ ...changes, updateTime: clock.now() });
    return this.noteController.changeNote(noteId, change, ...drafts);
  }

  private _endPlaceholder(): void {
    this.isGeneratingMetadata = false;
  }

  private _leave(message: string): void {
    this.#page.close();
    navigator.snackbar('错误', message, { tone: 'error' });
  }
}
