/*
 * Draws the cloud in a browser and judges it by what layout yields: computed font sizes, bounding
 * boxes and the order of the buttons. The first two tests go through `view`, which fixes the font
 * sizes and gaps, and rerender it with other items. The others set the cloud in a box of fixed
 * width and compare the measured boxes pair by pair.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { TagCloudItem } from '@/models/keyword_stats';
import { AppTheme } from '../theme/app_theme';
import { TagCloud } from './tag_cloud';

const view = (items: readonly TagCloudItem[], gradientColors?: string[]) => (
  <AppTheme mode="light">
    <TagCloud
      items={items}
      minFontSize={14}
      maxFontSize={30}
      spacing={12}
      runSpacing={12}
      gradientColors={gradientColors}
    />
  </AppTheme>
);

const boxesOf = (tags: readonly Element[]) => tags.map((tag) => tag.getBoundingClientRect());

/**
 * Each pair comes once and nothing is paired with itself: three entries give 0-1, 0-2 and 1-2.
 */
const pairsOf = <T,>(all: readonly T[]) =>
  all.flatMap((one, index) => all.slice(index + 1).map((other) => [one, other] as const));

test('heavier tags are larger and stand first; a tap leaves every tag in its place', async () => {
  const tapped: string[] = [];
  const items = Array.from({ length: 200 }, (_, index) => ({
    text: `词${index}`,
    weight: index,
    onTap: () => tapped.push(`词${index}`),
  }));
  const screen = await render(view(items));
  const tags = () => screen.getByRole('button').elements();
  const order = tags().map((tag) => tag.textContent);
  // Weights run from 0 to 199, so the 50 heaviest are 150 to 199; their order among themselves is
  // left open. `slice(1)` drops the character before the number.
  expect(order.slice(0, 50).every((text) => Number(text.slice(1)) >= 150)).toBe(true);
  expect(getComputedStyle(tags()[order.indexOf('词199')]!).fontSize).toBe('30px');

  await screen.getByRole('button', { name: order[2], exact: true }).click();
  expect(tapped).toEqual([order[2]]);
  await screen.rerender(view(items.map((item) => (item.text === order[2] ? { ...item, color: '#673AB7' } : item))));
  // More tags may have been drawn by now, so only as many as stood there at first are compared.
  expect(
    tags()
      .map((tag) => tag.textContent)
      .slice(0, order.length),
  ).toEqual(order);

  // The rest is drawn when the end comes near.
  await expect
    .poll(() => {
      // Every try scrolls to the last tag drawn so far. That brings the end marker near, and the
      // limit grows from 100 to 200.
      tags().at(-1)!.scrollIntoView();
      return tags().length;
    })
    .toBe(200);
});

test('tags of equal weight are small; without tags there is a text', async () => {
  const screen = await render(view([{ text: '函数', weight: 1 }], ['blue', 'green']));
  // With one tag the lightest is also the heaviest; its share of the range is then 0, which leaves
  // the minimum size.
  expect(getComputedStyle(screen.getByRole('button').element()).fontSize).toBe('14px');
  await screen.rerender(view([]));
  await expect.element(screen.getByText('没有可用标签')).toBeVisible();
});

test.each(['wrap', 'grid', 'radial'] as const)(
  'a finger tells each tag from its neighbours, laid out as a %s',
  async (layout) => {
    const items = Array.from('力功能热光声电磁场波', (text, weight) => ({
      text: text.repeat(1 + (weight % 3)),
      weight,
    }));
    const screen = await render(
      <AppTheme mode="light">
        <div style={{ width: 320 }}>
          <TagCloud items={items} layout={layout} minFontSize={12} maxFontSize={24} spacing={5} runSpacing={5} />
        </div>
      </AppTheme>,
    );
    const boxes = boxesOf(screen.getByRole('button').elements());
    const middles = boxes.map(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 }));
    // The larger of the two offsets counts: middles 30 px apart across and 50 px down are 50
    // apart. From 44 on, squares of 44 px around two middles don't overlap.
    const distances = pairsOf(middles).map(([one, other]) =>
      Math.max(Math.abs(one.x - other.x), Math.abs(one.y - other.y)),
    );
    expect(Math.min(...distances)).toBeGreaterThanOrEqual(44);
    expect(Math.min(...boxes.flatMap(({ width, height }) => [width, height]))).toBeGreaterThanOrEqual(44);
  },
);

test('around the middle every tag can be tapped', async () => {
  const items = Array.from({ length: 60 }, (_, index) => ({
    text: '解析几何中的椭圆'.slice(index % 7),
    weight: index,
  }));
  // The texts repeat after seven items, but the cloud uses them as React keys, so the index makes
  // each one unique.
  const named = items.map((item, index) => ({ ...item, text: `${item.text}${index}` }));
  const screen = await render(
    <AppTheme mode="light">
      <div style={{ display: 'flex', flexDirection: 'column', height: 640, width: 358 }}>
        <TagCloud items={named} layout="radial" minFontSize={14} maxFontSize={30} spacing={12} runSpacing={12} />
      </div>
    </AppTheme>,
  );
  const boxes = boxesOf(screen.getByRole('button').elements());
  expect(boxes).toHaveLength(40);
  // Two boxes overlap only if they do so both across and down; edges that merely touch don't
  // count.
  const covered = pairsOf(boxes).filter(
    ([one, other]) =>
      one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom,
  );
  expect(covered).toEqual([]);
  // They use the height that there is, not only a square.
  expect(Math.max(...boxes.map(({ bottom }) => bottom)) - Math.min(...boxes.map(({ top }) => top))).toBeGreaterThan(
    500,
  );
});
