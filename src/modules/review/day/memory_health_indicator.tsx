/*
 * Draws a score as a ring around the word for its level, coloured by that level.
 */
import CircularProgress from '@mui/material/CircularProgress';
import type { CSSProperties } from 'react';
import { type MasteryLevel, masteryRules } from '@/models/mastery';
import styles from './memory_health_indicator.module.css';

/**
 * Score and level are not compared here; the caller passes a matching pair. The word scales with
 * the ring: a size of 24 gives letters of 14.4 pixels.
 */
interface IndicatorProps {
  healthScore: number;
  masteryLevel: MasteryLevel;
  /** Of the ring, in pixels. */
  size: number;
}

/** A ring filled by the score, and the word for it. */
export const MemoryHealthIndicator = ({ healthScore, masteryLevel, size }: IndicatorProps) => (
  <span
    className={styles.indicator}
    style={{ '--level': `var(--mui-palette-memoryHealth-${masteryLevel})` } as CSSProperties}
  >
    <CircularProgress
      variant="determinate"
      color="inherit"
      enableTrackSlot
      size={size}
      thickness={4.4}
      value={healthScore}
      aria-label="健康度"
    />
    <strong style={{ fontSize: 0.6 * size }}>{masteryRules[masteryLevel].text}</strong>
  </span>
);
