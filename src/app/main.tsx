import { createRoot } from 'react-dom/client';
import { describeError, log, replacePrint } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { BrowserBackStack } from '@/platform/back_stack';
import { browserPlatform } from '@/platform/browser_platform';
import { appPages } from './app_pages';
import { InitialBinding } from './initial_binding';
import { MyApp } from './my_app';

async function main(): Promise<void> {
  const root = createRoot(document.getElementById('root')!);
  try {
    for (const [key, ability] of browserPlatform()) registry.put(key, ability, { permanent: true });
    await new InitialBinding().dependencies();
    if (!import.meta.env.DEV) replacePrint(() => {});
    navigator.attach(appPages, new BrowserBackStack());
    navigator.toNamed('/');
    root.render(<MyApp onShown={async () => {}} />);
  } catch (error) {
    log('❌ 启动失败: ', error);
    root.render(<StartFailure error={error} />);
  }
}

/** Without its services no page could work, so this stands alone. */
function StartFailure({ error }: { error: unknown }) {
  return (
    <main style={{ padding: 24, font: '16px/1.6 sans-serif' }} role="alert">
      <h1 style={{ fontSize: 20 }}>应用启动失败</h1>
      <p>请关闭后重新打开。您的笔记仍保存在本机上。</p>
      <pre style={{ whiteSpace: 'pre-wrap', fontSize: 12 }}>{describeError(error)}</pre>
      <button type="button" onClick={() => location.reload()}>
        重新启动
      </button>
    </main>
  );
}

void main();
