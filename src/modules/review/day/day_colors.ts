import { MasteryLevel } from '@/models/mastery';
import { green } from '../mastery_colors';

/** Of the levels of mastery in the day's summary. */
export const dayColors: Readonly<Record<MasteryLevel, string>> = {
  [MasteryLevel.excellent]: green,
  [MasteryLevel.good]: 'var(--mui-palette-primary-main)',
  [MasteryLevel.moderate]: 'var(--mui-palette-scheme-tertiary)',
  [MasteryLevel.poor]: 'var(--mui-palette-error-main)',
};

/** A change of the score in per cent: a loss is called so, instead of a negative gain. */
export const describeGain = (gain: number) => ({
  name: gain < 0 ? '下降' : '提升',
  value: `${Math.abs(gain).toFixed(1)}%`,
  color: gain > 0 ? green : 'var(--mui-palette-error-main)',
});
