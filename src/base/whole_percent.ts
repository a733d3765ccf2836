/** How many whole per cent are reached. 0.58 * 100 is a little less than 58. */
export const wholePercent = (ratio: number): number => Math.trunc(ratio * 100 + 1e-6);
