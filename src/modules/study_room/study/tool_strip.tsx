import ChevronLeft from '@mui/icons-material/ChevronLeft';
import ChevronRight from '@mui/icons-material/ChevronRight';
import type SvgIcon from '@mui/material/SvgIcon';
import type { CSSProperties } from 'react';
import styles from './tool_strip.module.css';

export interface StudyTool {
  readonly label: string;
  readonly Icon: typeof SvgIcon;
  /** Without one it has the colour of what is around it. */
  readonly color?: string;
  readonly onTap: () => void;
}

/** A row of tools that scrolls sideways. At an edge behind which there are more, it fades below an arrow. */
export function ToolStrip({ tools }: { tools: readonly StudyTool[] }) {
  return (
    // A finger that moves the tools leaves the page alone.
    <div className={styles.strip} onPointerDown={(event) => event.stopPropagation()}>
      <nav className={styles.tools} aria-label="学习工具">
        {tools.map(({ label, Icon, color, onTap }) => (
          <button
            key={label}
            type="button"
            className={styles.tool}
            style={{ '--tool': color } as CSSProperties}
            onClick={onTap}
          >
            <Icon />
            {label}
          </button>
        ))}
      </nav>
      <ChevronLeft className={styles.left} />
      <ChevronRight className={styles.right} />
    </div>
  );
}
