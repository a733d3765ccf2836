/*
 * Runs the grade book's controllers against a real test database, without drawing anything. Scores
 * are typed key by key into a form, completed, and then read back from the store, from the list
 * that follows it, or from a new form. Several tests make the database refuse a row by a trigger,
 * or change the form while a save is still running. `start` stands for a new launch: the
 * controllers are built again while database and preferences stay, so what survives it must have
 * been stored.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { TagController } from '@/data/tag_controller';
import { ExamType } from '@/models/exam_type';
import { ScoreModel } from '@/models/score_model';
import type { ScoreTargetModel } from '@/models/score_target_model';
import type { TagModel } from '@/models/tag_model';
import { Preferences } from '@/platform/preferences';
import { storedTags } from '@/testing/test_stores';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { GradeInputController } from './grade_input_controller';
import { GradeToolController } from './grade_tool_controller';
import { ScoreController } from './score_controller';
import { ScoreProvider } from './score_provider';

let world: TestWorld;
let tags: Record<string, TagModel>;
let store: ScoreProvider;

beforeEach(async () => {
  // Months count from zero, so the clock stands at 20:00 on 10 January 2027.
  world = await testWorld({ stores: true, now: new Date(2027, 0, 10, 20) });
  tags = await storedTags();
  await registry.find(TagController).loadTags();
  await start();
});

/** As after a new start of the application. */
async function start(): Promise<void> {
  // Both have to go: the tool controller keeps the score controller it was built with, and would
  // go on showing the old list. The tool controller reads the preferences in its constructor, so
  // settings written before `start` count.
  for (const key of [GradeToolController, ScoreController]) if (registry.isRegistered(key)) registry.remove(key);
  store = registry.find(ScoreProvider);
  // `hasLoaded` turns true only after a read that succeeded.
  await vi.waitFor(() => expect(registry.find(ScoreController).hasLoaded).toBe(true));
}

const grades = () => registry.find(GradeToolController);
/**
 * A new form each time. What one form finds of another comes from the draft.
 */
const openInput = () => new GradeInputController(grades(), registry.find(ScoreController));
const notices = () => navigator.snackbars.map(({ title, message }) => `${title}：${message}`);
const shown = () => grades().sortedScores.map((score) => `${grades().subjectOf(score)?.name} ${score.score}`);

/**
 * Selecting a subject again goes on with its text: "80" followed by ".5" gives 80.5.
 */
function type(input: GradeInputController, scores: Record<string, string>): void {
  for (const [subject, keys] of Object.entries(scores)) {
    input.selectSubject(tags[subject]!);
    for (const key of keys) input.inputNumber(key);
  }
}

async function enter(scores: Record<string, string>, day?: Date): Promise<void> {
  const input = openInput();
  if (day) input.setExamDay(day);
  type(input, scores);
  expect(await input.completeInput()).toBe(true);
  // A minute passes so that two exams differ in `createdAt`, by which the newest scores of one day
  // are sorted.
  world.passTime(60_000);
}

/** The disk takes no such score until the returned function is called. */
async function refuse(score: number): Promise<() => Promise<unknown>> {
  // The failure is logged as well, so the world is told to expect that message.
  world.expectedErrors = /保存成绩记录失败/;
  const database = await store.ready;
  // The trigger aborts the insert of this one score. That error ends the transaction of
  // `saveScores`, which takes the rows before it back, too.
  await database.execute(`CREATE TRIGGER refuse BEFORE INSERT ON Score WHEN NEW.score = ${score}
    BEGIN SELECT RAISE(ABORT, 'disk'); END`);
  return () => database.execute('DROP TRIGGER refuse');
}

it('takes only keys that make a score, and tells of one above the full score once', () => {
  const input = openInput();
  input.inputNumber('5');
  expect(notices()).toEqual(['提示：请先选择学科']);
  // A point without a digit before it and a third decimal are dropped, while leading zeros and a
  // trailing point stay as typed.
  const texts = ['.5', '99.555', '1234', '007', '9.', '100.55'].map((keys) => {
    type(input, { 数学: keys });
    const text = input.currentInput;
    // All samples use the same form and subject, so the text must be emptied before the next one.
    while (input.currentInput) input.deleteLastInput();
    return text;
  });
  expect(texts).toEqual(['5', '99.55', '123', '007', '9.', '100.55']);
  // 151 and 159 are above 150, so "1519" leaves "15". 101 is above 100, so "101" leaves "10".
  type(input, { 语文: '1519', 物理: '101' });
  expect([input.scoreTextOf(tags.语文!.id), input.currentInput]).toEqual(['15', '10']);
  expect(notices().slice(-2)).toEqual(['提示：分数不能超过满分150.0分', '提示：分数不能超过满分100.0分']);
});

it('of two scores for one day shows the last as the newest, and those of one exam as they were typed', async () => {
  const day = new Date(2027, 0, 5);
  await enter({ 物理: '59', 语文: '90', 化学: '70' }, day);
  await enter({ 物理: '95' }, day);
  // Stored last, but for the day before: the day of the exam counts before the time of storing.
  await enter({ 历史: '80' }, new Date(2027, 0, 4));
  const rows = ['物理 95', '语文 90', '化学 70', '历史 80'];
  // The list is read again after a write without `enter` waiting for it, hence the poll.
  await expect.poll(shown).toEqual(rows);
  await start();
  expect(shown()).toEqual(rows);
  const history = registry.find(ScoreController).getSubjectHistoryScores(tags.物理!.id!);
  // Both have the same day, so the higher id, 95, comes first.
  expect(history.map(({ score }) => score)).toEqual([95, 59]);
});

it('stores all scores of an exam or none, once, and lets the student try again', async () => {
  const allow = await refuse(70);
  const input = openInput();
  // 英语 is inserted last, so two rows are already written when the disk refuses 70. The empty store
  // below shows that they were rolled back.
  type(input, { 数学: '90', 语文: '80', 英语: '70' });
  expect(await input.completeInput()).toBe(false);
  expect(notices()).toEqual(['错误：保存失败，请重试']);
  expect(await store.getScores()).toEqual([]);

  await allow();
  // Completing twice at once, as by a double tap, succeeds for both calls but stores three rows,
  // not six.
  expect(await Promise.all([input.completeInput(), input.completeInput()])).toEqual([true, true]);
  expect(await store.getScores()).toHaveLength(3);
});

it('stores nothing of a score that the student takes back while it is being stored', async () => {
  const input = openInput();
  type(input, { 数学: '90', 语文: '80', 英语: '7' });
  const completed = input.completeInput();
  // Not awaited above: the save is under way while 英语 loses its only digit and 语文 grows from 80 to
  // 80.5.
  input.deleteLastInput();
  type(input, { 语文: '.5' });
  expect(await completed).toBe(true);
  // One day, so the higher id comes first: 语文 was typed after 数学.
  expect((await store.getScores()).map(({ score }) => score)).toEqual([80.5, 90]);

  const next = openInput();
  type(next, { 物理: '6' });
  const nextCompleted = next.completeInput();
  next.deleteLastInput();
  // The only score was taken back, so nothing is left to complete, and the two rows from before
  // remain.
  expect(await nextCompleted).toBe(false);
  expect(await store.getScores()).toHaveLength(2);
});

it('of scores of which the disk takes only the first, the others are in the form again', async () => {
  const allow = await refuse(80);
  const input = openInput();
  input.setExamDay(new Date(2027, 0, 5));
  input.setExamType(ExamType.finalExam);
  type(input, { 数学: '90' });
  const completed = input.completeInput();
  // Typed while 90 is being stored, and refused by the trigger: 90 is kept, 80 is not, and the
  // whole counts as failed.
  type(input, { 语文: '80' });
  expect(await completed).toBe(false);
  await allow();
  expect(await openInput().completeInput()).toBe(true);
  const exam = { examDateTime: new Date(2027, 0, 5), examType: ExamType.finalExam };
  // The new form was given neither day nor type, so 80 has them from the draft. The length is
  // compared as well: a second row for 90 would fail here.
  expect(await store.getScores()).toMatchObject([
    { score: 80, ...exam },
    { score: 90, ...exam },
  ]);
});

it('a score that is changed while it is being stored is stored once, also by the next form', async () => {
  const allow = await refuse(90);
  const input = openInput();
  type(input, { 语文: '80', 数学: '9' });
  const completed = input.completeInput();
  // Turns the 9 that is being stored into 90, which the disk refuses.
  type(input, { 数学: '0' });
  expect(await completed).toBe(false);
  await allow();
  const next = openInput();
  // 90 and not 170: the 80 is stored already and doesn't return to the form.
  expect(next.totalScore).toBe(90);
  expect(await next.completeInput()).toBe(true);
  // Two rows: the 90 has taken the place of the 9 stored first.
  expect((await store.getScores()).map(({ score }) => score)).toEqual([90, 80]);
});

it('names the subjects whose scores were left out', async () => {
  const input = openInput();
  type(input, { 数学: '120', 语文: '80' });
  input.selectSubject(tags.数学!);
  // 98 / 5 is 19.6, rounded to 20 steps, so the full score becomes 100. The 120 was allowed under
  // 150 and is now too high, while 语文 is still stored.
  input.setCurrentFullScore(98);
  expect(input.currentFullScore).toBe(100);
  expect(await input.completeInput()).toBe(true);
  expect(notices()).toEqual(['提示：数学的分数超过满分，未保存']);
  expect((await store.getScores()).map(({ subjectTagId }) => subjectTagId)).toEqual([tags.语文!.id]);
});

it('brings typed scores back until they are saved or given up', async () => {
  type(openInput(), { 数学: '90', 语文: '80' });
  // One day in milliseconds. No day was chosen, so the restored form offers the new today, the
  // 11th.
  world.passTime(86_400_000);
  const next = openInput();
  expect(next).toMatchObject({ totalScore: 170, examDay: '2027-01-11', draft: { isRestored: true } });
  next.setExamDay(new Date(2027, 0, 9));
  next.setExamType(ExamType.finalExam);
  // A day and a type that were chosen do come back, unlike the day that was merely offered.
  expect(openInput()).toMatchObject({
    totalScore: 170,
    examDay: '2027-01-09',
    typed: { examType: ExamType.finalExam },
  });

  const last = openInput();
  last.selectSubject(tags.数学!);
  last.show(last.draft.giveUp());
  expect(last).toMatchObject({ totalScore: 0, canComplete: false });
  // Giving up leaves a form that still works. The digit is deleted again, so that no draft remains
  // for the next one.
  last.inputNumber('7');
  expect(last.currentInput).toBe('7');
  last.deleteLastInput();
  expect(openInput().draft.isRestored).toBe(false);
  // A subject that was only looked at is nothing to come back to.
  openInput().selectSubject(tags.数学!);
  expect(openInput().draft.isRestored).toBe(false);
  await enter({ 数学: '90' });
  expect(openInput().draft.isRestored).toBe(false);
});

it('brings back what an earlier version has left unsaved', async () => {
  // This draft has no exam type, and its scores are pairs of subject id and text. It must be in
  // the preferences before the form opens.
  const typed = { scores: [[tags.数学!.id, '90']], examDay: '2027-01-05' };
  const left = JSON.stringify({ typed, stored: { scores: [], examDay: null } });
  registry.find(Preferences).setString('draft/grades', left);
  const input = openInput();
  expect(input.draft.isRestored).toBe(true);
  expect(await input.completeInput()).toBe(true);
  expect(await store.getScores()).toMatchObject([{ score: 90, examDateTime: new Date(2027, 0, 5) }]);
});

it('keeps a score that cannot be deleted, and the list that cannot be read', async () => {
  world.expectedErrors = /删除成绩记录失败|加载成绩记录失败/;
  await enter({ 数学: '90', 语文: '80' });
  const scores = registry.find(ScoreController);
  await expect.poll(() => scores.scores.length).toBe(2);
  const database = await store.ready;
  await database.execute("CREATE TRIGGER refuse BEFORE DELETE ON Score BEGIN SELECT RAISE(ABORT, 'disk'); END");
  await scores.deleteScore(scores.scores[0]!);
  expect(notices()).toEqual(['错误：删除成绩记录失败']);
  // `deleteScore` returns before it filters the list when the store fails, so both rows stay.
  expect(scores.scores).toHaveLength(2);

  // Only the next read fails. It sets `hasFailed` and leaves the list; the read after it reaches
  // the real store and clears the flag.
  vi.spyOn(store, 'getScores').mockRejectedValueOnce(new Error('disk'));
  await scores.loadScores();
  expect(scores).toMatchObject({ hasFailed: true, scores: { length: 2 } });
  await scores.loadScores();
  expect(scores.hasFailed).toBe(false);
});

it('remembers the order of subjects and their full scores', async () => {
  await enter({ 数学: '90', 语文: '80', 英语: '70' });
  // `reorderScores` works on the rows shown, so they must have arrived first.
  await expect.poll(shown).toEqual(['数学 90', '语文 80', '英语 70']);
  // From 数学, 语文, 英语, index 3 counts before the removal and becomes 2: 语文, 英语, 数学. The next call
  // moves 英语 to the front.
  grades().reorderScores(0, 3);
  grades().reorderScores(1, 0);
  // Names are compared with all tags, not just with subjects.
  const wrong = ['', ' 物理', '已掌握'].map((name) => grades().addSubject(name.trim()));
  expect(await Promise.all(wrong)).toEqual(['学科名称不能为空', '学科名称已存在', '学科名称已存在']);
  expect(await grades().addSubject('信息')).toBe(true);
  // 122.5 / 5 is 24.5, which `Math.round` takes up to 25, giving 125.
  grades().setFullScore(tags.物理!, 122.5);

  await start();
  expect(shown()).toEqual(['英语 70', '语文 80', '数学 90']);
  // The four subjects named in the order come first, the added 信息 behind the moved ones. 科学 is the
  // first of the rest, which keep the order of the tags.
  expect(
    grades()
      .sortedSubjects.map(({ name }) => name)
      .slice(0, 5),
  ).toEqual(['英语', '语文', '数学', '信息', '科学']);
  // The method is passed without its object, which works because of `autoBind`. 化学 and 英语 have no
  // stored value and fall back to 100 and 150.
  expect([tags.物理!, tags.化学!, tags.英语!].map(grades().fullScoreOf)).toEqual([125, 100, 150]);
});

it('starts with damaged settings', async () => {
  // "abc" becomes NaN and -2 isn't positive, so both are dropped. In the map below, the key "x"
  // goes the same way.
  registry.find(Preferences).setString('grade_subject_order', '3,abc,-2,5');
  registry.find(Preferences).setString('grade_full_score_map', '{"x":1,"7":85}');
  await start();
  expect(grades()).toMatchObject({ subjectOrder: [3, 5], fullScoresMap: new Map([[7, 85]]) });
});

it('reads rows as they may lie in an older phone', async () => {
  const database = await store.ready;
  const row = { subject_tag_id: 1, score: 135, full_score: 150, exam_date: '2026-05-01T10:20:30.123456', exam_type: 4 };
  const rows = [
    {},
    { exam_type: 9 },
    { exam_type: -1 },
    { exam_type: 1.5 },
    { exam_type: '期中考' },
    { exam_type: '考试' },
  ];
  for (const change of rows) await database.insert('Score', { ...row, ...change });
  // All rows have the same day, so they come by falling id; reversed, they stand as inserted.
  const read = (await store.getScores()).reverse();
  const { midtermExam, finalExam, practice } = ExamType;
  // A number above the range gives the last type, a negative or broken one gives `practice`. Text
  // is matched by its label, and unknown text gives `practice`, too.
  expect(read.map(({ examType }) => examType)).toEqual([
    midtermExam,
    finalExam,
    practice,
    practice,
    midtermExam,
    practice,
  ]);
  // 135 of 150 is 90 percent. The microseconds .123456 are cut to 123 milliseconds.
  expect(read[0]).toMatchObject({ percentage: 90, examDateTime: new Date(2026, 4, 1, 10, 20, 30, 123) });
  // 160 of 150 would be more than 100 percent, and is capped.
  expect(new ScoreModel({ ...read[0]!, score: 160 }).percentage).toBe(100);

  const target = { subject_tag_id: 1, target_score: 140, target_date: '2026-06-07', exam_type: 5, is_completed: 1 };
  await database.insert('ScoreTarget', target);
  const [{ targetScore, fullMarks, examType, isCompleted }] = (await store.getScoreTargets()) as [ScoreTargetModel];
  // The row names no full marks, so 100 is taken.
  expect([targetScore, fullMarks, examType, isCompleted]).toEqual([140, 100, finalExam, true]);
});
