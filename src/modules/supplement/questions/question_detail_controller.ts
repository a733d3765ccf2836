import { makeAutoObservable, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { firstTap } from '@/base/first_tap';
import { log } from '@/base/log';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import type { QuestionModel } from '@/models/question_model';
import { confirm } from '@/widgets/dialogs';
import { deleteSupplement } from '../panel/delete_supplement';
import { askAboutNote } from './ask_about_note';
import { readQuestion } from './asked_question';

const atBottom = { position: 'bottom', duration: 4000 } as const;
const failure = ['提示', '删除失败，请重试', { ...atBottom, tone: 'error' }] as const;

/** A question that is marked in its note, with all that was asked on in its thread. Both follow their store. */
export class QuestionDetailController {
  question: QuestionModel | null = null;
  childQuestions: readonly QuestionModel[] = [];
  isLoading = true;
  hasFailed = false;
  /** The place of the shown group. It stays also when its last question is deleted. */
  selectedTemplateIndex = 0;
  readonly #asking = firstTap();
  readonly #page: PageHandle;
  readonly #store = registry.find(NoteSupplementProvider);
  readonly #cleanups = new Cleanups();
  readonly #markedText: string;

  /** The marked text may reach further than what was asked about. */
  constructor(
    page: PageHandle,
    readonly questionId: number,
    markedText: string,
  ) {
    this.#page = page;
    this.#markedText = markedText;
    makeAutoObservable(this, { questionId: false }, { autoBind: true });
  }

  /** What the question is about. */
  get markedText(): string {
    return (this.question && readQuestion(this.question.question).passage) || this.#markedText;
  }

  onInit(): void {
    const read = () => Promise.all([this.#store.getQuestion(this.questionId), this._readFollowUps()]);
    const following = this.#store.createUpdateStream(read, this._fail).subscribe((thread) => this._show(...thread));
    this.#cleanups.add(() => following.unsubscribe());
  }

  onClose(): void {
    this.#cleanups.run();
  }

  readAgain(): void {
    this.#store.triggerUpdate();
  }

  /** The follow-ups by the template that they were asked with, each group where its first one stands. */
  get childQuestionsByTemplate(): ReadonlyMap<string, readonly QuestionModel[]> {
    const groups = new Map<string, QuestionModel[]>();
    for (const question of this.childQuestions) {
      const template = question.questionTemplate || 'unknown';
      const group = groups.get(template);
      if (group) group.push(question);
      else groups.set(template, [question]);
    }
    return groups;
  }

  selectTemplate(index: number): void {
    this.selectedTemplateIndex = index;
  }

  /** Lets the student ask on about the passage, and shows the answer once it is stored. */
  async askOn(): Promise<void> {
    if (!this.question) return;
    const { noteId } = this.question;
    const onStored = (id: number) => void this._showGroupOf(id);
    await this.#asking(() => askAboutNote({ noteId, passage: this.markedText, parentId: this.questionId, onStored }));
  }

  async deleteQuestion(): Promise<void> {
    if (!this.question) return;
    const count = this.childQuestions.length;
    const consequence =
      count > 0 ? `\n\n⚠️ 此问题及其关联的 ${count} 个子问题都将被删除，文本标记也会被移除。` : '文本标记也会被移除。';
    const text = `确定要删除这个问题吗？${consequence}\n\n此操作无法撤销。`;
    if (!(await confirm({ title: '确认删除', text, confirmLabel: '删除', isDangerous: true }))) return;
    const progress = navigator.snackbar('提示', '正在删除问题...', { ...atBottom, duration: 1000 });
    if (await deleteSupplement(this.question, { withFollowUps: true })) {
      this.#page.close();
    } else {
      progress.close();
      navigator.snackbar(...failure);
    }
  }

  async deleteChildQuestion(id: number): Promise<void> {
    const text = '确定要删除这个追问吗？此操作无法撤销。';
    if (!(await confirm({ title: '确认删除', text, confirmLabel: '删除', isDangerous: true }))) return;
    if (!(await this.#store.deleteQuestion(id))) navigator.snackbar(...failure);
  }

  /** Those of before stay when they can't be read. The question itself is there all the same. */
  private async _readFollowUps(): Promise<readonly QuestionModel[]> {
    try {
      return await this.#store.getFollowUpQuestions(this.questionId);
    } catch (error) {
      log('❌ 读取追问失败: ', error);
      return this.childQuestions;
    }
  }

  private async _showGroupOf(id: number): Promise<void> {
    const place = () =>
      [...this.childQuestionsByTemplate.values()].findIndex((group) => group.some((question) => question.id === id));
    await when(() => place() >= 0);
    this.selectTemplate(place());
  }

  private _fail(): void {
    this.hasFailed = true;
  }

  private _show(question: QuestionModel | null, childQuestions: readonly QuestionModel[]): void {
    runInAction(() => {
      this.isLoading = false;
      this.hasFailed = false;
      // What is being deleted stays in sight until its page has closed.
      if (!question && this.question) return;
      this.question = question;
      this.childQuestions = childQuestions;
    });
  }
}
