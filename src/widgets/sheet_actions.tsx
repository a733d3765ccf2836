import Button from '@mui/material/Button';
import type { OverlayHandle } from '@/core/navigator';
import styles from './sheet_actions.module.css';

interface SheetActionsProps {
  sheet: Pick<OverlayHandle, 'close'>;
  confirmLabel?: string;
  /** Nothing can be confirmed yet. */
  disabled?: boolean;
  onConfirm: () => void;
}

/** Ends a sheet in which something was chosen, or leaves it. It stays while what stands above it scrolls. */
export const SheetActions = ({ sheet, confirmLabel = '确定', disabled, onConfirm }: SheetActionsProps) => (
  <footer className={styles.actions}>
    <Button variant="outlined" color="inherit" onClick={() => sheet.close()}>
      取消
    </Button>
    <Button variant="contained" disabled={disabled} onClick={onConfirm}>
      {confirmLabel}
    </Button>
  </footer>
);
