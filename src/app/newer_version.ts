import { atMost } from '@/base/at_most';
import { describeError, log } from '@/base/log';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { AppLifecycle } from '@/platform/app_lifecycle';
import type { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { findNewerPage, followVersions, isOutdated } from '@/platform/offline';
import { Preferences } from '@/platform/preferences';

/** In milliseconds. */
const longestStoring = 5000;
const longestLook = 1000;

/** The next page finds all that was typed here, and what is just being stored no longer as unsaved. */
export async function keepUnsaved(): Promise<void> {
  await atMost(longestStoring, Promise.all(Draft.names('').map(Draft.stored)), undefined);
  const lifecycle = registry.find(AppLifecycle);
  lifecycle.leave();
  try {
    await registry.find(Preferences).saved();
  } catch (error) {
    lifecycle.lookAgain();
    throw error;
  }
}

/** From now on, a student who leaves the page open over an update is offered the newer version as soon as it is there. */
export const offerNewerVersions = (databases: BrowserDatabaseFactory): Promise<void> =>
  followVersions(() => void offer(databases));

/**
 * For a page that had to wait for the databases, perhaps for weeks: the files of its version may be gone by now, and nothing
 * has begun on it yet.
 */
export async function replaceOutdatedPage(databases: BrowserDatabaseFactory): Promise<void> {
  const isOld = await atMost(longestLook, isOutdated(), false).catch(() => false);
  if (!isOld) return;
  // Of several tabs that have waited, the student looks at one.
  await databases.reload({ returns: !document.hidden });
  // The rest is up to the next page.
  await new Promise(() => {});
}

const missedFiles = new Set<string>();

/**
 * The newer version brings what this one lacks. Where there is none, the file may come with the next try; but Firefox never
 * asks again for a script that has failed once, as long as the page is open.
 */
export function replaceMissingFile(databases: BrowserDatabaseFactory, error: unknown): void {
  const missing = describeError(error);
  const isMissedAgain = missedFiles.has(missing);
  missedFiles.add(missing);
  void offer(databases);
  findNewerPage()
    .then((isNewer) => {
      if (isMissedAgain && !isNewer) offerToOpenAnew(databases, '这部分内容没有加载成功');
    })
    .catch((error) => log('⚠️ 无法检查新版本: ', error));
}

async function offer(databases: BrowserDatabaseFactory): Promise<void> {
  if (await isOutdated().catch(() => false)) offerToOpenAnew(databases, '新版本已准备好');
}

function offerToOpenAnew(databases: BrowserDatabaseFactory, reason: string): void {
  navigator.snackbar(reason, '重新打开后即可使用，没写完的内容会保留', {
    action: { label: '重新打开', onTap: () => void openAnew(databases) },
    duration: 10_000,
    // Above, it would lie on what is being typed.
    position: 'bottom',
    once: true,
  });
}

async function openAnew(databases: BrowserDatabaseFactory): Promise<void> {
  try {
    await databases.reload({ returns: true });
  } catch (error) {
    tellFailure('暂时不能重新打开', '没写完的内容没有保存成功: ', error);
  }
}
