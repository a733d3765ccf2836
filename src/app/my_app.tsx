import useMediaQuery from '@mui/material/useMediaQuery';
import { useEffect } from 'react';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { SystemBars } from '@/platform/system_bars';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';

/** The root view: theme, pages, and whatever has to happen once the first page is on the screen. */
export function MyApp({ onShown }: { onShown: () => Promise<void> }) {
  const mode = useMediaQuery('(prefers-color-scheme: dark)', { noSsr: true }) ? 'dark' : 'light';
  useEffect(() => registry.find(SystemBars).fitTo(mode), [mode]);
  useEffect(() => {
    const timer = setTimeout(() => onShown().catch((error) => log('❌ 延迟更新检查失败: ', error)), 1000);
    return () => clearTimeout(timer);
  }, [onShown]);
  return (
    <AppTheme mode={mode}>
      <div
        style={{ height: '100%' }}
        // A tap beside every control takes the focus away, which closes the keyboard.
        onClick={(event) => {
          if (event.defaultPrevented || !(event.target instanceof Element)) return;
          if (event.target.closest('input, textarea, button, a, select, label, [contenteditable], [tabindex="0"]'))
            return;
          // Where the page itself has the focus, WebKit would end what is selected in it.
          const field = document.activeElement?.closest<HTMLElement>('input, textarea, [contenteditable]');
          field?.blur();
        }}
      >
        <NavigatorView />
      </div>
    </AppTheme>
  );
}
