/*
 * Shows how many cards are picked and offers to delete them, to test them or to cancel. The
 * controller's mode decides which buttons appear, and its picks supply the cards. A test ends the
 * picking in the controller, while a deletion ends it here after the question has been answered
 * and the cards are gone.
 */
import Close from '@mui/icons-material/Close';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import PlayArrow from '@mui/icons-material/PlayArrow';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { deleteAfterQuestion } from '../cards/card_deletion';
import { PickAllButton } from '../lists/pick_all_button';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import styles from './multi_select_bottom_panel.module.css';

/** What can be done with the picked cards. */
export const MultiSelectBottomPanel = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  const { picks, selectionMode, isDeleting, startSelectedCardsTest } = controller;
  const { length } = picks.records;
  // Blocks both buttons while nothing is picked, and also during a deletion, so that no second one
  // or a test starts with cards that are just being deleted. Cancel stays available.
  const isIdle = length === 0 || isDeleting;
  return (
    <div className={styles.panel}>
      <div className={styles.count}>
        已选择 {length} 项
        <PickAllButton list={controller.list} />
      </div>
      <div className={styles.actions}>
        <Button className={styles.cancel} startIcon={<Close />} onClick={picks.end}>
          取消
        </Button>
        {selectionMode !== 'test' && (
          <Button
            className={styles.delete}
            disabled={isIdle}
            startIcon={<DeleteOutlined />}
            onClick={() => void deletePickedCards(controller)}
          >
            删除
          </Button>
        )}
        {selectionMode !== 'delete' && (
          <Button className={styles.test} disabled={isIdle} startIcon={<PlayArrow />} onClick={startSelectedCardsTest}>
            开始测试
          </Button>
        )}
      </div>
    </div>
  );
});

/** Those that were picked when the question was asked. */
async function deletePickedCards(controller: FlashcardSummaryController): Promise<void> {
  const { records: cards } = controller.picks;
  const isDone = await deleteAfterQuestion({
    question: `确定要删除选中的 ${cards.length} 张题卡吗？此操作不可撤销。`,
    message: '已成功删除选中的题卡',
    run: () => controller.deleteCards(cards),
  });
  // Without success the picks stay as they are, so the student can try again without picking anew.
  if (isDone) controller.picks.end();
}
