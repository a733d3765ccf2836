import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import type { CardPicks } from './card_picks';

/** Picks all cards of the list, or none of them once all are picked. */
export const PickAllButton = observer(({ picks }: { picks: CardPicks }) => {
  const { areAll, toggleAll } = picks;
  return (
    <span onClickCapture={useDoubleTapGuard(areAll)}>
      <Button onClick={toggleAll}>{areAll ? '取消全选' : '全选'}</Button>
    </span>
  );
});
