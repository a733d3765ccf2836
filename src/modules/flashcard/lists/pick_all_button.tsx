import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import type { FollowedCards } from './followed_cards';

/** Picks all cards of the list, or none of them once all are picked. */
export const PickAllButton = observer(({ list }: { list: FollowedCards }) => {
  const { areAllPicked, isPickingAll, togglePickingAll } = list;
  return (
    <span onClickCapture={useDoubleTapGuard(areAllPicked)}>
      <Button disabled={isPickingAll} onClick={togglePickingAll}>
        {areAllPicked ? '取消全选' : '全选'}
      </Button>
    </span>
  );
});
