/*
 * Holds the state behind the detail page of one supplement. The record comes with the page
 * arguments or, failing that, is read by its id once onInit runs; if neither gives one, the page
 * closes with a message. The kinds table supplies the reader and the messages for each type.
 * Deleting and editing both close the page with true, while leaving because of an error closes it
 * without a value.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import { navigator, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationModel } from '@/models/inspiration_model';
import { QuestionModel } from '@/models/question_model';
import { confirm } from '@/widgets/dialogs';
import { ideaText } from '../idea_text';
import { openIdeaInput } from '../ideas/idea_input';
import { readQuestion } from '../questions/asked_question';
import { deleteSupplement } from './delete_supplement';
import type { SupplementCardType, SupplementRecord } from './supplement_item';

/** The record under the name of its kind or, where the caller doesn't hold it, its id. */
export interface SupplementDetailArguments extends Partial<Record<SupplementCardType, SupplementRecord>> {
  type: SupplementCardType;
  /**
   * Used only when the record itself isn't passed. With neither of them, the page closes as if
   * nothing had been found.
   */
  id?: number;
}

interface Kind {
  missing: string;
  deleted: string;
  /**
   * Null means that there is no such record; a rejection is reported as a failed load instead.
   */
  read: (id: number) => Promise<SupplementRecord | null>;
}

/**
 * Looked up at each call, so that the table below can be built on import, before any provider is
 * registered.
 */
const store = () => registry.find(NoteSupplementProvider);

const kinds: Record<SupplementCardType, Kind> = {
  inspiration: { missing: '找不到指定的想法', deleted: '想法已删除', read: (id) => store().getInspiration(id) },
  question: { missing: '找不到指定的问题', deleted: '问题已删除', read: (id) => store().getQuestion(id) },
  flashcard: {
    missing: '找不到指定的闪卡',
    deleted: '题卡已删除',
    read: (id) => registry.find(FlashcardProvider).getFlashcard(id),
  },
  imageContent: {
    missing: '找不到指定的图片内容',
    deleted: '图片内容已删除',
    read: (id) => store().getImageContent(id),
  },
};

/** One supplement in full. */
export class SupplementDetailController {
  /**
   * Null until a load has succeeded; the view shows its loading state meanwhile.
   */
  data: SupplementRecord | null = null;
  readonly contentType: SupplementCardType;
  readonly #page: PageOf<'/supplement-detail'>;

  constructor(page: PageOf<'/supplement-detail'>) {
    this.#page = page;
    this.contentType = page.arguments.type;
    this.data = page.arguments[this.contentType] ?? null;
    // With observableRef, MobX notices when the record is replaced, not when a field inside it
    // changes. The type never changes and needs no tracking. autoBind lets the view take the
    // methods off the controller and pass them on as handlers.
    makeAutoObservable(this, { data: observableRef, contentType: false }, { autoBind: true });
  }

  onInit(): void {
    // The argument may hold anything at run time. This check has to come first, as _load takes its
    // reader out of kinds and would throw on an unknown type.
    if (!(this.contentType in kinds)) this._leave('未知的内容类型');
    else if (!this.data) void this._load();
  }

  /**
   * Counts UTF-16 units, including the line break that joins two parts: a flashcard with question
   * 'q' and answer 'a' has length 3.
   */
  get contentLength(): number {
    return this.data ? textOf(this.data).length : 0;
  }

  async deleteContent(): Promise<void> {
    const text = '确定要删除这条内容吗？删除后将无法恢复。';
    // While the record is still loading, a tap on delete ends here without a dialog.
    if (!this.data || !(await confirm({ title: '确认删除', text, confirmLabel: '删除', isDangerous: true }))) return;
    if (await deleteSupplement(this.data)) {
      this.#page.close(true);
      navigator.snackbar('操作成功', kinds[this.contentType].deleted, { tone: 'success' });
    } else {
      navigator.snackbar('操作失败', '删除内容失败，请重试', { tone: 'error' });
    }
  }

  editInspiration(): void {
    if (!(this.data instanceof InspirationModel)) return;
    // The page goes first, so that it doesn't stay beneath the input with the record as it was
    // before the edit.
    this.#page.close(true);
    void openIdeaInput({ noteId: this.data.noteId, idea: this.data });
  }

  private async _load(): Promise<void> {
    const { id } = this.#page.arguments;
    const { missing, read } = kinds[this.contentType];
    try {
      const data = id === undefined ? null : await read(id);
      if (!data) this._leave(missing);
      // After the await, the code runs outside the action that MobX wraps around the method, so
      // the change needs an action of its own.
      runInAction(() => {
        this.data = data;
      });
    } catch (error) {
      log('❌ 加载内容详情失败: ', error);
      this._leave('无法加载内容详情');
    }
  }

  private _leave(reason: string): void {
    this.#page.close();
    navigator.snackbar('错误', reason, { tone: 'error' });
  }
}

/**
 * A flashcard is what remains after the three checks. Image content counts the text read from the
 * photo as well as the organised one.
 */
function textOf(data: SupplementRecord): string {
  if (data instanceof InspirationModel) return ideaText(data.content);
  if (data instanceof ImageContentModel) return `${data.ocrText}\n${data.organizedContent}`;
  if (data instanceof QuestionModel) return `${readQuestion(data.question).text}\n${data.answer}`;
  return `${data.question}\n${data.answer}`;
}
