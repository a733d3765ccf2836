import type { Page } from 'playwright-core';
import { afterAll, beforeAll, test } from 'vitest';
import { Application } from './application';

let app: Application;
let page: Page;
beforeAll(async () => {
  app = await Application.start();
  page = await app.openPhone();
});
afterAll(() => app?.close());

const files = '**/assets/**';
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();

async function choose(mainPage: string): Promise<void> {
  await button('打开菜单').click();
  await page.getByRole('navigation').getByRole('button', { name: mainPage }).click();
  // Only a shut drawer has this name.
  await button('打开菜单').waitFor();
}

test('a file that is missing for a while keeps nobody from going on', async () => {
  await page.route(files, (route) => route.abort());

  await button('记一记').click();
  await button('重试').click();
  await button('重试').waitFor();
  await page.unroute(files);
  await button('重试').click();
  await page.locator('.ql-editor').last().fill('惯性');

  await page.goBack();
  await button('记一记').waitFor();
  await page.route(files, (route) => route.abort());
  await choose('我的');
  await button('返回').click();
  await button('记一记').waitFor();
  await page.unroute(files);
  await choose('我的');
  await page.getByRole('heading', { name: '我的' }).waitFor();
});
