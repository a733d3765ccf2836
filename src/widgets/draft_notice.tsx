import { observer } from 'mobx-react-lite';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { useDoubleTapGuard } from './double_tap_guard';
import styles from './draft_notice.module.css';

interface DraftNoticeProps<T extends object> {
  draft: Draft<T>;
  /** Shows these fields in place of those in the editor. */
  onSwitch: (fields: T) => void;
}

/** Says that an editor holds what was left unsaved, leads back to the stored text, and from there back again. */
export const DraftNotice = observer(<T extends object>({ draft, onSwitch }: DraftNoticeProps<T>) => {
  const { isGivenUp, isRestored, isSaving } = draft;
  if (isGivenUp) {
    const takeBack = () => onSwitch(draft.takeBack());
    return <Notice text="已放弃未保存的内容" action="恢复" isDisabled={isSaving} onTap={takeBack} />;
  }
  if (!isRestored) return null;
  return <Notice text={restored} action="放弃" isDisabled={isSaving} onTap={() => onSwitch(draft.giveUp())} />;
});

interface LeftNoticeProps {
  draft: Draft<object>;
  onGiveUp: () => void;
}

/** The same for what is nothing without the draft, and goes with it. */
export const LeftNotice = observer(({ draft, onGiveUp }: LeftNoticeProps) => {
  const giveUp = () => {
    draft.end();
    onGiveUp();
  };
  return draft.isRestored && <Notice text={restored} action="放弃" isDisabled={draft.isSaving} onTap={giveUp} />;
});

const restored = '已恢复未保存的内容';

interface UnsavedNoticeProps {
  /** Its name, or that of several up to a slash. */
  draft: string;
  onEdit: () => void;
}

/** Says beside a stored text that an editor was left with another one, which would seem to be lost. */
export const UnsavedNotice = observer(({ draft, onEdit }: UnsavedNoticeProps) => {
  // The editor is a page above this one.
  void navigator.topPage;
  if (!Draft.offered(draft).some((name) => name === draft || draft.endsWith('/'))) return null;
  return <Notice text="有未保存的修改" action="继续编辑" onTap={onEdit} />;
});

interface NoticeProps {
  text: string;
  action: string;
  isDisabled?: boolean;
  onTap: () => void;
}

/** Stands between the bar and the text of an editor. Another one with another offer often takes its place. */
export function Notice({ text, action, isDisabled, onTap }: NoticeProps) {
  return (
    <div role="status" className={styles.notice} onClickCapture={useDoubleTapGuard(text)}>
      {text}
      {/* The text keeps its focus, and with it the keyboard. */}
      <button type="button" disabled={isDisabled} onMouseDown={(event) => event.preventDefault()} onClick={onTap}>
        {action}
      </button>
    </div>
  );
}
