import { makeAutoObservable, observableRef } from 'mobx';
import { log } from '@/base/log';
import { isSameName } from '@/base/text';
import { registry } from '@/core/registry';
import { TagController } from '@/data/tag_controller';
import type { ScoreModel } from '@/models/score_model';
import type { TagModel } from '@/models/tag_model';
import { Preferences } from '@/platform/preferences';
import { ScoreController } from './score_controller';

const orderKey = 'grade_subject_order';
const fullScoresKey = 'grade_full_score_map';

const step = 5;
const highestFullScore = 150;
const mainSubjects = ['语文', '数学', '英语'];

const defaultFullScore = ({ name }: TagModel) => (mainSubjects.includes(name) ? 150 : 100);

/** What the student has settled for the grade book: the order of subjects, their full scores, and who may look. */
export class GradeToolController {
  static readonly lives = 'always';
  /** Shows scores as "***". On at each start: somebody may look over the student's shoulder. */
  isPrivacyMode = true;
  /** Ids of subjects. Those that it doesn't name follow. */
  subjectOrder: readonly number[] = [];
  /** By the subject's id. */
  fullScoresMap: ReadonlyMap<number, number> = new Map();
  readonly #scores: ScoreController;
  readonly #tags = registry.find(TagController);
  readonly #preferences = registry.find(Preferences);

  constructor(scores = registry.find(ScoreController)) {
    this.#scores = scores;
    this._loadPreferences();
    makeAutoObservable(this, { subjectOrder: observableRef, fullScoresMap: observableRef }, { autoBind: true });
  }

  togglePrivacyMode(): void {
    this.isPrivacyMode = !this.isPrivacyMode;
  }

  // --- Subjects

  /** All subjects in the student's order. */
  get sortedSubjects(): readonly TagModel[] {
    return this._inOrder(this.#tags.subjectTags, ({ id }) => id!);
  }

  /** The newest score of each subject in the student's order. */
  get sortedScores(): readonly ScoreModel[] {
    return this._inOrder(this.#scores.latestScoresBySubject, ({ subjectTagId }) => subjectTagId);
  }

  subjectOf({ subjectTagId }: ScoreModel): TagModel | null {
    return this.#tags.subjectTags.find(({ id }) => id === subjectTagId) ?? null;
  }

  updateSubjectOrder(subjectIds: readonly number[]): void {
    this.subjectOrder = subjectIds;
    this._store(orderKey, subjectIds.join(','));
  }

  /** Moves a row among the newest scores. `newIndex` is counted before the row is taken out. */
  reorderScores(oldIndex: number, newIndex: number): void {
    const subjectIds = this.sortedScores.map((score) => score.subjectTagId);
    if (newIndex < 0 || newIndex > subjectIds.length) return;
    const [moved] = subjectIds.splice(oldIndex, 1);
    if (moved === undefined) return;
    subjectIds.splice(newIndex > oldIndex ? newIndex - 1 : newIndex, 0, moved);
    this.updateSubjectOrder(subjectIds);
  }

  /** Adds a subject behind those that have their place. Gives true, or what is wrong with the name. */
  async addSubject(name: string): Promise<true | string> {
    if (name === '') return '学科名称不能为空';
    if (this.#tags.allTags.some((tag) => isSameName(tag.name, name))) return '学科名称已存在';
    const subject = await this.#tags.addTag(name);
    if (!subject) return '添加失败，请重试';
    this.updateSubjectOrder([...this.subjectOrder, subject.id!]);
    return true;
  }

  // --- Full scores

  fullScoreOf(subject: TagModel): number {
    return this.fullScoresMap.get(subject.id!) ?? defaultFullScore(subject);
  }

  /** Takes the nearest step of five. */
  setFullScore(subject: TagModel, value: number): void {
    const fullScore = Math.min(Math.max(Math.round(value / step) * step, step), highestFullScore);
    this.fullScoresMap = new Map(this.fullScoresMap).set(subject.id!, fullScore);
    this._store(fullScoresKey, JSON.stringify(Object.fromEntries(this.fullScoresMap)));
  }

  private _inOrder<T>(items: readonly T[], idOf: (item: T) => number): readonly T[] {
    const places = new Map(this.subjectOrder.map((id, place) => [id, place]));
    const placeOf = (item: T) => places.get(idOf(item)) ?? places.size;
    return items.toSorted((a, b) => placeOf(a) - placeOf(b));
  }

  private _loadPreferences(): void {
    const isId = (id: number) => Number.isInteger(id) && id > 0;
    try {
      this.subjectOrder = (this.#preferences.getString(orderKey) ?? '').split(',').map(Number).filter(isId);
      const stored: unknown = JSON.parse(this.#preferences.getString(fullScoresKey) || '{}');
      const entries = Object.entries(stored as object).map(([id, value]) => [Number(id), value] as const);
      if (!entries.every(([, value]) => Number.isFinite(value))) throw new TypeError('Not a map of numbers');
      this.fullScoresMap = new Map(entries.filter(([id]) => isId(id)));
    } catch (error) {
      log('加载成绩设置失败: ', error);
    }
  }

  private _store(key: string, value: string): void {
    try {
      this.#preferences.setString(key, value);
    } catch (error) {
      log('保存成绩设置失败: ', error);
    }
  }
}
