/*
 * Opens the update dialog on a test screen and leaves it as a student could. The forced offer has
 * a link for one store and `null` for the other, so one test meets both ways a store can fail.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppUpdateService, UpdateInfo } from '@/core/app_update_service';
import { MemoryLinkOpener } from '@/platform/memory_platform';
import { testScreen } from '@/testing/test_screen';
import { AppUpdateDialogs } from './update_dialog';

let opener: MemoryLinkOpener;

beforeEach(async () => {
  // `openStore` logs this error when the opener refuses the link, which the forced offer's
  // `javascript:` address brings about.
  const world = await testScreen({ expectedErrors: /无法启动链接/ });
  opener = world.find(MemoryLinkOpener);
  world.put(AppUpdateService, {});
});

const offer = (forceUpdate: boolean) =>
  new AppUpdateDialogs().open(
    new UpdateInfo(
      '2.0.0',
      16,
      '复习更顺手了。',
      '· 修正倒数日的提醒',
      forceUpdate,
      { qq: 'javascript:alert(1)' },
      null,
    ),
  );

test('a forced update is left only by the way to a store', async () => {
  const dialog = offer(true);
  await expect.element(page.getByText('发现重要更新')).toBeVisible();
  expect(page.getByText('稍后提醒').elements()).toHaveLength(0);
  await dialog.back();
  await page.getByText('统一应用商店').click();
  await expect.element(page.getByText('未找到应用商店的有效下载链接')).toBeVisible();
  expect(dialog.isOpen).toBe(true);
  // This link is not `null`, so the dialog closes first; the refusal shows afterwards, as a
  // message.
  await page.getByRole('button', { name: /腾讯应用宝/ }).click();
  await dialog.result;
  expect(opener.opened).toEqual([]);
  await expect.element(page.getByText('打开失败')).toBeVisible();
});

test('an optional one can wait', async () => {
  const dialog = offer(false);
  await page.getByText('稍后提醒').click();
  await dialog.result;
});
