/*
 * Stores one score, opens the sheet of its subject in a browser, and checks what it reveals before
 * and after the button that shows scores. Privacy mode is on in a new `GradeToolController`, so
 * nothing has to be switched first.
 */
import { expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { ExamType } from '@/models/exam_type';
import { ScoreModel } from '@/models/score_model';
import { testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { GradeToolController } from './grade_tool_controller';
import { ScoreController } from './score_controller';
import { openSubjectScores } from './subject_score_detail_sheet';

test('hidden scores stay hidden in the trend, too, until the student wants to see them', async () => {
  const world = await testScreen({ stores: true });
  const { 数学: maths } = await storedTags();
  const score = { subjectTagId: maths!.id!, score: 58, fullMarks: 100, examType: ExamType.monthlyTest };
  const scores = world.find(ScoreController);
  await scores.addScoreBatch([new ScoreModel({ ...score, examDateTime: new Date(2027, 2, 1) })]);
  openSubjectScores(maths!, world.find(GradeToolController), scores);
  const sheet = browser.getByRole('dialog');
  await expect.element(sheet.getByText('***')).toBeVisible();
  // The "***" above was awaited, so the sheet is drawn by now, and a missing `circle` means that
  // the trend shows no point.
  expect(sheet.element().querySelector('circle')).toBeNull();
  await sheet.getByRole('button', { name: '显示成绩' }).click();
  await expect.element(sheet.getByText('58.0%')).toBeVisible();
  // `querySelector` looks just once, so it is polled until the trend is drawn.
  await expect.poll(() => sheet.element().querySelector('circle')).not.toBeNull();
});
