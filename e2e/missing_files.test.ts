/*
 * Takes files, storage or browser features away from the application and checks that it says what
 * is wrong and, where that is possible, goes on after a tap. Playwright's routes stand in for a
 * bad network, and scripts that run before the page's own stand in for odd browsers. The first
 * tests share one page, so each has to remove its routes again; first visits get a browser context
 * of their own, which starts with empty storage.
 */
import { fileURLToPath } from 'node:url';
import { beforeAll, expect, test } from 'vitest';
import { app, button, editor, openMainPage, openPhone, page, see, startApplication } from './roads';

startApplication();
beforeAll(() => openPhone());

const files = '**/assets/**';

test('a page is never shown without its styles', async () => {
  const styles = '**/assets/*.css';
  // The request succeeds, but with a login page in place of the styles, so waiting for the load
  // alone would not reveal that they are missing.
  await page.route(styles, (route) => route.fulfill({ contentType: 'text/html', body: '<p>请登录校园网</p>' }));
  await button('问一问').click();
  await button('重试').waitFor();
  await page.unroute(styles);
  await button('重试').click();
  await see('您可以尝试这些问题');
  // Others may still be on their way, for what the application loads after its start.
  const countRules = () => [...document.styleSheets].find(({ href }) => href?.includes('/chat_page-'))?.cssRules.length;
  // A sheet that is not found gives undefined and one without rules gives 0, and both fail here.
  // The function runs inside the page, so it can use nothing from this file's scope.
  expect(await page.evaluate(countRules)).toBeGreaterThan(0);
  await page.goBack();
});

test('a file that is missing for a while keeps nobody from going on', async () => {
  await page.route(files, (route) => route.abort());

  await button('记一记').click();
  await button('重试').click();
  // The first retry happens while the files are still blocked, so the button has to come back a
  // second time.
  await button('重试').waitFor();
  await page.unroute(files);
  await button('重试').click();
  await editor().fill('惯性');

  await page.goBack();
  await button('记一记').waitFor();
  // Blocked again to cover the other way out: here the user does not retry but returns, and opens
  // the same page once the files are there.
  await page.route(files, (route) => route.abort());
  await openMainPage('我的');
  await button('返回').click();
  await button('记一记').waitFor();
  await page.unroute(files);
  await openMainPage('我的');
  await page.getByRole('heading', { name: '我的' }).waitFor();
});

test('who misses a worker is offered the newer version that has it', async () => {
  const photo = fileURLToPath(new URL('turned_page.heic', import.meta.url));
  const phone = page.context();
  const worker = '**/image_worker*';
  const pageAddress = `${app.backend.url}/`;
  await page.goto(pageAddress);
  // The page that is already open keeps running its old code. Only a new request for its address
  // meets this document, which names a different script and so looks like a newer version.
  await phone.route(pageAddress, (route) => route.fulfill({ body: '<script src="/assets/newer.js"></script>' }));
  await phone.route(worker, (route) => route.abort());
  await button('拍一拍').click();
  // The wait starts before the tap, as the event could otherwise pass unnoticed. The same holds
  // for the load event below.
  const chooser = page.waitForEvent('filechooser');
  await button(/选择图片，AI帮你分析与解题/).click();
  await (await chooser).setFiles(photo);
  await see('图片处理失败，请重试');
  await phone.unroute(pageAddress);
  await phone.unroute(worker);
  // It must not go on in another tab, which has waited for that.
  const other = await phone.newPage();
  await other.goto(pageAddress);
  await other.getByText('应用已在其他标签页中打开').waitFor();
  await Promise.all([page.waitForEvent('load'), button('重新打开').click()]);
  await button('记一记').waitFor();
  await other.close();
});

test.each(['main-*.js', 'main-*.css', 'database_worker-*.js', 'sqlite3-*.wasm'])(
  'a first visit without %s says at once what is wrong, and goes on by one tap',
  async (file) => {
    // A fresh context has neither cache nor storage, so the file must come over the network and
    // the agreement of a first visit is due.
    const context = await page.context().browser()!.newContext();
    const first = await context.newPage();
    const missing = `**/assets/${file}`;
    // Schools send the page of their login in place of anything.
    await context.route(missing, (route) => route.fulfill({ contentType: 'text/html', body: '<p>请登录校园网</p>' }));
    await first.goto(app.backend.url);
    await first.getByText('应用还没有加载完成，请检查网络连接。').waitFor({ timeout: 10_000 });
    await context.unroute(missing);
    // Either wording will do, since the message can come from different stages of the start
    // depending on which file is missing.
    await first.getByText(/^重新(加载|启动)$/).click();
    await first.getByRole('button', { name: '同意', exact: true }).waitFor();
    await context.close();
  },
);

test('a style sheet that an extension of the browser brings along holds nothing up', async () => {
  const other = await page.context().browser()!.newContext();
  await other.addInitScript(() => {
    // The event is fired at the document and does not bubble, so a listener on the window gets it
    // only while capturing. Being used once, it adds the sheet at the first change of state,
    // before the document is complete.
    addEventListener(
      'readystatechange',
      () => {
        const link = Object.assign(document.createElement('link'), {
          rel: 'stylesheet',
          href: 'http://127.0.0.1:9/dark.css',
        });
        document.head.append(link);
      },
      { capture: true, once: true },
    );
  });
  const first = await other.newPage();
  await first.goto(app.backend.url);
  await first.getByRole('button', { name: '同意', exact: true }).waitFor();
  await other.close();
});

test('an address at which the browser keeps nothing says so', async () => {
  const other = await page.context().newPage();
  await other.route('http://school.test/**', async (route) => {
    const { pathname } = new URL(route.request().url());
    await route.fulfill({ response: await route.fetch({ url: app.backend.url + pathname }) });
  });
  await other.goto('http://school.test');
  await other.getByText('请换一个地址打开').waitFor();
});

test.each([
  [
    'a private window',
    "StorageManager.prototype.getDirectory = () => Promise.reject(new DOMException('', 'SecurityError'))",
  ],
  ['a browser without files', 'delete Navigator.prototype.storage'],
  [
    'a browser that forbids sites to keep anything',
    `const refuse = () => { throw new DOMException('', 'SecurityError'); };
    for (const name of ['sessionStorage', 'localStorage', 'indexedDB']) Object.defineProperty(window, name, { get: refuse });
    StorageManager.prototype.getDirectory = async () => refuse();`,
  ],
])('%s says at once that it keeps nothing', async (_, script) => {
  const other = await page.context().newPage();
  // Has to be in place before the page loads, since the application looks at its storage during
  // the start. In the third case merely reading `localStorage` throws.
  await other.addInitScript(script);
  await other.goto(app.backend.url);
  await other.getByText('请用普通窗口打开').waitFor();
  await other.close();
});

test('a first start without room for notes says what helps', async () => {
  const context = await page.context().browser()!.newContext();
  const first = await context.newPage();
  const session = await context.newCDPSession(first);
  // Leaves the origin 100,000 bytes, set before the first visit so that the very first attempt to
  // store anything meets the limit.
  await session.send('Storage.overrideQuotaForOrigin', { origin: app.backend.url, quotaSize: 100_000 });
  await first.goto(app.backend.url);
  await first.getByText('请清理手机的存储空间').waitFor();
  await context.close();
});

test.each([
  ['Mozilla/5.0 (Linux; Android 10)', 'Android System WebView'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 16_0 like Mac OS X)', '软件更新'],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', '换用最新版的 Chrome 或 Edge'],
])('an old engine loads nothing, and %s is told what to update', async (userAgent, advice) => {
  const context = await page.context().browser()!.newContext({ userAgent });
  const old = await context.newPage();
  const loaded: string[] = [];
  // Listens before the page is opened, so that a request for a file under `/assets/` cannot slip
  // by uncounted.
  old.on('request', (request) => loaded.push(request.url()));
  await old.addInitScript(() => {
    CSS.supports = () => false;
  });
  await old.goto(app.backend.url);
  await old.getByText(advice).waitFor();
  expect(loaded.filter((address) => address.includes('/assets/'))).toEqual([]);
  await context.close();
});
