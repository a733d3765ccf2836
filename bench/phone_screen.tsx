import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { navigator } from '@/core/navigator';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';

/** Gives the element in which the application's pages are shown from now on, without animations. */
export function showPages(): HTMLElement {
  navigator.isStill = true;
  const host = document.body.appendChild(document.createElement('div'));
  host.style.height = '100vh';
  flushSync(() =>
    createRoot(host).render(
      <AppTheme mode="light">
        <NavigatorView />
      </AppTheme>,
    ),
  );
  return host;
}

export const nextFrame = () => new Promise(requestAnimationFrame);
