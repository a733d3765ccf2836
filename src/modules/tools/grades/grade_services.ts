import { registry } from '@/core/registry';
import { ScoreProvider } from '@/data/score/score_provider';
import { ensureStore } from '@/data/stores';
import { GradeToolController } from './grade_tool_controller';
import { ScoreController } from './score_controller';

const permanent = { permanent: true };

/** Registers what the pages of the grade book share, once. Each of them calls it first: no start waits for any of it. */
export function registerGradeServices(): void {
  const scores = registry.ensure(ScoreController, () => new ScoreController(ensureStore(ScoreProvider)), permanent);
  registry.ensure(GradeToolController, () => new GradeToolController(scores), permanent);
}
