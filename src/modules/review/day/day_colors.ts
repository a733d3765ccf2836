import { MasteryLevel } from '@/models/memory_health';
import { green } from '../mastery_colors';

/** Of the levels of mastery in the day's summary. */
export const dayColors: Readonly<Record<MasteryLevel, string>> = {
  [MasteryLevel.excellent]: green,
  [MasteryLevel.good]: 'var(--mui-palette-primary-main)',
  [MasteryLevel.moderate]: 'var(--mui-palette-scheme-tertiary)',
  [MasteryLevel.poor]: 'var(--mui-palette-error-main)',
};

export const gainColor = (gain: number) => (gain > 0 ? green : 'var(--mui-palette-error-main)');
