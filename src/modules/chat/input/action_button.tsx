import Tooltip from '@mui/material/Tooltip';
import type { CSSProperties } from 'react';
import { chatGlyphs } from '../styles/chat_glyphs';
import { type ActionButtonStyle, tooltipStyle } from '../styles/chat_styles';
import styles from './action_button.module.css';

interface ActionButtonProps {
  style: ActionButtonStyle;
  /** In pixels. A finger always has more room than that. */
  size: number;
  onTap?: () => void;
}

/** A text that outgrows its place beside the edge must not widen the whole page. */
const tooltipParts = { tooltip: { style: tooltipStyle }, popper: { popperOptions: { strategy: 'fixed' } } } as const;

export function ActionButton({ style, size, onTap }: ActionButtonProps) {
  const { icon, iconColor, circleColor, text } = style;
  const Icon = chatGlyphs[icon];
  return (
    <Tooltip title={text} disableInteractive slotProps={tooltipParts}>
      <button
        type="button"
        className={styles.button}
        style={{ '--size': `${size}px`, color: iconColor, background: circleColor } as CSSProperties}
        // The input field keeps the focus, and with it the keyboard.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onTap}
      >
        <Icon />
      </button>
    </Tooltip>
  );
}
