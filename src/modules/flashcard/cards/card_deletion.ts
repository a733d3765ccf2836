import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { confirm } from '@/widgets/dialogs';

const atBottom = { position: 'bottom', duration: 2000 } as const;

interface CardDeletion {
  question: string;
  /** Tells that it is done. */
  message: string;
  run: () => Promise<boolean>;
}

/** Asks first, and tells the student how it went. Answers whether the cards are gone. */
export async function deleteAfterQuestion({ question, message, run }: CardDeletion): Promise<boolean> {
  if (!(await confirm({ title: '确认删除', text: question, confirmLabel: '删除', isDangerous: true }))) return false;
  const isDone = await run().catch((error) => {
    log('❌ 删除题卡失败: ', error);
    return false;
  });
  if (isDone) navigator.snackbar('删除成功', message, { ...atBottom, tone: 'success' });
  else navigator.snackbar('删除失败', '无法删除题卡，请稍后再试', { ...atBottom, tone: 'error' });
  return isDone;
}

export const deleteCardAfterQuestion = (run: () => Promise<boolean>): Promise<boolean> =>
  deleteAfterQuestion({ question: '确定要删除这张题卡吗？此操作不可撤销。', message: '已删除题卡', run });
