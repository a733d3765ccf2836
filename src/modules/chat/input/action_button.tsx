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

export function ActionButton({ style, size, onTap }: ActionButtonProps) {
  const { icon, iconColor, circleColor, text } = style;
  const Icon = chatGlyphs[icon];
  return (
    <Tooltip title={text} disableInteractive slotProps={{ tooltip: { style: tooltipStyle } }}>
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
