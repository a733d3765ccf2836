/*
 * Checks the shimmer by its pixels: it renders a black bone with a red light over a blue ground,
 * freezes the light, and reads colours from a screenshot.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Bone, SkeletonShimmer } from './skeleton_shimmer';

/** The red, green and blue at points of the screen. */
async function colorsAt(points: [x: number, y: number][]): Promise<number[][]> {
  const base64 = await page.screenshot({ save: false });
  const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  // The picture may have more pixels than the page has CSS pixels, so points are scaled before
  // they are read.
  const scale = picture.width / innerWidth;
  return points.map(([x, y]) => [...context.getImageData(x * scale, y * scale, 1, 1).data.slice(0, 3)]);
}

test('the light falls on the bones and leaves the space around them as it is', async () => {
  await render(
    <div style={{ position: 'fixed', inset: 0, background: 'rgb(0 0 255)' }}>
      <SkeletonShimmer baseColor="rgb(0 0 0)" highlightColor="rgb(255 0 0)">
        <div style={{ padding: 20 }}>
          <Bone height={40} radius={20} />
        </div>
      </SkeletonShimmer>
    </div>,
  );
  const light = () => document.querySelector<HTMLElement>('[class*=light]')!;
  // The light is rendered only once the bones have been measured, so it has to be waited for.
  await vi.waitFor(() => expect(getComputedStyle(light()).animationName).toContain('sweep'));
  // The light stands still half way.
  light().style.animation = 'none';
  light().style.transform = 'none';
  const middle = innerWidth / 2;
  const [bone, above, corner, end] = await colorsAt([
    [middle, 40],
    [middle, 10],
    [21, 21],
    [30, 40],
  ]);
  expect(bone![0]).toBeGreaterThan(240);
  expect(above).toEqual([0, 0, 255]);
  // The bone's box begins at 20, 20, but its corner is rounded around 40, 40 with radius 20. The
  // point 21, 21 lies about 27 from there, so the ground shows.
  expect(corner).toEqual([0, 0, 255]);
  // Inside the bone, but near its left end, where little of the red may arrive.
  expect(end![0]).toBeLessThan(60);
});
