import { type CSSProperties, type MouseEvent, memo, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { TagCloudItem } from '@/models/keyword_stats';
import { weightedColor } from '../theme/color_utils';
import { arrangeTags, gradientColor, haveSameTags, weightRange } from './tag_arrangement';
import styles from './tag_cloud.module.css';
import { spreadTags } from './tag_spread';

/** In lines, in three columns, or loosely around a middle. */
export type TagCloudLayout = 'wrap' | 'grid' | 'radial';

export interface TagCloudSettings {
  /** Of the lightest tag. */
  minFontSize: number;
  /** Of the heaviest tag. */
  maxFontSize: number;
  spacing: number;
  runSpacing: number;
  /** Of tags without a colour of their own. */
  baseColor?: string;
  /** At least two, from the lightest to the heaviest; they go before `baseColor`. */
  gradientColors?: readonly string[];
}

interface TagCloudProps extends TagCloudSettings {
  items: readonly TagCloudItem[];
  layout?: TagCloudLayout;
  alignment?: 'start' | 'center';
}

/** How many tags are drawn before the student scrolls on. */
const step = 100;

/** Weighted tags. They keep their places until other tags or weights come. */
export function TagCloud({ items, layout = 'wrap', alignment = 'start', ...settings }: TagCloudProps) {
  const { minFontSize, maxFontSize, spacing, runSpacing, baseColor, gradientColors } = settings;
  const [order, setOrder] = useState(() => arrangeTags(items));
  if (!haveSameTags(order.items, items)) setOrder(arrangeTags(items));
  const { limit, end } = useGrowingLimit(layout);
  const cloud = useSpreadTags(layout === 'radial', order);
  if (items.length === 0) return <p className={styles.empty}>没有可用标签</p>;

  const { least, most } = weightRange(items);
  const partOf = (weight: number) => (most > least ? (weight - least) / (most - least) : 0);
  const colorOf = ({ weight, color }: TagCloudItem) => {
    if (color) return color;
    if (gradientColors) return gradientColor(gradientColors, partOf(weight));
    return baseColor ?? weightedColor('var(--mui-palette-primary-main)', weight, most, least);
  };
  const places = layout === 'radial' ? order.byChance : order.byWeight.slice(0, limit);
  return (
    <>
      <div
        key={layout}
        ref={cloud}
        className={`${styles.cloud} ${styles[layout]}`}
        style={{ '--gap': `${spacing}px`, '--run-gap': `${runSpacing}px`, justifyContent: alignment } as CSSProperties}
        onClick={(event) => tappedItem(event, items)?.onTap?.()}
      >
        {places.map((place) => {
          const item = items[place];
          if (!item) return null;
          return (
            <Tag
              key={item.text}
              text={item.text}
              place={place}
              // Every further size of type costs several times as much as a further tag.
              size={Math.round(minFontSize + partOf(item.weight) * (maxFontSize - minFontSize))}
              color={colorOf(item)}
              isMarked={item.color !== undefined}
            />
          );
        })}
      </div>
      {layout !== 'radial' && places.length < items.length && <div ref={end} className={styles.end} />}
    </>
  );
}

interface TagProps {
  text: string;
  place: number;
  size: number;
  color: string;
  isMarked: boolean;
}

/** Remembered, because a tap changes one of perhaps thousands. */
const Tag = memo(({ text, place, size, color, isMarked }: TagProps) => (
  <span
    className={styles.place}
    style={{ '--size': `${size / 16}rem`, '--tag': color, '--width': widthOf(text) } as CSSProperties}
  >
    <button
      type="button"
      translate="no"
      data-place={place}
      aria-pressed={isMarked}
      className={isMarked ? styles.marked : undefined}
    >
      {text}
    </button>
  </span>
));

/** One listener serves all tags. */
function tappedItem(event: MouseEvent, items: readonly TagCloudItem[]): TagCloudItem | undefined {
  const { place } = (event.target as HTMLElement).dataset;
  return place === undefined ? undefined : items[Number(place)];
}

/** In ems, roughly: Latin letters take about half the room of the others. */
function widthOf(text: string): number {
  let width = 0;
  for (const character of text) width += character < '\u1100' ? 0.58 : 1;
  return width;
}

/**
 * Gives every tag its place around the middle as soon as its size is known. The places and the height are set here
 * alone, so that nothing moves when a bar below takes some of the room.
 */
function useSpreadTags(isRadial: boolean, order: unknown) {
  const cloud = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other tags need other places
  useLayoutEffect(() => {
    const element = cloud.current;
    if (!isRadial || !element) return;
    let width = 0;
    const spread = () => {
      if (element.clientWidth === width) return;
      width = element.clientWidth;
      element.style.height = '';
      const tags = [...element.children] as HTMLElement[];
      const sizes = tags.map(({ offsetWidth, offsetHeight }) => ({ width: offsetWidth, height: offsetHeight }));
      const { places, height } = spreadTags(sizes, { width, height: element.clientHeight });
      element.style.height = `${height}px`;
      for (const [index, { x, y }] of places.entries()) tags[index]!.style.translate = `${x}px ${y}px`;
    };
    spread();
    const observer = new ResizeObserver(spread);
    observer.observe(element);
    return () => observer.disconnect();
  }, [isRadial, order]);
  return cloud;
}

/** Grows by a step whenever the end of what is drawn comes near, and begins anew with every layout. */
function useGrowingLimit(layout: TagCloudLayout) {
  const [state, setState] = useState({ layout, limit: step });
  const { limit } = state.layout === layout ? state : { limit: step };
  const end = useRef<HTMLDivElement>(null);
  // A new observer every time, because one reports an end that stays in view only once.
  useEffect(() => {
    if (!end.current) return;
    const observer = new IntersectionObserver(([entry]) => {
      if (entry!.isIntersecting) setState({ layout, limit: limit + step });
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  });
  return { limit, end };
}
