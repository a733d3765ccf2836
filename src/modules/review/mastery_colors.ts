import { MasteryLevel } from '@/models/mastery';

/** Dark enough to be read on a light card, and light enough on a dark one. */
export const green = 'light-dark(#2e7d32, #81c784)';
const orange = 'light-dark(#b45309, #ffb74d)';

/** For the figures and curves of a note's review plan. */
export const masteryColors: Readonly<Record<MasteryLevel, string>> = {
  [MasteryLevel.excellent]: 'var(--mui-palette-primary-main)',
  [MasteryLevel.good]: green,
  [MasteryLevel.moderate]: orange,
  [MasteryLevel.poor]: 'var(--mui-palette-error-main)',
};
