import { observer } from 'mobx-react-lite';
import type { Draft } from '@/core/drafts';
import styles from './draft_notice.module.css';

interface DraftNoticeProps<T extends object> {
  draft: Draft<T>;
  /** Shows these fields in place of those in the editor. */
  onSwitch: (fields: T) => void;
}

const texts = {
  restored: ['已恢复未保存的内容', '放弃'],
  offered: ['原文已有改动，另有未保存的内容', '恢复'],
} as const;

/** Says that an editor holds what was left unsaved, and leads back to the stored text. */
export const DraftNotice = observer(<T extends object>({ draft, onSwitch }: DraftNoticeProps<T>) => {
  if (!draft.state) return null;
  const [text, action] = texts[draft.state];
  return <Notice text={text} action={action} onTap={() => onSwitch(draft.switch())} />;
});

interface NoticeProps {
  text: string;
  action: string;
  onTap: () => void;
}

/** Stands between the bar and the text of an editor. */
export function Notice({ text, action, onTap }: NoticeProps) {
  return (
    <div role="status" className={styles.notice}>
      {text}
      {/* The text keeps its focus, and with it the keyboard. */}
      <button type="button" onMouseDown={(event) => event.preventDefault()} onClick={onTap}>
        {action}
      </button>
    </div>
  );
}
