import { beforeAll, expect, test } from 'vitest';
import { app, button, editor, openMainPage, openPhone, page, startApplication } from './roads';

startApplication();
beforeAll(() => openPhone());

const files = '**/assets/**';

test('a file that is missing for a while keeps nobody from going on', async () => {
  await page.route(files, (route) => route.abort());

  await button('记一记').click();
  await button('重试').click();
  await button('重试').waitFor();
  await page.unroute(files);
  await button('重试').click();
  await editor().fill('惯性');

  await page.goBack();
  await button('记一记').waitFor();
  await page.route(files, (route) => route.abort());
  await openMainPage('我的');
  await button('返回').click();
  await button('记一记').waitFor();
  await page.unroute(files);
  await openMainPage('我的');
  await page.getByRole('heading', { name: '我的' }).waitFor();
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

test('a phone with an old engine is told what to update, and loads nothing else', async () => {
  const old = await page.context().newPage();
  const loaded: string[] = [];
  old.on('request', (request) => loaded.push(request.url()));
  await old.addInitScript(() => {
    CSS.supports = () => false;
  });
  await old.goto(app.backend.url);
  await old.getByText('请更新系统组件').waitFor();
  expect(loaded.filter((address) => address.includes('/assets/'))).toEqual([]);
});
