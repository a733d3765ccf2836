import type { ReactElement } from 'react';
import { flushSync } from 'react-dom';
import { onTestFinished } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { navigator, type PageHandle } from '@/core/navigator';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { type TestWorld, testWorld, type WorldOptions } from './test_world';

export interface TestScreen extends TestWorld {
  /** Opens the view as a page. */
  show(view: ReactElement): PageHandle;
}

/** A test world with theme and page stack on the screen: whatever the navigator opens is there to see and to touch. */
export async function testScreen(options: WorldOptions = {}): Promise<TestScreen> {
  const world = await testWorld(options);
  // Before the world ends, or views would look for what is gone.
  onTestFinished(cleanup);
  // A dialog that is still moving out would be found beside the next one.
  navigator.isStill = true;
  onTestFinished(() => {
    navigator.isStill = false;
  });
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
  // Drawn before it returns, as `render` does.
  return Object.assign(world, { show: (view: ReactElement) => flushSync(() => navigator.to({ view: () => view })) });
}
