/*
 * Types scores through the controller that the rendered tiles observe, and compares the total on
 * the screen with the keys. The order matters: the tile is clicked first, because keys go to the
 * selected subject.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { GradeInputController } from './grade_input_controller';
import { GradeSubjects } from './grade_subjects';
import { GradeToolController } from './grade_tool_controller';
import { ScoreController } from './score_controller';

test('the total is the sum of what stands on the tiles, to the last decimal', async () => {
  const world = await testScreen({ stores: true });
  const { 数学: maths, 物理: physics } = await storedTags();
  const input = new GradeInputController(world.find(GradeToolController), world.find(ScoreController));
  world.show(<GradeSubjects input={input} subjects={[maths!, physics!]} onAdd={() => {}} />);
  await page.getByRole('button', { name: '数学' }).click();
  for (const key of '87.25') input.inputNumber(key);
  await expect.element(page.getByText('总分：87.25')).toBeVisible();
  input.selectSubject(physics!);
  for (const key of '90.75') input.inputNumber(key);
  // 87.25 + 90.75 is exactly 178. The `$` in the pattern also fails a total with a tail, such as
  // 178.00.
  await expect.element(page.getByText(/总分：178$/)).toBeVisible();
});
