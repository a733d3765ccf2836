import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Navigator } from '@/core/navigator';
import { AppTheme } from '../theme/app_theme';
import { NavigatorView } from './navigator_view';

let navigator: Navigator;
beforeEach(() => {
  navigator = new Navigator();
});

function touch(target: Element, from: number, to: number, steps = 4) {
  const send = (type: string, clientY: number) => {
    const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target, clientX: 50, clientY })];
    target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }));
  };
  send('touchstart', from);
  for (let step = 1; step <= steps; step++) send('touchmove', from + ((to - from) * step) / steps);
  const now = performance.now();
  // A finger that rests before it is lifted throws nothing.
  while (performance.now() < now + 20);
  send('touchmove', to);
  send('touchend', to);
}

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
  const height = () => Math.round((100 * (frame.element() as HTMLElement).offsetHeight) / window.innerHeight);
  await vi.waitFor(() => expect(height()).toBe(50));
  const list = screen.getByTestId('list').element();

  touch(list, 700, 440);
  await vi.waitFor(() => expect(height()).toBe(85));
  list.scrollTop = 300;
  touch(list, 300, 600);
  expect(height()).toBe(85);
  list.scrollTop = 0;
  touch(list, 300, 560);
  await vi.waitFor(() => expect(height()).toBe(50));
  expect(sheet.isOpen).toBe(true);
  touch(list, 400, 620);
  expect(sheet.isOpen).toBe(false);
});
