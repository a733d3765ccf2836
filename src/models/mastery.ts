export enum MasteryLevel {
  poor = 'poor',
  moderate = 'moderate',
  good = 'good',
  excellent = 'excellent',
}

interface MasteryRule {
  readonly text: string;
  /** The lowest score that counts as this level. */
  readonly from: number;
  readonly scoreAfterReview: number;
  readonly intervalFactor: number;
  /** The larger, the slower a note of this level is forgotten. */
  readonly retentionDays: number;
  readonly color: string;
}

export const masteryRules: Readonly<Record<MasteryLevel, MasteryRule>> = {
  poor: { text: '不会', from: 0, scoreAfterReview: 20, intervalFactor: 0.5, retentionDays: 3, color: '#FF5722' },
  moderate: { text: '模糊', from: 30, scoreAfterReview: 50, intervalFactor: 0.7, retentionDays: 7, color: '#FFC107' },
  good: { text: '熟悉', from: 70, scoreAfterReview: 80, intervalFactor: 1, retentionDays: 15, color: '#8BC34A' },
  excellent: {
    text: '精通',
    from: 90,
    scoreAfterReview: 100,
    intervalFactor: 1.5,
    retentionDays: 30,
    color: '#4CAF50',
  },
};

export function levelOf(score: number): MasteryLevel {
  const { excellent, good, moderate, poor } = MasteryLevel;
  return [excellent, good, moderate].find((level) => score >= masteryRules[level].from) ?? poor;
}

/** The colours of a note's mastery, and of the track that they are drawn on. */
export class MemoryHealthTheme {
  static readonly light = MemoryHealthTheme.#withBackground('#EEEEEE');
  static readonly dark = MemoryHealthTheme.#withBackground('#424242');

  constructor(
    readonly excellent: string,
    readonly good: string,
    readonly moderate: string,
    readonly poor: string,
    readonly background: string,
  ) {}

  /** The colours a part `t` (0 to 1) of the way to the other theme; anything else leaves this one as it is. */
  lerp(other: unknown, t: number): MemoryHealthTheme {
    if (!(other instanceof MemoryHealthTheme)) return this;
    const mix = (from: string, to: string) => `color-mix(in srgb, ${from}, ${to} ${t * 100}%)`;
    return new MemoryHealthTheme(
      mix(this.excellent, other.excellent),
      mix(this.good, other.good),
      mix(this.moderate, other.moderate),
      mix(this.poor, other.poor),
      mix(this.background, other.background),
    );
  }

  static #withBackground(background: string): MemoryHealthTheme {
    const { excellent, good, moderate, poor } = masteryRules;
    return new MemoryHealthTheme(excellent.color, good.color, moderate.color, poor.color, background);
  }
}
