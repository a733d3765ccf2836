import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteSupplementProvider, type StoredPassage } from '@/data/supplement/note_supplement_provider';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import type { SelectedText } from '@/markdown_text/selected_text';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { type RichTextOperation, richTextToPlain } from '@/models/rich_text';
import { confirm } from '@/widgets/dialogs';
import { type DraftedDocument, documentJoins, type QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { isIdeaDocument } from '../idea_text';
import { deleteSupplement } from '../panel/delete_supplement';
import { SupplementMark } from '../supplement_mark';
import { ideaDrafts } from './idea_drafts';
import { NewIdeaDraft, newIdeaName, quotedBefore } from './new_idea_draft';
import { NoteSupplementController } from './note_supplement_controller';

const atBottom = { position: 'bottom', duration: 4000 } as const;

/** A new idea about a part of a note, or one that is stored. */
export type IdeaPageOptions =
  { noteId: number; selected: SelectedText } | { ideaId: number; passage?: string; isEditing?: boolean };

/** One idea, to read and to write as a document. */
export class IdeaDetailController {
  /** Null for a new idea, and for one that is not there. */
  currentInspiration: InspirationModel | null = null;
  isLoading = false;
  hasFailed = false;
  /** What is being written; null while the idea is only read. */
  draft: Draft<DraftedDocument> | null = null;
  /** New ideas about other parts of the note, which were not saved. The student may go on with one instead. */
  otherDrafts: readonly NewIdeaDraft[] = [];
  readonly #page: PageHandle;
  readonly #options: IdeaPageOptions;
  readonly #store = registry.find(NoteSupplementProvider);
  readonly #supplements = new NoteSupplementController();
  /** The new idea, once it is stored; its student may still be typing. */
  #made: (StoredPassage & { mark: SupplementMark }) | null = null;

  constructor(page: PageHandle, options: IdeaPageOptions) {
    this.#page = page;
    this.#options = options;
    const references = { currentInspiration: observableRef, draft: observableRef, otherDrafts: observableRef };
    makeAutoObservable(this, references, { autoBind: true });
  }

  onInit(): void {
    if ('ideaId' in this.#options) {
      void this.loadInspiration();
    } else {
      const { noteId, selected } = this.#options;
      const earlier = Draft.stored(newIdeaName(noteId, selected));
      this.isLoading = true;
      if (earlier) void earlier.then(() => this._begin(noteId, selected));
      else this._begin(noteId, selected);
    }
  }

  /** Goes on with what was begun about another part of the note. What was typed here is kept for the next time. */
  takeUp(draft: NewIdeaDraft): void {
    // The page closes with the idea that is being stored, and the other one is offered again.
    if (this.draft?.isSaving) return;
    this.draft = draft;
    this.otherDrafts = [];
  }

  get isNew(): boolean {
    return !('ideaId' in this.#options);
  }

  /** What the idea is about, where its own text doesn't say so. */
  get annotatedText(): string {
    return 'ideaId' in this.#options ? (this.#options.passage ?? '') : (this.draft as NewIdeaDraft).selected.text;
  }

  async loadInspiration(): Promise<void> {
    if (!('ideaId' in this.#options)) return;
    const { ideaId, isEditing } = this.#options;
    this.isLoading = true;
    this.hasFailed = false;
    try {
      const idea = await this._read(ideaId);
      runInAction(() => {
        this.currentInspiration = idea;
      });
      if (!idea) navigator.snackbar('提示', '未找到指定的想法', atBottom);
      else if (isEditing) this.toggleEditing();
    } catch (error) {
      log('❌ 加载想法失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    } finally {
      runInAction(() => {
        this.isLoading = false;
      });
    }
  }

  toggleEditing(): void {
    const { currentInspiration: idea } = this;
    if (!idea) return;
    this.draft = this.draft ? null : new Draft(documentDraft(idea), documentOf(idea.content), documentJoins);
  }

  /** A new idea closes the page once it is stored; another one can then be read. */
  async saveInspiration(editor: QuillNoteEditor): Promise<void> {
    // The first tap does what is to be done then.
    const isJoining = editor.draft.isSaving;
    const isSaved = await editor.save(async (document) => {
      if (richTextToPlain(document).trim() === '') {
        navigator.snackbar('提示', '想法内容不能为空', { ...atBottom, duration: 2000 });
        return false;
      }
      const isStored = await this._store(document);
      if (!isStored) navigator.snackbar('保存失败', '保存想法时发生错误', { ...atBottom, tone: 'error' });
      return isStored;
    });
    if (!isSaved || isJoining) return;
    if (this.#made) {
      this.#page.close();
      if (!this.#made.isMarked) this.#made.mark.tellOfMissing();
    } else {
      this.toggleEditing();
    }
  }

  async deleteInspiration(): Promise<void> {
    const { currentInspiration: idea } = this;
    const text = '确定要删除这个想法吗？此操作不可撤销。';
    if (!idea || !(await confirm({ title: '删除想法', text, confirmLabel: '删除', isDangerous: true }))) return;
    if (await deleteSupplement(idea)) {
      this.#page.close();
      navigator.snackbar('提示', '想法已删除', atBottom);
    } else {
      navigator.snackbar('提示', '删除失败，请重试', { ...atBottom, tone: 'error' });
    }
  }

  /** As it is once nothing is being stored any more. */
  private async _read(id: number): Promise<InspirationModel | null> {
    const idea = await this.#store.getInspiration(id);
    const earlier = idea && Draft.stored(documentDraft(idea));
    if (!earlier) return idea;
    await earlier;
    return this.#store.getInspiration(id);
  }

  private async _store(document: readonly RichTextOperation[]): Promise<boolean> {
    const { currentInspiration: idea } = this;
    if (!idea) return this._add(document);
    const content = JSON.stringify(document);
    if (!(await this.#supplements.updateInspirationById(idea.id!, content, this.draft!.name))) return false;
    const stored = await this.#supplements.getInspirationById(idea.id!);
    runInAction(() => {
      this.currentInspiration = stored ?? idea.copyWith({ content });
    });
    return true;
  }

  private _begin(noteId: number, selected: SelectedText): void {
    const draft = new NewIdeaDraft(noteId, selected);
    this.draft = draft;
    this.isLoading = false;
    if (!draft.isRestored) this.otherDrafts = NewIdeaDraft.others(noteId, selected);
  }

  private async _add(document: readonly RichTextOperation[]): Promise<boolean> {
    if ('ideaId' in this.#options) return false;
    const { noteId } = this.#options;
    const { selected, name } = this.draft as NewIdeaDraft;
    const content = JSON.stringify(document);
    const unmarkedContent = JSON.stringify(quotedBefore(selected, document));
    if (this.#made) {
      const { id, isMarked } = this.#made;
      return this.#supplements.updateInspirationById(id, isMarked ? content : unmarkedContent, name);
    }
    const idea = new InspirationModel({ noteId, content, category: InspirationCategory.textFragmentIdea });
    const mark = new SupplementMark(selected, MarkdownOperation.idea);
    const stored = await this.#store.saveMarkedInspiration(idea, mark.write, unmarkedContent, name);
    if (stored) this.#made = { ...stored, mark };
    return stored !== null;
  }
}

export const documentDraft = (idea: InspirationModel) => `${ideaDrafts(idea)}document` as const;

/** Ideas from the input sheet are plain texts. */
const documentOf = (content: string): DraftedDocument => ({
  document: isIdeaDocument(content) ? content : JSON.stringify([{ insert: `${content}\n` }]),
});
