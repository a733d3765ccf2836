import { MasteryLevel } from '@/models/mastery';

/** What the parts of right answers from a number on mean, the highest first. */
export type AccuracyBands<T> = readonly { readonly from: number; readonly meaning: T }[];

export const bandOf = <T>(bands: AccuracyBands<T>, accuracy: number): T =>
  bands.find(({ from }) => accuracy >= from)!.meaning;

const mastery: AccuracyBands<MasteryLevel> = [
  { from: 0.9, meaning: MasteryLevel.excellent },
  { from: 0.7, meaning: MasteryLevel.good },
  { from: 0.5, meaning: MasteryLevel.moderate },
  { from: 0, meaning: MasteryLevel.poor },
];

/** The level at which a test reviews its note. */
export const masteryOf = (accuracy: number): MasteryLevel => bandOf(mastery, accuracy);
