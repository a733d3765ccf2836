/*
 * Plays touches on a sheet in a real browser and checks its height, its displacement and whether
 * it is still open. The steps build on each other: each one starts from the height and the scroll
 * position that the one before has left.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Navigator } from '@/core/navigator';
import { swipe } from '@/testing/swipe';
import { AppTheme } from '../theme/app_theme';
import { NavigatorView } from './navigator_view';

let navigator: Navigator;
beforeEach(() => {
  navigator = new Navigator();
});

test('a sheet grows with its list, settles at a resting height and closes when pulled down', async () => {
  const screen = await render(
    <AppTheme mode="light">
      <NavigatorView source={navigator} />
    </AppTheme>,
  );
  const sheet = navigator.sheet(
    () => (
      <div data-testid="list" style={{ overflow: 'auto' }}>
        <div style={{ height: 3000 }}>long</div>
      </div>
    ),
    { heights: [0.5, 0.85], label: '分组' },
  );
  const frame = screen.getByRole('dialog');
  await expect.element(frame).toBeVisible();
  // In percent of the window, rounded, so that it compares directly with the heights 0.5 and 0.85.
  const height = () => Math.round((100 * (frame.element() as HTMLElement).offsetHeight) / window.innerHeight);
  await vi.waitFor(() => expect(height()).toBe(50));
  const list = screen.getByTestId('list').element();

  swipe(list, 700, 440);
  await vi.waitFor(() => expect(height()).toBe(85));
  // With the list scrolled away from its top, a pull down belongs to the list and the sheet keeps
  // its height.
  list.scrollTop = 300;
  swipe(list, 300, 600);
  expect(height()).toBe(85);
  list.scrollTop = 0;
  swipe(list, 300, 560);
  await vi.waitFor(() => expect(height()).toBe(50));
  // As long a pull as the last one of this test, which closes the sheet; ended by touchcancel, it
  // only settles again.
  swipe(list, 400, 620, 'touchcancel');
  expect(sheet.isOpen).toBe(true);
  await vi.waitFor(() => expect(height()).toBe(50));
  // A second finger touches it half-way.
  const touches = [400, 300].map(
    (clientY, identifier) => new Touch({ identifier, target: list, clientX: 50, clientY }),
  );
  const touch = (type: string, ...fingers: Touch[]) =>
    list.dispatchEvent(new TouchEvent(type, { touches: fingers, bubbles: true, cancelable: true }));
  touch('touchstart', touches[0]!);
  // The move to 420 passes the threshold of 6 pixels and becomes the new start, so 600 pulls the
  // sheet down by about 180 pixels.
  for (const clientY of [420, 460, 600])
    touch('touchmove', new Touch({ identifier: 0, target: list, clientX: 50, clientY }));
  expect((frame.element() as HTMLElement).style.translate).toMatch(/^0px 1\d\dpx$/);
  touch('touchstart', ...touches);
  // The second finger has already ended the drag, so lifting both must neither close nor move the
  // sheet.
  for (const rest of [touches.slice(1), []]) touch('touchend', ...rest);
  expect((frame.element() as HTMLElement).style.translate).toBe('');
  expect(sheet.isOpen).toBe(true);
  swipe(list, 400, 620);
  expect(sheet.isOpen).toBe(false);
});
