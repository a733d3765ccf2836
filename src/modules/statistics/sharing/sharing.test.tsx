/*
 * Tests the way from the share button to the sheet and on to clipboard and system sharing.
 * Requests to the server stay open until a test calls `answer`, which lets things happen in
 * between: another dialog, another student, a closed page. The clipboard is kept in memory, and
 * the QR code is read back from its picture.
 */
import jsqr from 'jsqr';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { ApiResponse } from '@/core/network/api_response';
import { ShareData } from '@/models/share_data';
import { UserModel } from '@/models/user_model';
import { AuthController } from '@/modules/account/auth_controller';
import { MemoryClipboard } from '@/platform/memory_platform';
import { type ShareAnswer, ShareSheet } from '@/platform/share_sheet';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { StatisticsSyncService } from '../statistics_sync_service';
import { ShareButton } from './share_button';
import { formatExpiry, invitationText } from './statistics_share';

/**
 * 320 characters after the path make a dense code, a harder case for reading it back than a short
 * link.
 */
const link = `https://study.example.com/shares/${'aB3dE6_-'.repeat(40)}`;
/**
 * The leading zero shows that the access code stays text. The expiry is thirty days after the
 * test's present.
 */
const shared = new ShareData('code', '012345', link, link, new Date(2027, 3, 6, 9, 5));
const student = (id: string, nickname: string | null) => new UserModel({ id, phone: '13800138000', nickname });

let world: TestScreen;
let page: PageHandle;
let auth: { isLoggedIn: boolean; currentUser: UserModel | null };
/**
 * Settles the latest request. Each new one replaces it, so an earlier request can't be answered
 * any more.
 */
let answer: (response: ApiResponse<ShareData>) => void;
const createStatisticsShare = vi.fn();

beforeEach(async () => {
  world = await testScreen({ now: new Date(2027, 2, 7, 9, 5), expectedErrors: /离线|复制失败/ });
  // Without a nickname the texts speak of 我.
  auth = world.put(AuthController, { isLoggedIn: true, currentUser: student('1', null) });
  createStatisticsShare.mockImplementation(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  world.put(ApiClient, { createStatisticsShare });
  world.put(EventService, new EventService());
  // Syncing ends at once here, so it can't hold up or fail the making of a link.
  world.put(StatisticsSyncService, { syncNow: async () => {} });
  page = world.show(<ShareButton />);
});

const button = (name: string) => browser.getByRole('button', { name, exact: true });
const sheet = browser.getByRole('dialog', { name: '数据分享' });
const see = (text: string) => expect.element(browser.getByText(text, { exact: true })).toBeVisible();

async function openSheet(): Promise<void> {
  await button('分享统计数据').click();
  answer(ApiResponse.success(shared, ''));
  await expect.element(sheet).toBeVisible();
}

/** What a camera makes of the picture on the screen. */
async function readCode(): Promise<string | undefined> {
  // The picture is drawn at four times the 160 pixels of the sheet, which gives the reader enough
  // pixels for each module.
  const size = 640;
  const picture = new Image(size, size);
  const svg = new XMLSerializer().serializeToString(browser.getByRole('img', { name: '二维码' }).element());
  picture.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await picture.decode();
  // 40 pixels of white on each side, 720 in all: a reader needs a light margin around a code to
  // find it.
  const context = new OffscreenCanvas(size + 80, size + 80).getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, size + 80, size + 80);
  context.drawImage(picture, 40, 40, size, size);
  // Undefined if no code is found, so the comparison with the link fails instead of the helper.
  return jsqr(context.getImageData(0, 0, size + 80, size + 80).data, size + 80, size + 80)?.data;
}

test('shows the link with its code, and copies both, also the hidden one', async () => {
  await openSheet();
  expect(createStatisticsShare).toHaveBeenCalledWith('我的学习数据分享 03月07日');
  expect(await readCode()).toBe(link);
  await see('04月06日 09:05');
  // An expiry in another year than the present one names the year; the one above does without.
  expect(formatExpiry(new Date(2028, 0, 5))).toBe('2028年01月05日');

  const clipboard = world.find(MemoryClipboard);
  await button('复制访问口令').click();
  // The real code is copied while the sheet still shows the mask.
  expect(clipboard.text).toBe('012345');
  await see('****');
  await button('显示访问口令').click();
  await see('012345');
  await button('复制分享链接').click();
  expect(clipboard.text).toBe(link);
  // Clears the notices of the copies so far, so that the one counted at the end is that of the
  // failure.
  navigator.snackbars.forEach((snackbar) => void snackbar.close());

  vi.spyOn(clipboard, 'write').mockRejectedValue(new Error('复制失败'));
  await button('复制分享链接').click();
  await see('复制失败，请重试');
  expect(navigator.snackbars).toHaveLength(1);
});

test('hands an invitation on, and copies it only where the phone can not share', async () => {
  let shareAnswer: ShareAnswer = 'done';
  // Reads the variable at the time of the call, so setting `shareAnswer` later changes the next
  // answer.
  const share = vi.fn(async () => shareAnswer);
  world.put(ShareSheet, { share });
  const clipboard = world.find(MemoryClipboard);
  await openSheet();
  await button('分享到').click();
  const text = `我的学习数据分享

🔗 访问链接：${link}
🔑 访问口令：012345
⏰ 有效期至：04月06日 09:05

点击链接查看我的学习统计数据！
`;
  expect(share).toHaveBeenCalledExactlyOnceWith({ title: '我的学习数据分享', text });
  // A student who closes the system's sheet has decided against sharing: no copy and no notice.
  shareAnswer = 'closed';
  await button('分享到').click();
  expect(clipboard.text).toBeNull();
  expect(navigator.snackbars).toHaveLength(0);
  // The one answer that leads to the clipboard, with the same text that was offered for sharing.
  shareAnswer = 'refused';
  await button('分享到').click();
  await see('请粘贴到其他应用进行分享');
  expect(clipboard.text).toBe(text);
});

test('says that no other phone follows a link to this device', async () => {
  await button('分享统计数据').click();
  // A loopback address leads each phone to itself, so a scanned code would open nothing there.
  const own = new ShareData('code', '012345', 'http://127.0.0.1/a', 'http://127.0.0.1/a', shared.expiresAt);
  answer(ApiResponse.success(own, ''));
  await see('现在只有我这台设备能打开，其他手机进不来');
  // The invitation carries the notice as its last line, since whoever receives it never sees the
  // sheet.
  expect(invitationText(own, '我')).toMatch(/其他手机进不来\n$/);
});

test('one tap makes one link, which covers nothing that the student has opened since', async () => {
  // The second click finds the button loading and makes no request.
  await button('分享统计数据').dblClick();
  await expect.element(button('分享统计数据')).toBeDisabled();
  expect(createStatisticsShare).toHaveBeenCalledTimes(1);
  const dialog = navigator.dialog(() => '选择日期', { label: '选择日期' });
  answer(ApiResponse.success(shared, ''));
  await see('选择日期');
  // Time enough for the sheet to appear, if the dialog didn't hold it back.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(sheet.query()).toBeNull();
  // Puts the page on top again, and the link that has waited is shown without another tap.
  dialog.close();
  await expect.element(sheet).toBeVisible();
  // The access code is not for the next student.
  world.find(EventService).emit(new StudentLeftEvent());
  await expect.element(sheet).not.toBeInTheDocument();
});

test('a link that nobody waits for any more is not shown', async () => {
  await button('分享统计数据').click();
  // The link was asked for by student 1. When it arrives the ids differ, so it is dropped and the
  // button is free again.
  auth.currentUser = student('2', '小红');
  answer(ApiResponse.success(shared, ''));
  await expect.element(button('分享统计数据')).toBeEnabled();
  await button('分享统计数据').click();
  // The second link arrives when the page is covered and then closed; with the button gone,
  // nothing is left to open the sheet.
  world.show(<p>笔记</p>);
  page.close();
  answer(ApiResponse.success(shared, ''));
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(sheet.query()).toBeNull();
});

test('says why there is no link', async () => {
  await button('分享统计数据').click();
  // A refusal by the server is shown in its own words, while a request that throws gets the
  // general network message below.
  answer(ApiResponse.error('请求频率过快，请稍后重试'));
  await see('请求频率过快，请稍后重试');
  createStatisticsShare.mockRejectedValueOnce(new Error('离线'));
  await button('分享统计数据').click();
  await see('网络异常，请检查网络连接后重试');
  auth.isLoggedIn = false;
  await button('分享统计数据').click();
  await see('请先登录后再分享数据');
  // Two requests, the refused and the offline one; the tap without a sign-in stops before a third.
  expect(createStatisticsShare).toHaveBeenCalledTimes(2);
  expect(sheet.query()).toBeNull();
});
