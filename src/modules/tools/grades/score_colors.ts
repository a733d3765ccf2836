/*
 * Maps kinds of exam and percentages to one palette, so a colour has two meanings: red is a
 * midterm exam or a score below 70.
 */
import type { ExamType } from '@/models/exam_type';
import type { ScoreModel } from '@/models/score_model';

const slate = '#64748B';
const blue = '#3B82F6';
const violet = '#8B5CF6';
const amber = '#F59E0B';
const red = '#EF4444';
const green = '#10B981';

export const examTypeColors: Readonly<Record<ExamType, string>> = {
  practice: slate,
  classTest: blue,
  weeklyTest: violet,
  monthlyTest: amber,
  midtermExam: red,
  finalExam: green,
};

/** How good a score is. */
export function colorOfScore({ percentage }: ScoreModel): string {
  // Checked from the top, each bound included: 90 is green, 89.9 is blue.
  if (percentage >= 90) return green;
  if (percentage >= 80) return blue;
  return percentage >= 70 ? amber : red;
}
