import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import { markedText } from '@/markdown_text/passage_mark';
import type { SelectedText } from '@/markdown_text/selected_text';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { type RichTextOperation, richTextToPlain } from '@/models/rich_text';
import { confirm } from '@/widgets/dialogs';
import { type DraftedDocument, documentJoins, type QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { isIdeaDocument } from '../idea_text';
import { deleteSupplement } from '../panel/delete_supplement';
import { tellOfMissingMark } from '../store_answer';
import { ideaDrafts } from './idea_drafts';
import { NewIdeaDraft } from './new_idea_draft';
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
  /** What is being written; null while the idea is only read. */
  draft: Draft<DraftedDocument> | null = null;
  /** New ideas about other parts of the note, which were not saved. The student may go on with one instead. */
  otherDrafts: readonly NewIdeaDraft[] = [];
  readonly #page: PageHandle;
  readonly #options: IdeaPageOptions;
  readonly #store = registry.find(NoteSupplementProvider);
  readonly #supplements = new NoteSupplementController();

  constructor(page: PageHandle, options: IdeaPageOptions) {
    this.#page = page;
    this.#options = options;
    const references = { currentInspiration: observableRef, draft: observableRef, otherDrafts: observableRef };
    makeAutoObservable(this, references, { autoBind: true });
  }

  onInit(): void {
    if ('ideaId' in this.#options) {
      void this.loadInspiration(this.#options.ideaId, this.#options.isEditing);
    } else {
      const { noteId, selected } = this.#options;
      this.draft = new NewIdeaDraft(noteId, selected);
      if (!this.draft.isRestored) this.otherDrafts = NewIdeaDraft.others(noteId, selected);
    }
  }

  /** Goes on with what was begun about another part of the note. What was typed here is kept for the next time. */
  takeUp(draft: NewIdeaDraft): void {
    this.draft = draft;
    this.otherDrafts = [];
  }

  get isNew(): boolean {
    return !('ideaId' in this.#options);
  }

  /** Empty where the idea itself begins with the words that it is about. */
  get annotatedText(): string {
    if ('ideaId' in this.#options) return this.#options.passage ?? '';
    const { selected } = this.draft as NewIdeaDraft;
    return selected.passage ? selected.text : '';
  }

  async loadInspiration(id: number, isEditing = false): Promise<void> {
    this.isLoading = true;
    const idea = await this.#store.getInspiration(id);
    runInAction(() => {
      this.currentInspiration = idea;
      this.isLoading = false;
    });
    if (!idea) navigator.snackbar('提示', '未找到指定的想法', atBottom);
    else if (isEditing) this.toggleEditing();
  }

  toggleEditing(): void {
    const { currentInspiration: idea } = this;
    if (!idea) return;
    this.draft = this.draft ? null : new Draft(documentDraft(idea), documentOf(idea.content), documentJoins);
  }

  /** A new idea closes the page once it is stored; another one can then be read. */
  async saveInspiration(editor: QuillNoteEditor): Promise<void> {
    await editor.save(async (document) => {
      const isEmpty = document.length === 1 && document[0]!.insert === '\n';
      if (isEmpty || (this.isNew && isUnchanged(document, this.draft!))) {
        navigator.snackbar('提示', '想法内容不能为空', { ...atBottom, duration: 2000 });
        return false;
      }
      const isStored = await this._store(document);
      if (!isStored) navigator.snackbar('保存失败', '保存想法时发生错误', { ...atBottom, tone: 'error' });
      return isStored;
    });
  }

  async deleteInspiration(): Promise<void> {
    const { currentInspiration: idea } = this;
    const text = '确定要删除这个想法吗？此操作不可撤销。';
    if (!idea || !(await confirm({ title: '删除想法', text, confirmLabel: '删除', isDangerous: true }))) return;
    if (await deleteSupplement(idea, this.#page)) {
      this.#page.close();
      navigator.snackbar('提示', '想法已删除', atBottom);
    } else {
      navigator.snackbar('提示', '删除失败，请重试', { ...atBottom, tone: 'error' });
    }
  }

  private async _store(document: readonly RichTextOperation[]): Promise<boolean> {
    const content = JSON.stringify(document);
    const { currentInspiration: idea } = this;
    if (!idea) return this._add(content);
    if (!(await this.#supplements.updateInspirationById(idea.id!, content, this.draft!.name))) return false;
    const stored = await this.#supplements.getInspirationById(idea.id!);
    runInAction(() => {
      this.currentInspiration = stored ?? idea.copyWith({ content });
    });
    this.toggleEditing();
    return true;
  }

  private async _add(content: string): Promise<boolean> {
    if ('ideaId' in this.#options) return false;
    const { noteId } = this.#options;
    const { selected, name } = this.draft as NewIdeaDraft;
    const category = InspirationCategory.textFragmentIdea;
    const stored = await this.#store.saveMarkedInspiration(
      new InspirationModel({ noteId, content, category }),
      (markdown, id) => markedText(markdown, selected, MarkdownOperation.idea, `idea-${id}`),
      name,
    );
    if (!stored) return false;
    this.#page.close();
    if (!stored.isMarked) tellOfMissingMark();
    return true;
  }
}

export const documentDraft = (idea: InspirationModel) => `${ideaDrafts(idea)}document` as const;

/** Ideas from the input sheet are plain texts. */
const documentOf = (content: string): DraftedDocument => ({
  document: isIdeaDocument(content) ? content : JSON.stringify([{ insert: `${content}\n` }]),
});

/** Whether there are no other words in it than those that it began with. */
const isUnchanged = (document: readonly RichTextOperation[], { stored }: Draft<DraftedDocument>): boolean =>
  richTextToPlain(document).trim() === richTextToPlain(stored.document).trim();
