/*
 * Takes what the student types or pastes and hands it unchanged to HallController, which finds the
 * room number in it and reports failures. The text is local state; whether the button is disabled
 * or turning follows the controller's busyWith.
 */
import ContentPaste from '@mui/icons-material/ContentPaste';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useRef, useState } from 'react';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppClipboard } from '@/platform/clipboard';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import { HallController } from './hall_controller';
import styles from './join_card.module.css';
import { NightCard } from './night_page';

/** Takes the number of a room, or the invitation that a friend has sent. */
export const JoinCard = observer(() => {
  const hall = useService(HallController);
  const [number, setNumber] = useState('');
  const field = useRef<HTMLInputElement>(null);
  // Pasting replaces the whole text and does not join yet, so the student can still check it.
  // Without any text the field gets the focus, ready for pasting by hand.
  const paste = async () => {
    const text = await registry.find(AppClipboard).read();
    if (!text) {
      navigator.snackbar('提示', '没有读到可粘贴的文字，请直接在输入框中粘贴', { once: true });
      field.current?.focus();
      return;
    }
    setNumber(text);
    registry.find(Haptics).tap('light');
  };
  const join = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Needs no catch, as the controller turns errors of the join into a message. The text stays in
    // the field for another try.
    void hall.join(number);
  };
  // The button is disabled during either way into a room, but turns only for a join. While it is
  // disabled, the enter key does not submit the form either.
  return (
    <NightCard title="加入自习室">
      <form className={styles.form} onSubmit={join}>
        <label className={styles.field}>
          <input
            ref={field}
            value={number}
            enterKeyHint="go"
            autoComplete="off"
            autoCapitalize="characters"
            spellCheck={false}
            placeholder="输入自习室号"
            aria-label="自习室号"
            onChange={(event) => setNumber(event.target.value)}
          />
          <IconButton aria-label="粘贴" color="inherit" onClick={() => void paste()}>
            <ContentPaste fontSize="small" />
          </IconButton>
        </label>
        <Button type="submit" variant="contained" className={styles.join} disabled={hall.busyWith !== null}>
          {hall.busyWith === 'join' ? <CircularProgress size={20} color="inherit" aria-label="正在加入" /> : '加入'}
        </Button>
      </form>
    </NightCard>
  );
});
