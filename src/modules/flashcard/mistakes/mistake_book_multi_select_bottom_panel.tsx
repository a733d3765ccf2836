/*
 * The panel says how many cards are picked and offers to leave the picking or to test them. Text
 * and button both go by the number of picked records, so the button can't start a test of none.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { MistakeBookController } from './mistake_book_controller';
import styles from './mistake_book_multi_select_bottom_panel.module.css';

/** Tells how many mistakes are picked, and tests them. */
export const MistakeBookMultiSelectBottomPanel = observer(({ controller }: { controller: MistakeBookController }) => {
  // The method can be taken from its object because the controller binds its methods.
  const { picks, startSelectedCardsTest } = controller;
  const { length } = picks.records;
  return (
    <div className={styles.panel}>
      {length === 0 ? (
        <p>请选择要测试的题目</p>
      ) : (
        <p>
          <strong>已选择 {length} 道题目</strong>
          点击"开始测试"进行练习
        </p>
      )}
      <Button color="inherit" onClick={picks.end}>
        取消
      </Button>
      <Button variant="contained" className={styles.test} disabled={length === 0} onClick={startSelectedCardsTest}>
        开始测试
      </Button>
    </div>
  );
});
