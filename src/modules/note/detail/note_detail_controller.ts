import { makeAutoObservable, observableRef, observableStruct, reaction, runInAction } from 'mobx';
import { askModel, NoAnswer } from '@/ai/ask_model';
import { plainWords } from '@/ai/plain_words';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { StudentLogin } from '@/ai/student_login';
import { changedFields } from '@/base/changed_fields';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { Patience } from '@/base/patience';
import type { DraftName } from '@/core/draft_kinds';
import { carryOver, Draft } from '@/core/drafts';
import { navigator, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { TagController } from '@/data/tag_controller';
import type { NoteModel } from '@/models/note_model';
import { noteTextForModel } from '@/models/note_text';
import type { RichTextOperation } from '@/models/rich_text';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Haptics } from '@/platform/haptics';
import { scrollToPlace } from '@/widgets/screen_places';
import { isLongText, longestFinishing } from '../create/new_note_rules';
import type { NoteController } from '../shared/note_controller';
import { keepSubject } from '../shared/waiting_note';
import {
  type DraftedNote,
  draftedNoteOf,
  type EditedNote,
  editedNoteOf,
  noteJoins,
  restoredNoteOf,
} from './edited_note';

export interface NotePageArguments {
  noteId: number;
  /** The model is finishing this new note; until then the page shows a placeholder, but not for long. */
  isGeneratingMetadata?: boolean;
}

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
  /** What is unsaved in edit mode. */
  draft: Draft<DraftedNote> | null = null;
  private _edited: EditedNote | null = null;
  /** What the store announces meanwhile is read again afterwards. */
  #isStoring = false;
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
      const placeholder = new Patience(longestFinishing, this._endPlaceholder);
      this.#cleanups.add(() => placeholder.end());
    }
    this.#cleanups.add(
      reaction(
        () => navigator.topPage === this.#page,
        (isOnTop) => isOnTop && this._followEditor(),
      ),
    );
    void this.loadNote();
  }

  onClose(): void {
    this.#cleanups.run();
    // What is being saved takes along what was typed since.
    void Promise.resolve(this._stored).finally(this._endEditing);
  }

  // --- The note

  get subjectTag(): TagModel | null {
    return this.note?.tags.find(({ category }) => category === TagCategory.subject) ?? null;
  }

  /** Whether a new note of this length gets a summary. */
  get isLongText(): boolean {
    return this.note !== null && isLongText(noteTextForModel(this.note));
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
    } else if (this._stored) {
      void this._stored.then(() => this.isEditing || this.toggleEditingMode());
    } else if (this.note) {
      this._endPlaceholder();
      this._edited = this._openDraft(this.note);
    }
  }

  /** How the names of all drafts of this note's edit mode begin. */
  get draftNames() {
    return `note/${this.#noteId}/edit/` as const;
  }

  /** What is written in the page for rich text. */
  get documentDraft() {
    return `${this.draftNames}text` as const;
  }

  /** Shows something else in the editors, as the notice about unsaved texts offers it. */
  show(drafted: DraftedNote): void {
    if (this._edited) this._edited = this._restored(drafted);
  }

  /** Gives up what was changed in edit mode, but not what is unsaved in the page for rich text. */
  cancelEditing(): void {
    const { _edited: edited, note, draft } = this;
    if (!edited || !note || !draft || draft.isSaving) return;
    this._edited = null;
    draft.end();
    const isChanged = Object.keys(changedFields(editedNoteOf(note), edited)).length > 0;
    const undo = async () => {
      const now = await this.noteController.getNote(note.id!);
      if (!now) return;
      // The student may have begun to write anew, here or in another page.
      if (this.#page.isOpen) {
        if (!this.isEditing) this.toggleEditingMode();
        this._edit(carryOver(edited, editedNoteOf(note), this._edited!, noteJoins(note)));
      } else {
        const left = new Draft(draft.name, draftedNoteOf(now), noteJoins(note));
        left.keepNow(carryOver(draftedNoteOf(edited), draftedNoteOf(note), left.initial, noteJoins(note)));
        navigator.snackbar('已撤销', '打开这篇笔记就能继续编辑', { position: 'bottom', duration: 2000 });
      }
    };
    const action = isChanged ? { label: '撤销', onTap: () => void undo() } : undefined;
    const isTextLeft = Draft.names(this.documentDraft).length > 0;
    const message = isTextLeft ? '正文里未保存的修改还在' : '放弃所有修改';
    navigator.snackbar('已取消', message, { position: 'bottom', duration: isChanged ? 6000 : 1000, action });
  }

  /**
   * Stores what the student changed and leaves edit mode. Answers whether it is stored; after a failure, which has been
   * shown, everything typed is still there.
   */
  saveChanges(): Promise<boolean> {
    return this._save(async (edited) => {
      const before = editedNoteOf(this.note!);
      const isChanged = Object.keys(changedFields(before, edited)).length > 0;
      return !isChanged || this._store(edited, before, edited, this.draft!.name);
    });
  }

  /**
   * Stores what the editor for rich text hands back, together with all that was changed here. It began with `before`. It
   * may have been opened just as edit mode was left.
   */
  async saveDocument(document: readonly RichTextOperation[], before: string): Promise<boolean> {
    await this._stored;
    const content = JSON.stringify(document);
    let contentBefore = before;
    const store = async (shown: EditedNote, ...drafts: DraftName[]) => {
      const noteBefore = { ...editedNoteOf(this.note!), content: contentBefore };
      const isStored = await this._store({ ...shown, content }, noteBefore, shown, ...drafts, this.documentDraft);
      if (isStored) contentBefore = content;
      return isStored;
    };
    if (!this.isEditing) return store(editedNoteOf(this.note!));
    return this._save((edited) => store(edited, this.draft!.name));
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
    const { summary: before } = this._edited ?? note;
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
      await this._replaceSummary(before, plainWords(await askModel(NotePromptTemplates.generateSummaryPrompt(text))));
    } catch (error) {
      const isLasting = error instanceof NoAnswer && error.prospect === 'hopeless';
      tellFailure('摘要生成失败', isLasting ? '' : '请稍后重试: ', error, { position: 'bottom' });
    } finally {
      runInAction(() => {
        this.isGeneratingSummary = false;
      });
    }
  }

  // --- Inside

  /**
   * The student's own summary can be brought back, and one that was written since the model was asked stays. When edit
   * mode has ended, the summary is stored by itself.
   */
  private async _replaceSummary(before: string | null, summary: string): Promise<void> {
    const { note } = this;
    const isAsked = (now: { summary: string | null }) => (now.summary ?? '') === (before ?? '');
    if (!isAsked(this._edited ?? note!)) {
      navigator.snackbar('摘要已生成', '您刚写的摘要已保留', { position: 'bottom' });
      return;
    }
    if (this.isEditing) this.updateSummary(summary);
    else if (!(await this._change(note!.id!, (now) => (isAsked(now) ? { summary } : {})))) return;
    if (!before || before === summary) return;
    const undo = () => {
      if (!this.isEditing) void this._change(note!.id!, (now) => (now.summary === summary ? { summary: before } : {}));
      else if (this.editedSummary === summary) this.updateSummary(before);
    };
    const action = { label: '撤销', onTap: undo };
    navigator.snackbar('摘要已生成', '原来的摘要已被替换', { position: 'bottom', duration: 6000, action });
  }

  private _follow(noteId: number): void {
    this.#cleanups.add(
      this.noteController.onNote(noteId).subscribe((note) => {
        if (!note) this.#page.close();
        else if (!this.#isStoring) this._hold(note);
      }),
    );
  }

  /** Shows the stored note. What the student changed since `before` is carried over to it. */
  private _hold(note: NoteModel, before: EditedNote | null = this.note): void {
    if (this._edited && before) {
      this._edited = carryOver(this._edited, editedNoteOf(before), editedNoteOf(note), noteJoins(note));
      this.draft?.follow(draftedNoteOf(note), draftedNoteOf(this._edited));
    }
    this.note = note;
    if (!note.isDraft) this._endPlaceholder();
  }

  private _edit(change: Partial<EditedNote>): void {
    if (!this._edited) return;
    const edited = { ...this._edited, ...change };
    this._edited = edited;
    this.draft?.keep(() => draftedNoteOf(edited));
  }

  /** Gives what the editors show. */
  private _openDraft(note: NoteModel): EditedNote {
    this.draft = new Draft(`${this.draftNames}texts`, draftedNoteOf(note), noteJoins(note));
    return this._restored(this.draft.initial);
  }

  private _restored(drafted: DraftedNote): EditedNote {
    return restoredNoteOf(drafted, [...this.note!.tags, ...registry.find(TagController).allTags]);
  }

  /** Done when this note's edit mode is stored, in whichever page; undefined when it isn't being stored. */
  private get _stored(): Promise<void> | undefined {
    return Draft.stored(`${this.draftNames}texts`);
  }

  /** Leaves edit mode once all is stored, also what is typed meanwhile. */
  private async _save(store: (edited: EditedNote) => Promise<boolean>): Promise<boolean> {
    const { draft } = this;
    if (!this._edited || !draft) return false;
    const isStored = await draft.save(
      () => draftedNoteOf(this._edited!),
      () => store(this._edited!),
    );
    // What was written in the page for rich text may have waited for this.
    if (isStored && !draft.isSaving) this._endEditing();
    return isStored;
  }

  /** The same note may have been edited in a page above this one. */
  private _followEditor(): void {
    if (this._edited && this.draft?.isOvertaken) {
      this._edited = this._openDraft(this.note!);
    }
  }

  private _endEditing(): void {
    this._edited = null;
  }

  /** Stores what the student has changed since `before`, while the editors show `shown`. */
  private async _store(edited: EditedNote, before: EditedNote, shown: EditedNote, ...drafts: DraftName[]) {
    const note = this.note!;
    const noteId = note.id!;
    const { subjectTag: subjectBefore } = this;
    let stored = edited;
    const change = (now: NoteModel) => {
      stored = carryOver(edited, before, editedNoteOf(now), noteJoins(now));
      return changedFields(editedNoteOf(now), stored);
    };
    this.#isStoring = true;
    const isStored = await this._change(noteId, change, ...drafts);
    // Read again, because the store settles the subject by rules of its own.
    const now = (await this.noteController.getNote(noteId)) ?? (isStored ? note.copyWith(stored) : note);
    this.#isStoring = false;
    this._hold(now, isStored ? shown : note);
    if (!isStored) return false;
    const { subjectTag } = this;
    if (subjectTag && !subjectTag.equals(subjectBefore)) {
      keepSubject(noteId);
      await registry.find(FlashcardProvider).updateFlashcardsSubjectTagForNote(noteId, subjectTag.id!);
    }
    return true;
  }

  private _change(noteId: number, changesOf: (stored: NoteModel) => Partial<EditedNote>, ...drafts: DraftName[]) {
    const change = (stored: NoteModel) => stored.copyWith({ ...changesOf(stored), updateTime: clock.now() });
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
