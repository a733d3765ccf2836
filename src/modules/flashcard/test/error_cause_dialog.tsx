/*
 * Lets the student pick one cause for a wrong card and hands it to the mistake book. The dialog's
 * result carries the choice back to markErrorCause, which does the storing and reports success or
 * failure in a snackbar. The dialog itself changes nothing on the card.
 */
import Button from '@mui/material/Button';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { ErrorAttribution, ErrorAttributionType, type FlashcardModel } from '@/models/flashcard_model';
import { Chip } from '@/widgets/chips';
import { DialogFrame } from '@/widgets/dialogs';
import { CardLine } from '../card_line';
import { errorCauseNames } from '../error_causes';
import styles from './error_cause_dialog.module.css';

/** Asks what caused the mistake and stores it. True when the card has a new cause. */
export async function markErrorCause(card: FlashcardModel): Promise<boolean> {
  const title = '标记错误原因';
  const cause = await navigator.dialog<ErrorAttributionType>(
    (dialog) => <ErrorCauseDialog title={title} card={card} dialog={dialog} />,
    { label: title },
  ).result;
  // Closing without a cause, as 取消 does, stores nothing and shows no snackbar. The caller gets
  // false, just as after a failed store.
  if (!cause) return false;
  const isStored = await registry
    .find(MistakeBookProvider)
    .addErrorAttribution(card, new ErrorAttribution(cause, '用户标记'));
  if (isStored) {
    const text = `已将错误原因标记为"${errorCauseNames[cause]}"`;
    navigator.snackbar('标记成功', text, { position: 'bottom', duration: 2000, tone: 'success' });
  } else {
    navigator.snackbar('标记失败', '更新错误类型时出现错误，请重试', { position: 'bottom', tone: 'error' });
  }
  return isStored;
}

interface ErrorCauseDialogProps {
  title: string;
  card: FlashcardModel;
  dialog: OverlayHandle<ErrorAttributionType>;
}

function ErrorCauseDialog({ title, card, dialog }: ErrorCauseDialogProps) {
  // The card's latest cause starts out chosen, so confirming at once submits that same cause
  // again. A card without causes gives undefined here: no chip is chosen, and 确认 does nothing
  // until one is tapped. The initial value is read on the first render only.
  const [chosen, setChosen] = useState(card.errorAttributions.at(-1)?.type);
  return (
    <DialogFrame
      title={title}
      actions={
        <>
          <Button onClick={() => dialog.close()}>取消</Button>
          <Button variant="contained" color="success" onClick={() => chosen && dialog.close(chosen)}>
            确认
          </Button>
        </>
      }
    >
      <div className={styles.question}>
        为错题"
        <CardLine card={card} />
        "选择错误原因
      </div>
      <div className={styles.causes}>
        {Object.values(ErrorAttributionType).map((type) => (
          <Chip key={type} isChosen={type === chosen} onTap={() => setChosen(type)}>
            {errorCauseNames[type]}
          </Chip>
        ))}
      </div>
    </DialogFrame>
  );
}
