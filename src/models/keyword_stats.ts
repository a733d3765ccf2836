/** A keyword with the number of notes that carry it. */
export interface KeywordFrequency {
  readonly keyword: string;
  readonly count: number;
}

/** One tag of a cloud. Only the place of its weight between the smallest and the largest of the cloud matters. */
export interface TagCloudItem {
  readonly text: string;
  readonly weight: number;
  /** A colour of its own, for a tag that is chosen. */
  readonly color?: string;
  readonly onTap?: () => void;
}

const selectedColor = '#673AB7';

/** Weighs keywords from 0.3 for the rarest to 1 for the most frequent, in their order. */
export function generateTagCloudItems(
  frequencies: readonly KeywordFrequency[],
  onKeywordTap: (keyword: string) => void,
  selectedKeywords: readonly string[],
): TagCloudItem[] {
  let least = Number.POSITIVE_INFINITY;
  let most = 0;
  for (const { count } of frequencies) {
    least = Math.min(least, count);
    most = Math.max(most, count);
  }
  const range = Math.max(most - least, 1);
  const selected = new Set(selectedKeywords);
  return frequencies.map(({ keyword, count }) => ({
    text: keyword,
    weight: 0.3 + (0.7 * (count - least)) / range,
    color: selected.has(keyword) ? selectedColor : undefined,
    onTap: () => onKeywordTap(keyword),
  }));
}
