import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { FlashcardModel } from '@/models/flashcard_model';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import type { ListSelection } from '@/widgets/list/list_selection';

/** Picks all cards of the list, or none of them once all are picked. */
export const PickAllButton = observer(({ picks }: { picks: ListSelection<FlashcardModel> }) => {
  const { areAll, toggleAll } = picks;
  return (
    <span onClickCapture={useDoubleTapGuard(areAll)}>
      <Button onClick={toggleAll}>{areAll ? '取消全选' : '全选'}</Button>
    </span>
  );
});
