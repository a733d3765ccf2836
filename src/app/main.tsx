import { createRoot, type Root } from 'react-dom/client';
import { isFileMissing, log, reasonOf, replacePrint } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { today } from '@/core/today';
import { StoredDrafts } from '@/data/stored_drafts';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { BackStack } from '@/platform/back_stack';
import { appPlatform } from '@/platform/browser_platform';
import type { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { damageNotice } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { idleTime } from '@/platform/idle';
import { isInShell } from '@/platform/in_shell';
import { keepOffline } from '@/platform/offline';
import { Preferences } from '@/platform/preferences';
import { StorageGuard } from '@/platform/storage_guard';
import { followTranslations } from '@/platform/translations';
import { FailureBoundary } from '@/widgets/failure_boundary';
import { appPages } from './app_pages';
import { features } from './features';
import { InitialBinding } from './initial_binding';
import { MyApp } from './my_app';
import { keepUnsaved, offerNewerVersions, replaceMissingFile, replaceOutdatedPage } from './newer_version';
import { AlreadyOpen, InsecureAddress, PrivateWindow, StartFailure } from './start_pages';

export async function main(databases: BrowserDatabaseFactory): Promise<void> {
  followTranslations();
  const root = createRoot(document.getElementById('root')!);
  if (!window.isSecureContext) {
    root.render(<InsecureAddress />);
    return;
  }
  if (await refusesFiles()) {
    root.render(<PrivateWindow />);
    return;
  }
  try {
    await own(databases, root);
    const allowsHttp = () => !AppConfig.instance.isHttpsEnforced;
    for (const [key, ability] of await appPlatform({ allowsHttp })) registry.put(key, ability, { permanent: true });
    databases.beforeReload = keepUnsaved;
    removeTemporaryFiles();
    const binding = new InitialBinding(databases);
    await binding.dependencies();
    await registry.find(StoredDrafts).end();
    if (!import.meta.env.DEV)
      replacePrint((_line, error) => isFileMissing(error) && replaceMissingFile(databases, error));
    navigator.isStill = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
    navigator.attach(appPages, registry.find(BackStack));
    navigator.toNamed('/');
    // For looking at one page again and again: http://…/#/gallery
    if (import.meta.env.DEV && location.hash) navigator.toPath(location.hash.slice(1));
    const onShown = () => finishStart(databases);
    root.render(
      <FailureBoundary fallback={(_retry, error) => <StartFailure error={error} />}>
        {() => <MyApp onShown={onShown} />}
      </FailureBoundary>,
    );
    followFields().catch((error) => log('❌ 无法读取粘贴的内容: ', error));
    await binding.databasesOpened();
  } catch (error) {
    log('❌ 启动失败: ', error);
    root.render(<StartFailure error={error} />);
  }
}

/** Some browsers do so in private windows or always, and all where the student has forbidden sites to keep anything. */
async function refusesFiles(): Promise<boolean> {
  try {
    await window.navigator.storage.getDirectory();
    return false;
  } catch {
    return true;
  }
}

/** Cropped photos, for example, are of no use to a later run. */
function removeTemporaryFiles(): void {
  registry
    .find(AppFiles)
    .delete('temporary')
    .catch((error) => log('⚠️ 清理临时文件失败: ', error));
}

/** Only one tab can own the databases. A second one says so, and takes over when the first is closed or gives way. */
async function own(databases: BrowserDatabaseFactory, root: Root): Promise<void> {
  databases.onRestored = () => navigator.snackbar('提示', damageNotice, { tone: 'warning', duration: 10_000 });
  if (await databases.claim()) return;
  root.render(<AlreadyOpen onTakeOver={() => databases.askOwner()} />);
  await databases.claimWhenFree();
  await replaceOutdatedPage(databases);
}

/** Code that is loaded by a tap has no page on which its absence could show. */
window.addEventListener('unhandledrejection', (event) => {
  log('❌ 未处理的错误: ', event.reason);
  if (!isFileMissing(event.reason)) return;
  event.preventDefault();
  navigator.snackbar('加载失败', reasonOf(event.reason), { position: 'bottom', tone: 'error' });
});

/** What no student waits for. Earlier it would take its time from the first notes, and so would its code. */
async function finishStart(databases: BrowserDatabaseFactory): Promise<void> {
  const own = [followScrolling, followKeys, loadSynonyms, heedMemoryPressure];
  for (const task of [...features.map(({ afterStart }) => afterStart), ...own]) {
    Promise.resolve()
      .then(task)
      .catch((error) => log('❌ 启动后的任务失败: ', error));
  }
  if (import.meta.env.PROD) void idleTime().then(() => Promise.all([keepOffline(), offerNewerVersions(databases)]));
  warnOfLostNotes().catch((error) => log('⚠️ 无法检查存储空间: ', error));
  // In a browser a newer version comes by itself.
  if (isInShell()) await (await import('@/widgets/update/update_dialog')).followUpdates();
}

/** The first page has no field to paste into. The next one may be opened before the first notes are there. */
async function followFields(): Promise<void> {
  (await import('@/widgets/paste/plain_fields')).followPastes();
}

/** The drawer and all pages that are swiped go by the end of their scrolling. */
async function followScrolling(): Promise<void> {
  if (!('onscrollend' in window)) (await import('@/platform/scroll_ends')).tellScrollEnds();
}

async function followKeys(): Promise<void> {
  (await import('@/widgets/navigation/scroll_keys')).followScrollKeys();
}

async function loadSynonyms(): Promise<void> {
  const { SynonymService } = await import('@/data/synonym/synonym_service');
  await registry.find(SynonymService).init();
}

async function heedMemoryPressure(): Promise<void> {
  const { ImageProcessingUtils } = await import('@/widgets/images/image_processing_utils');
  registry.find(AppLifecycle).onMemoryPressure(() => ImageProcessingUtils.cleanupImageCache());
}

async function warnOfLostNotes(): Promise<void> {
  const guard = registry.find(StorageGuard);
  const warn = (text: string) => navigator.snackbar('提示', text, { tone: 'warning', duration: 10_000 });
  if (await guard.isAtRisk()) warn('手机存储空间不足，请尽快清理，否则笔记可能丢失');
  const preferences = registry.find(Preferences);
  if (!guard.isForgetful || preferences.getString('forgetful_browser_day') === today.key) return;
  preferences.setString('forgetful_browser_day', today.key);
  warn('七天不打开，这个浏览器会删除笔记。请用“共享”菜单添加到主屏幕，以后从那里打开');
}
