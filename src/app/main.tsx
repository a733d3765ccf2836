import { createRoot, type Root } from 'react-dom/client';
import { describeError, log, replacePrint } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { AppUpdateService } from '@/core/app_update_service';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { BrowserBackStack } from '@/platform/back_stack';
import { browserPlatform } from '@/platform/browser_platform';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { appPages } from './app_pages';
import { InitialBinding } from './initial_binding';
import { MyApp } from './my_app';
import { AlreadyOpen, StartFailure } from './start_pages';

async function main(): Promise<void> {
  const root = createRoot(document.getElementById('root')!);
  try {
    const factory = await ownDatabases(root);
    const allowsHttp = () => !AppConfig.instance.isHttpsEnforced;
    for (const [key, ability] of browserPlatform({ allowsHttp })) registry.put(key, ability, { permanent: true });
    await new InitialBinding(factory).dependencies();
    if (!import.meta.env.DEV) replacePrint(() => {});
    navigator.attach(appPages, new BrowserBackStack());
    navigator.toNamed('/');
    root.render(<MyApp onShown={checkForUpdate} />);
  } catch (error) {
    log('❌ 启动失败: ', error);
    root.render(<StartFailure reason={describeError(error)} />);
  }
}

/** Only one tab can own the databases. A second one says so and takes over when the first is closed. */
async function ownDatabases(root: Root): Promise<BrowserDatabaseFactory> {
  const factory = new BrowserDatabaseFactory();
  if (!(await factory.claim())) {
    root.render(<AlreadyOpen />);
    await factory.claimWhenFree();
  }
  return factory;
}

const checkForUpdate = async () => registry.find(AppUpdateService).silentCheck();

void main();
