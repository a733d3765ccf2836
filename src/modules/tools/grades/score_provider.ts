import { clock } from '@/base/clock';
import type { DraftName } from '@/core/draft_kinds';
import { MainDbService } from '@/data/main_db_service';
import { readRows } from '@/data/read_rows';
import { storing } from '@/data/stored_drafts';
import { ScoreModel } from '@/models/score_model';
import { ScoreTargetModel } from '@/models/score_target_model';

/** The store of exam scores. Every operation passes its failures on: scores that can't be read are not missing. */
export class ScoreProvider extends MainDbService {
  /** A later exam than the entry of its score is the student's own choice. */
  protected override readonly datedTables = [
    { name: 'Score', time: 'created_at', others: ['updated_at', 'exam_date'] },
  ];

  /** The newest first. Exams have a day, not a time: of two scores for one day, the one stored last is the newer. */
  async getScores(): Promise<ScoreModel[]> {
    const rows = await (await this.ready).query('Score', { orderBy: 'substr(exam_date, 1, 10) DESC, id DESC' });
    return readRows('Score', rows, ScoreModel.fromMap);
  }

  async getScoreTargets(): Promise<ScoreTargetModel[]> {
    const rows = await (await this.ready).query('ScoreTarget', { orderBy: 'target_date DESC' });
    return readRows('ScoreTarget', rows, ScoreTargetModel.fromMap);
  }

  /**
   * All or none of them, in place of the former ones, given by their ids. Gives them as stored, in the same order. They are
   * what the named drafts hold.
   */
  saveScores(
    scores: readonly ScoreModel[],
    former: readonly number[] = [],
    ...drafts: DraftName[]
  ): Promise<ScoreModel[]> {
    const now = clock.now();
    const work = storing(drafts, async (transaction) => {
      const whereArgs = [JSON.stringify(former)];
      await transaction.delete('Score', { where: 'id IN (SELECT value FROM json_each(?))', whereArgs });
      const stored: ScoreModel[] = [];
      for (const score of scores) {
        const dated = score.copyWith({ createdAt: score.createdAt ?? now, updatedAt: now });
        stored.push(dated.copyWith({ id: await transaction.insert('Score', dated.toMap()) }));
      }
      return stored;
    });
    return this.write('❌ 保存成绩记录失败: ', work);
  }

  async deleteScore(id: number): Promise<void> {
    await this.write('❌ 删除成绩记录失败: ', (transaction) =>
      transaction.delete('Score', { where: 'id = ?', whereArgs: [id] }),
    );
  }
}
