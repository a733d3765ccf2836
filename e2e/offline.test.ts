/*
 * Tests what the service worker keeps on a phone: starting without a network, taking over new
 * versions, refusing broken ones and showing reminders. Each test has its own copy of the built
 * files, served by its own application and reached through a network that can be switched off. A
 * deployment is played by rewriting files in that copy and asking the browser to update its
 * worker. A version counts as kept once its cache holds the entry /complete, so tests wait for
 * that before they cut the network or deploy again.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Application, openRoute, staticFolder, waitUntilKept } from './application';
import { LastingPhone } from './lasting_phone';
import { Network } from './network';

let folder: string;
let app: Application;
let network: Network;
let phone: LastingPhone;
let page: Page;

// The order matters: the application serves the copied folder, the network leads to the running
// backend, and the phone needs both.
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'deployed-'));
  // Tests rename, rewrite and delete these files, which must not touch the folder that the copy is
  // made from.
  cpSync(staticFolder, folder, { recursive: true });
  const worker = join(folder, 'offline_worker.js');
  // The worker gives a page time to start before it looks for lost files; no test needs to wait that long.
  writeFileSync(worker, readFileSync(worker, 'utf8').replace('10_000', '1_000'));
  app = await Application.start({ staticFolder: folder });
  network = await Network.to(app.backend.url);
  await takeNewPhone();
});
afterEach(async () => {
  await phone.end();
  network.close();
  await app.close();
  rmSync(folder, { recursive: true });
});

async function takeNewPhone(number?: string, prepare = ''): Promise<void> {
  // Before the first test there is no phone yet. Later the variable still holds the one that
  // afterEach has ended, so ending a phone twice must do no harm.
  await phone?.end();
  phone = new LastingPhone({ serviceWorkers: 'allow' });
  page = await phone.open('about:blank');
  // An init script runs only in documents loaded after it was added, hence the blank page first
  // and the application after it.
  await page.addInitScript(prepare);
  await app.begin(page, { address: network.address, number });
}

const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
/**
 * Counts finished versions. A cache that is still being filled has no /complete, so with one
 * finished and one half-filled cache the result is 1.
 */
const versions = () =>
  page.evaluate(async () => {
    const names = (await caches.keys()).filter((name) => name.startsWith('version-'));
    const complete = await Promise.all(names.map(async (name) => (await caches.open(name)).match('/complete')));
    return complete.filter(Boolean).length;
  });

async function writeNote(text: string): Promise<void> {
  await button('记一记').click();
  const editor = page.locator('.ql-editor[contenteditable=true]').last();
  await editor.click();
  await page.keyboard.type(text);
  app.backend.controls.reset();
  await button('保存').click();
  await button('编辑笔记').waitFor();
}

/** All files get new names, as if each had changed. */
function deployNewVersion(): void {
  // Puts an n behind the eight characters of the hash: main-AbCd1234.js becomes main-AbCd1234n.js,
  // and at the next deployment main-AbCd1234nn.js. The n* in the pattern lets a name that was
  // already changed match again.
  const rename = (text: string) => text.replace(/(-[\w-]{8}n*)\.(js|css|wasm|woff2?|ttf)\b/g, '$1n.$2');
  // The list of names is complete before the first file is renamed, so no file is met a second
  // time under its new name.
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    const path = join(folder, name);
    // References inside the files change by the same rule as the names, so they still fit
    // together. The content is written first, while the path is still the old one.
    if (/\.(js|css|html)$/.test(name)) writeFileSync(path, rename(readFileSync(path, 'utf8')));
    if (rename(name) !== name) renameSync(path, join(folder, rename(name)));
  }
  const worker = join(folder, 'offline_worker.js');
  // The match ends before the closing quote, so "abc" becomes "abcn". The cache is named after
  // this version, and takeNewVersion waits for that name.
  writeFileSync(worker, readFileSync(worker, 'utf8').replace(/version = "\w+/, '$&n'));
}

/** While the page is open. */
async function takeNewVersion(): Promise<void> {
  deployNewVersion();
  const version = readFileSync(join(folder, 'offline_worker.js'), 'utf8').match(/version = "(\w+)/)![1]!;
  // Waits for an active worker first, so a page whose first version never got installed would hang
  // here.
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  // Asks for the one cache by name. A count could not tell the new version from older ones that
  // are still there.
  const isComplete = (name: string) => caches.match('/complete', { cacheName: `version-${name}` }).then(Boolean);
  await expect.poll(() => page.evaluate(isComplete, version), { timeout: 40_000 }).toBe(true);
}

/** What becomes of its worker. */
const tryNewVersion = () =>
  page.evaluate(async () => {
    const registration = await (await navigator.serviceWorker.ready).update();
    // The worker just found is the installing one. Its first change of state tells its fate:
    // "installed" if it accepted the files, "redundant" if its installation failed. The script
    // must differ from the last one, or there is no installing worker to listen to.
    const worker = Object(registration).installing as ServiceWorker;
    return new Promise((resolve) => worker.addEventListener('statechange', () => resolve(worker.state)));
  });

/** What stands there for a student who has only typed notes. Whenever there was a network, these may have got keywords. */
const pagesWithoutNetwork = {
  '/note/search': /准备开始你的搜索之旅|热门关键词/,
  '/keyword_explorer': '关键词云',
  '/flashcard_summary': '题库还是空的',
  '/flashcard_summary/mistake_book': '错题本暂无内容',
  '/my_uploads': '还没有上传的图片题卡',
  '/review': '太棒了！',
  '/review_summary': '掌握程度分布',
  '/statistics': '关键数据',
  '/tools': '即将到来',
  '/time-wall': '时光墙还没有任何倒数日',
  '/settings': '学科管理',
  '/subject-tag-management': '默认学科',
  '/user/profile': '个人资料',
  '/chat': '您可以尝试这些问题',
  '/history/search': '匹配的消息条数',
  '/study-room': '加入自习室',
  '/study-room/create': '创建房间',
  '/grade-input': '选择学科',
};

test('whoever has seen only the first page has all others, and also after updates', async () => {
  await takeNewPhone('13800138000');
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  // The phone has shown nothing but its first page when the network goes, so the other pages can
  // come only from what was kept.
  await findAllWithoutNetwork('勾股定理', { isReopened: true });
  await takeNewVersion();
  await findAllWithoutNetwork('浮力', { isReopened: true });
  await takeNewVersion();
  // This time the page is not reopened: it still runs the version before the update and must find
  // its own parts while the newer version is already complete.
  await findAllWithoutNetwork('惯性', { isReopened: false });
}, 120_000);

/** Ends with a network, on a page of the newest version. */
async function findAllWithoutNetwork(text: string, { isReopened }: { isReopened: boolean }): Promise<void> {
  // Ends the browser and not just the page, so nothing held in memory can help the next start.
  const reopen = async () => {
    await phone.kill();
    page = await phone.open(network.address);
  };
  // The network must be gone before reopening; otherwise the start itself could fetch files.
  network.become('absent');
  if (isReopened) await reopen();
  await writeNote(text);
  await page.getByText(text).last().waitFor();
  // Inside the loop, text is the one expected on the route and hides the note's text.
  for (const [route, text] of Object.entries(pagesWithoutNetwork)) {
    await openRoute(page, route);
    await page.getByText(text).last().waitFor();
  }
  // The next deployment needs a network to be noticed, and a page that starts with the version
  // installed last.
  network.become('good');
  await reopen();
}

test('an iPhone keeps the application, too, and says how the notes stay', async () => {
  // Two traits are imitated before the application loads: requestIdleCallback is missing, and the
  // vendor is Apple. Filling the cache must work without idle callbacks.
  await takeNewPhone(
    undefined,
    `delete window.requestIdleCallback;
    Object.defineProperty(Navigator.prototype, 'vendor', { get: () => 'Apple Computer, Inc.' });`,
  );
  await page.getByText('添加到主屏幕').waitFor();
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
});

test('without a network the application opens again, with library, formulas and what was half typed', async () => {
  await writeNote('勾股定理 $a^2+b^2=c^2$');
  await button('返回').click();
  await button('记一记').click();
  await page.locator('.ql-editor[contenteditable=true]').last().click();
  await page.keyboard.type('没写完的');
  // Both the files and the draft must be stored before the caches are emptied and the page is
  // reloaded.
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  await waitUntilKept(page, '没写完的');
  // A browser that has cleared its caches fills them again at the next start.
  await page.evaluate(async () => Promise.all((await caches.keys()).map((name) => caches.delete(name))));
  await page.reload();
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  // Also when only one file is lost.
  const sound = '/sounds/exam_reminder.wav';
  // Deleting gives true only if the entry was there, so the check below also proves that the sound
  // had been kept.
  const loseFile = async (path: string) => {
    const version = (await caches.keys()).find((name) => name.startsWith('version-'));
    return (await caches.open(version!)).delete(path);
  };
  expect(await page.evaluate(loseFile, sound)).toBe(true);
  // The reload sets off the search for lost files. The version already counts as complete, so the
  // test has to look for the sound itself.
  await page.reload();
  await expect
    .poll(() => page.evaluate((path) => caches.match(path).then(Boolean), sound), { timeout: 40_000 })
    .toBe(true);

  network.become('absent');
  await phone.kill();
  page = await phone.open(network.address);
  await page.getByText('勾股定理').first().waitFor();
  const fonts = readdirSync(join(folder, 'assets')).filter((name) => /^KaTeX.*woff2$/.test(name));
  // With an empty list the next check would pass without having loaded a single font.
  expect(fonts.length).toBeGreaterThan(0);
  const load = (names: string[]) => Promise.all(names.map(async (name) => (await fetch(`/assets/${name}`)).ok));
  expect(await page.evaluate(load, fonts)).not.toContain(false);
  // Media players ask for files in pieces, so a kept file must answer ranges as a server does.
  // Bytes 0-3 are four bytes, the RIFF that opens a WAV file. The header has the form "bytes
  // 0-3/total", and only the part before the slash is compared.
  const loadPart = async (path: string) => {
    const part = await fetch(path, { headers: { range: 'bytes=0-3' } });
    return [part.status, part.headers.get('content-range')?.split('/')[0], await part.text()];
  };
  expect(await page.evaluate(loadPart, sound)).toEqual([206, 'bytes 0-3', 'RIFF']);
  await button('记一记').click();
  await page.getByText('没写完的').last().waitFor();
  await button('返回').click();
  // A page that was never opened before.
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name: '工具' }).click();
  await page.getByText('倒数日').last().waitFor();
});

test('a new version comes by itself and costs no half-typed text', async () => {
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  const worker = join(folder, 'offline_worker.js');
  // Only the version's name changes here; the assets keep theirs. The changed title and icon below
  // show which version a page is served from.
  const newer = readFileSync(worker, 'utf8').replace(/version = "\w+"/, 'version = "newer"');
  const index = join(folder, 'index.html');
  await button('记一记').click();
  await page.locator('.ql-editor[contenteditable=true]').last().click();
  await page.keyboard.type('没写完的');
  writeFileSync(worker, newer);
  writeFileSync(index, readFileSync(index, 'utf8').replace('<title>晴窗手帐', '<title>新晴窗手帐'));
  writeFileSync(join(folder, 'images/icon.svg'), '<svg/>');
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  // The old version stays complete beside the new one, since the open page still lives on it. The
  // unchanged title then shows that the page was not reloaded under the student's hands.
  await expect.poll(versions, { timeout: 40_000 }).toBe(2);
  expect(await page.title()).toBe('晴窗手帐');
  await page.keyboard.type('现在写完了');
  await waitUntilKept(page, '没写完的现在写完了');

  await page.reload();
  expect(await page.title()).toBe('新晴窗手帐');
  // The icon's address is the same in both versions, so this tells that the answer comes from the
  // new one.
  expect(await page.evaluate(async () => (await fetch('/images/icon.svg')).text())).toBe('<svg/>');
  await button('记一记').click();
  await page.getByText('没写完的现在写完了').last().waitFor();
});

test('a page left open over two updates leads to the newer version, with what was half typed', async () => {
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  await button('记一记').click();
  await page.locator('.ql-editor[contenteditable=true]').last().click();
  await page.keyboard.type('没写完的');
  await takeNewVersion();
  await takeNewVersion();
  // The browser's own HTTP cache might still hold the old parts. With it emptied, and the server's
  // files renamed twice, saving cannot load what it needs and the page has to offer a fresh start.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Network.clearBrowserCache');
  await page.keyboard.type('现在写完了');
  await button('保存').click();
  await page.getByText('保存笔记失败').waitFor();
  await button('重新打开').click();
  await button('记一记').click();
  await page.getByText('没写完的现在写完了').last().waitFor();
  await button('保存').click();
  await button('编辑笔记').waitFor();
});

test('a tab that has waited for its turn over two updates begins with the newest version', async () => {
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  const [waiting, behind] = [await page.context().newPage(), await page.context().newPage()];
  // Here a browser calls all its tabs visible.
  await behind.addInitScript("Object.defineProperty(document, 'hidden', { value: true })");
  // Both tabs must have loaded the old version and be waiting before anything is deployed.
  for (const tab of [waiting, behind]) {
    await tab.goto(network.address);
    await tab.getByText('应用已在其他标签页中打开').waitFor();
  }
  await takeNewVersion();
  await takeNewVersion();
  // Closing the page that holds the application gives the turn to a waiting tab.
  await page.close();
  // Two deployments have put two n's at the end of the script's name, so this tab has loaded
  // itself anew with the second one instead of going on with its old page.
  await expect.poll(() => waiting.locator('script[type=module]').getAttribute('src')).toMatch(/nn\.js$/);
  await waiting.getByRole('button', { name: '记一记' }).waitFor();
  // The student is here, and the other tab takes nothing away.
  await expect(waiting.waitForEvent('domcontentloaded', { timeout: 3000 })).rejects.toThrow('Timeout');
});

test('a part that is never kept and gone from the server brings the newer version at once', async () => {
  await takeNewPhone('13800138000');
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  // Nobody calls update() here, unlike in takeNewVersion. The failed download of the HEIC part
  // must itself lead to the new version.
  deployNewVersion();
  await button('拍一拍').click();
  // Listening starts before the click, or the event could be missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '选择图片，AI帮你分析与解题' }).click();
  await (await chooser).setFiles(fileURLToPath(new URL('turned_page.heic', import.meta.url)));
  await page.getByText('读取 HEIC 图片的组件需要联网下载，请稍后重试').waitFor();
  await expect.poll(versions, { timeout: 40_000 }).toBe(2);
  await button('重新打开').click();
  await expect.poll(() => page.locator('script[type=module]').getAttribute('src')).toMatch(/n\.js$/);
  await button('记一记').waitFor();
});

test('on a nearly full phone a new version takes the room of older ones, and none of the notes', async () => {
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  const browser = await page.context().newCDPSession(page);
  const usage = async () => (await page.evaluate(() => navigator.storage.estimate())).usage!;
  const before = await usage();
  // Leaves 5 MB beyond what is in use. If that is 30 MB, the quota is 35 MB, and after each new
  // version less than 32 MB may be taken.
  await browser.send('Storage.overrideQuotaForOrigin', { origin: network.address, quotaSize: before + 5e6 });
  const worker = join(folder, 'offline_worker.js');
  for (const name of ['newer', 'newest']) {
    writeFileSync(worker, readFileSync(worker, 'utf8').replace(/version = "\w+"/, `version = "${name}"`));
    await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
    const isComplete = (name: string) => caches.match('/complete', { cacheName: `version-${name}` }).then(Boolean);
    await expect.poll(() => page.evaluate(isComplete, name), { timeout: 40_000 }).toBe(true);
    expect(await usage()).toBeLessThan(before + 2e6);
    // Puts the page on the version just installed, so that the next round has an older one to
    // clear away.
    await page.reload();
  }
  // Notes share the quota with the kept files, so writing one must still succeed and last over a
  // reload.
  await writeNote('浮力');
  await page.reload();
  await page.getByText('浮力').last().waitFor();
});

test('a version that is taken back leaves the phones', async () => {
  // The page's fetch passes through the worker, so this reads the title that the next start would
  // show, without reloading.
  const title = () => page.evaluate(async () => (await (await fetch('/')).text()).match(/<title>(.*)</)![1]);
  const worker = join(folder, 'offline_worker.js');
  const index = join(folder, 'index.html');
  const [script, html] = [worker, index].map((path) => readFileSync(path, 'utf8')) as [string, string];
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  // Written before the deployment, which renames the references in this page and leaves the title
  // as it is.
  writeFileSync(index, html.replace('<title>晴窗手帐', '<title>坏了'));
  await takeNewVersion();
  await page.reload();
  expect(await page.title()).toBe('坏了');
  // Only the worker and the first page go back. The assets keep their new names in the folder, so
  // the older version has to use files the phone still has.
  writeFileSync(worker, script);
  writeFileSync(index, html);
  await page.evaluate(async () => (await navigator.serviceWorker.ready).update());
  await expect.poll(title, { timeout: 40_000 }).toBe('晴窗手帐');
  await page.reload();
  expect(await page.title()).toBe('晴窗手帐');
});

test('a half-finished deployment is not taken over', async () => {
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  const worker = join(folder, 'offline_worker.js');
  const index = join(folder, 'index.html');
  const [script, html] = [worker, index].map((path) => readFileSync(path, 'utf8')) as [string, string];
  // Three states a server may show between two versions: a first page naming a script the worker
  // does not list, a notice in place of the application, and a listed file that does not exist. In
  // the last case the answer looks like a success, so its status alone proves nothing.
  const halves = {
    otherFiles: [script, html.replace(/\/assets\/[^"]+\.js/, '/assets/other.js')],
    atWork: [script, '<p>系统维护中</p>'],
    // The server answers this one with its first page.
    missingFile: [script.replace('files = [', 'files = ["/missing",'), html],
  };
  for (const [version, [script, html]] of Object.entries(halves)) {
    // Each case has its own version name; the second and third would otherwise be harder to tell
    // from the first in the caches.
    writeFileSync(worker, script!.replace(/version = "\w+"/, `version = "${version}"`));
    writeFileSync(index, html!);
    // The version stands on both sides so that a failing comparison names its case. If each
    // refused version left its cache behind, three of them and the good one would make four; the
    // check below allows two.
    expect([version, await tryNewVersion()]).toEqual([version, 'redundant']);
  }
  // Their files must not pile up.
  expect((await page.evaluate(() => caches.keys())).filter((name) => name.startsWith('version-'))).toHaveLength(2);
  await page.reload();
  await button('记一记').waitFor();
});

test('a first visit on a bad network goes on by itself', async () => {
  const sound = join(folder, 'sounds/exam_reminder.wav');
  const content = readFileSync(sound);
  // With one listed file missing, the first installation cannot succeed.
  rmSync(sound);
  // The phone has already visited in beforeEach. Without worker and caches the next load is a
  // first visit again.
  await page.evaluate(async () => {
    await (await navigator.serviceWorker.getRegistration())?.unregister();
    for (const name of await caches.keys()) await caches.delete(name);
  });
  // Installed before the reload, so that the new page's timers obey the test's clock.
  await page.clock.install();
  await page.reload();
  // Each poll moves the clock one second on. Caches without a registration mean that an
  // installation began and failed, as a browser drops a registration whose first worker could not
  // be installed.
  const isGivenUp = async () => {
    await page.clock.runFor(1000);
    return page.evaluate(
      async () => (await caches.keys()).length > 0 && !(await navigator.serviceWorker.getRegistration()),
    );
  };
  await expect.poll(isGivenUp, { timeout: 40_000 }).toBe(true);
  writeFileSync(sound, content);
  // Six minutes pass on the page's clock with no reload, so the new attempt must come from the
  // page itself.
  await page.clock.runFor('06:00');
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
});

test('a tap on a reminder leads to its countdown, on the open page and by a new one', async () => {
  await page.context().grantPermissions(['notifications']);
  await expect.poll(versions, { timeout: 40_000 }).toBe(1);
  await page.clock.install({ time: '2027-03-01T20:00+08:00' });
  await page.reload();
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name: '工具' }).click();
  await button('添加倒数日').click();
  await button('考试').click();
  await page.getByRole('textbox', { name: '标题' }).fill('月考');
  await page.getByRole('spinbutton', { name: '日' }).getByText('1', { exact: true }).click();
  await button('创建倒数日').click();
  await page.getByText('月考 已添加到倒数日列表').waitFor();

  // Moves the page's clock on by a minute per poll until the worker has exactly one notification
  // on show.
  const waitForReminder = async () => {
    const countShown = async () => (await (await navigator.serviceWorker.ready).getNotifications()).length;
    const passTime = async () => {
      await page.clock.runFor(60_000);
      return page.evaluate(countShown);
    };
    await expect.poll(passTime, { timeout: 40_000 }).toBe(1);
  };
  /** Only the browser's own event may open or show a window. Gives the address that would open. */
  const tap = () =>
    page
      .context()
      .serviceWorkers()[0]!
      .evaluate(async () => {
        const { registration, clients, WindowClient, NotificationEvent, dispatchEvent } = Object(globalThis);
        const [notification] = await registration.getNotifications();
        const event = new NotificationEvent('notificationclick', { notification });
        // The browser throws when waitUntil is called on an event made by a script, so the handler
        // gets an empty one.
        event.waitUntil = () => {};
        return new Promise<string | null>((resolve) => {
          // Whichever the handler calls first decides the result: openWindow gives the address,
          // focus gives null. Both must be replaced before the event is sent.
          clients.openWindow = resolve;
          WindowClient.prototype.focus = () => resolve(null);
          dispatchEvent(event);
        });
      });
  const detail = page.getByRole('heading', { name: '倒数日详情' });

  await waitForReminder();
  // This tab has the same origin but shows only a document. The tap must pass it over and bring
  // the application's page forward, hence null.
  await (await page.context().newPage()).goto(`${network.address}/documents/help.html`);
  expect(await tap()).toBe(null);
  await detail.waitFor();

  await waitForReminder();
  // Takes the application's page away, so that the tap has to open a window.
  await page.goto('about:blank');
  const countPages = async () => (await Object(globalThis).clients.matchAll()).length;
  // The one that is left shows a document.
  await expect.poll(() => page.context().serviceWorkers()[0]!.evaluate(countPages)).toBe(1);
  // The address given to openWindow begins at the root, so the network's address goes in front.
  await page.goto(network.address + (await tap()));
  await detail.waitFor();
  // After the countdown has opened, no query may be left in the address.
  expect(new URL(page.url()).search).toBe('');
});
