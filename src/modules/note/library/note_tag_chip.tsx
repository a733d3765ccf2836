import Close from '@mui/icons-material/Close';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import styles from './note_tag_chip.module.css';

interface NoteTagChipProps {
  label: string;
  onDeleted: () => void;
  backgroundColor?: string;
}

/** Names a filter in force. A tap anywhere on it takes the filter away: its cross alone is too small for a finger. */
export function NoteTagChip({ label, onDeleted, backgroundColor }: NoteTagChipProps) {
  return (
    <button
      type="button"
      className={styles.chip}
      style={{ background: backgroundColor }}
      aria-label={`取消筛选：${label}`}
      onClick={() => {
        // The next chip slides under the finger.
        ignoreSecondTap();
        onDeleted();
      }}
    >
      <span>{label}</span>
      <Close />
    </button>
  );
}
