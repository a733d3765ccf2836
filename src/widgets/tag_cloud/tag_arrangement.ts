import { shuffled } from '@/base/shuffled';
import type { TagCloudItem } from '@/models/keyword_stats';

/** The tags of a cloud, each by its place among the given items. */
interface TagOrder {
  readonly items: readonly TagCloudItem[];
  /** The heavier quarters first, each mixed within itself, so that tags of similar weight take turns in front. */
  readonly byWeight: readonly number[];
  readonly byChance: readonly number[];
}

export function arrangeTags(items: readonly TagCloudItem[]): TagOrder {
  const sorted = [...items.keys()].sort((a, b) => items[b]!.weight - items[a]!.weight);
  const quarter = Math.ceil(items.length / 4);
  const quarters = [0, 1, 2, 3].map((index) => sorted.slice(index * quarter, (index + 1) * quarter));
  return { items, byWeight: quarters.flatMap(shuffled), byChance: shuffled(sorted.slice(0, ringLimit)) };
}

/** More than the heaviest of them would not fit on a screen. */
const ringLimit = 40;

/** A changed colour is no reason to move the tags under the finger. */
export function haveSameTags(one: readonly TagCloudItem[], other: readonly TagCloudItem[]): boolean {
  return (
    one === other ||
    (one.length === other.length &&
      one.every(({ text, weight }, index) => text === other[index]!.text && weight === other[index]!.weight))
  );
}

export function weightRange(items: readonly TagCloudItem[]): { least: number; most: number } {
  let least = Number.POSITIVE_INFINITY;
  let most = Number.NEGATIVE_INFINITY;
  for (const { weight } of items) {
    least = Math.min(least, weight);
    most = Math.max(most, weight);
  }
  return { least, most };
}

/** The CSS colour at a part (0 to 1) of the way along the given ones. */
export function gradientColor(colors: readonly string[], part: number): string {
  const way = part * (colors.length - 1);
  const segment = Math.min(Math.floor(way), colors.length - 2);
  return `color-mix(in srgb, ${colors[segment]}, ${colors[segment + 1]} ${Math.round((way - segment) * 100)}%)`;
}
