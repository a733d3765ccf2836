import { makeAutoObservable, observableRef } from 'mobx';
import { clock, dayKey } from '@/base/clock';
import { joinLists } from '@/base/join_lists';
import { Draft, type Joins } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { today } from '@/core/today';
import { ExamType } from '@/models/exam_type';
import { formatScore, ScoreModel } from '@/models/score_model';
import type { TagModel } from '@/models/tag_model';
import type { GradeToolController } from './grade_tool_controller';
import type { ScoreController } from './score_controller';

const validScore = /^\d{1,3}(\.\d{0,2})?$/;
const longestScore = 6;
const highestScore = 150;

/** A subject with what has been typed as its score. It may have been deleted again. */
interface GradeSubjectInput {
  readonly subject: TagModel;
  readonly scoreText: string;
}

interface TypedGrades {
  /** The texts by the ids of their subjects, in the order in which they were typed. */
  readonly scores: readonly (readonly [subjectId: number, text: string])[];
  /** "2027-01-01". Null unless the student chooses one: it is the day on which the scores are saved. */
  readonly examDay: string | null;
  readonly examType: ExamType;
  /** The ids of what was stored of this exam a moment ago, by their subjects. What is in the form takes its place. */
  readonly former: readonly (readonly [subjectId: number, scoreId: number])[];
}

const nothing: TypedGrades = { scores: [], examDay: null, examType: ExamType.monthlyTest, former: [] };

/** Without a score, a day is nothing to come back to. */
const worthKeeping = (exam: TypedGrades) => (exam.scores.length > 0 ? exam : nothing);

/** What is stored by now is not in the form again. The other scores are still those of the same exam. */
const joins: Joins<{ exam: TypedGrades }> = {
  exam: ({ former = [], ...own }, before, now) => {
    const scores = joinLists(own.scores, before.scores, now.scores, String);
    const subjects = scores.map(([id]) => id);
    return worthKeeping({ ...own, scores, former: former.filter(([id]) => subjects.includes(id)) });
  },
};

/** An earlier version has kept the fields side by side. */
const examIn = ({ exam, ...earlier }: { exam: TypedGrades }): TypedGrades => ({ ...nothing, ...exam, ...earlier });

/** The scores of one exam while they are typed. They outlive the page until they are saved or thrown away. */
export class GradeInputController {
  typed: TypedGrades;
  selectedSubjectId: number | null = null;
  readonly draft = new Draft('grades', { exam: nothing }, joins);
  readonly #grades: GradeToolController;
  readonly #scores: ScoreController;

  constructor(grades: GradeToolController, scores: ScoreController) {
    this.#grades = grades;
    this.#scores = scores;
    this.typed = examIn(this.draft.initial);
    makeAutoObservable(this, { typed: observableRef, draft: false }, { autoBind: true });
  }

  /** Of the subjects that there still are. */
  get subjectInputs(): readonly GradeSubjectInput[] {
    const subjects = new Map(this.#grades.sortedSubjects.map((subject) => [subject.id, subject]));
    return this.typed.scores.flatMap(([id, scoreText]) => {
      const subject = subjects.get(id);
      return subject ? { subject, scoreText } : [];
    });
  }

  get selectedSubject(): TagModel | null {
    return this.#grades.sortedSubjects.find(({ id }) => id === this.selectedSubjectId) ?? null;
  }

  get currentInput(): string {
    return this.scoreTextOf(this.selectedSubjectId);
  }

  get currentFullScore(): number {
    return this.selectedSubject ? this.#grades.fullScoreOf(this.selectedSubject) : 100;
  }

  /** "2027-01-01" */
  get examDay(): string {
    return this.typed.examDay ?? today.key;
  }

  get totalScore(): number {
    const total = this.subjectInputs.reduce((sum, { scoreText }) => sum + Number(scoreText), 0);
    // Scores have two decimals, and sums of such numbers have noise behind them.
    return Math.round(total * 100) / 100;
  }

  get canComplete(): boolean {
    return this.subjectInputs.some(({ scoreText }) => scoreText !== '' && Number(scoreText) <= highestScore);
  }

  scoreTextOf(subjectId: number | null): string {
    return this.typed.scores.find(([id]) => id === subjectId)?.[1] ?? '';
  }

  /** Puts other scores in place of what was typed. */
  show(unsaved: { exam: TypedGrades }): void {
    this.typed = examIn(unsaved);
  }

  selectSubject({ id }: TagModel): void {
    this.selectedSubjectId = id;
  }

  setCurrentFullScore(value: number): void {
    if (this.selectedSubject) this.#grades.setFullScore(this.selectedSubject, value);
  }

  setExamType(examType: ExamType): void {
    this._change({ examType });
  }

  setExamDay(day: Date): void {
    this._change({ examDay: dayKey(day) });
  }

  /** Takes a digit or the point. One that makes no score is passed over. */
  inputNumber(key: string): void {
    if (!this.selectedSubject) {
      remind('请先选择学科');
      return;
    }
    const text = this.currentInput + key;
    if (text.length > longestScore || !validScore.test(text)) return;
    if (Number(text) > this.currentFullScore) remind(`分数不能超过满分${formatScore(this.currentFullScore)}分`);
    else this._setCurrentInput(text);
  }

  deleteLastInput(): void {
    if (this.currentInput !== '') this._setCurrentInput(this.currentInput.slice(0, -1));
  }

  /** Saves what was typed. True when that is done; otherwise the student has been told why not. */
  async completeInput(): Promise<boolean> {
    return this.draft.save(
      () => ({ exam: this.typed }),
      ({ exam }) => this._saveScores(exam),
    );
  }

  private async _saveScores(exam: TypedGrades): Promise<boolean> {
    const { examDay, examType, former } = exam;
    const examDateTime = examDay === null ? clock.now() : new Date(`${examDay}T00:00`);
    const entered = this.subjectInputs.filter(({ scoreText }) => scoreText !== '');
    // A full score may have been lowered after the score was typed.
    const isTooHigh = ({ subject, scoreText }: GradeSubjectInput) =>
      Number(scoreText) > this.#grades.fullScoreOf(subject);
    const tooHigh = entered.filter(isTooHigh);
    const scores = entered
      .filter((input) => !tooHigh.includes(input))
      .map(({ subject, scoreText }) => {
        const [score, fullMarks] = [Number(scoreText), this.#grades.fullScoreOf(subject)];
        return new ScoreModel({ subjectTagId: subject.id!, score, fullMarks, examDateTime, examType });
      });
    if (scores.length > 0 || former.length > 0) {
      const formerIds = former.map(([, id]) => id);
      const stored = await this.#scores.addScoreBatch(scores, formerIds, this.draft.name);
      if (!stored) {
        navigator.snackbar('错误', '保存失败，请重试', { tone: 'error' });
        return false;
      }
      this._follow({ ...exam, former: stored.map(({ subjectTagId, id }) => [subjectTagId, id!]) });
    }
    if (scores.length === 0) {
      remind(this.subjectInputs.length === 0 ? '请至少选择一个学科并输入成绩' : '请输入有效的成绩');
      return false;
    }
    if (tooHigh.length > 0) remind(`${tooHigh.map(({ subject }) => subject.name).join('、')}的分数超过满分，未保存`);
    return true;
  }

  /** The student may have typed more since, or taken something back. */
  private _follow(stored: TypedGrades): void {
    this.typed = { ...this.typed, former: stored.former };
    this.draft.follow({ exam: stored }, { exam: this.typed });
  }

  private _setCurrentInput(text: string): void {
    this._change({ scores: [...new Map(this.typed.scores).set(this.selectedSubjectId!, text)] });
  }

  private _change(changes: Partial<TypedGrades>): void {
    this.typed = { ...this.typed, ...changes };
    this.draft.keep(() => {
      const scores = this.typed.scores.filter(([, text]) => text !== '');
      return { exam: worthKeeping({ ...this.typed, scores }) };
    });
  }
}

const remind = (message: string) => navigator.snackbar('提示', message, { once: true });
