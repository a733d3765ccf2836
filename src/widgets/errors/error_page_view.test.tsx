/*
 * Sends errors through GlobalErrorHandler and checks what reaches the screen: a covering page, its
 * buttons, or a short message. The navigator runs on the browser's real history, so going back is
 * tested as the user would do it. Setup gives each test new error pages and returns to the home
 * page, while the back stack and the sign-in mock are shared by all.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { AccountSession } from '@/core/account_session';
import { ApiError } from '@/core/errors/api_error';
import { ErrorPages } from '@/core/errors/error_pages';
import { GlobalErrorHandler } from '@/core/errors/global_error_handler';
import { navigator } from '@/core/navigator';
import { BrowserBackStack } from '@/platform/back_stack';
import { testScreen } from '@/testing/test_screen';
import { CoveringErrorPages } from './error_page_view';

const backStack = new BrowserBackStack();
const signInAgain = vi.fn(async () => false);

const page = (text: string) => async () => ({ view: () => <p>{text}</p> });

beforeEach(async () => {
  const world = await testScreen({ expectedErrors: /处理错误/ });
  // Registered under the base class, so that a lookup of ErrorPages finds the one that draws.
  world.put(ErrorPages, new CoveringErrorPages());
  world.put(AccountSession, { signInAgain });
  const routes = [
    { name: '/', load: page('首页') },
    { name: '/auth/login', load: page('登录') },
  ] as const;
  navigator.attach(routes, backStack);
  navigator.toNamed('/', { replace: 'all' });
});

test('one error page at a time lies above everything until it is closed', async () => {
  GlobalErrorHandler.handleApiError(new ApiError('NETWORK_ERROR', '网络连接异常，请检查网络'));
  // Arrives while the first page is still open. It is dropped rather than queued, as the last line
  // of this test shows.
  GlobalErrorHandler.handleApiError(new ApiError('ACCESS_DENIED', '第二个'));
  const title = browser.getByRole('heading', { name: '网络连接异常' });
  await expect.element(title).toBeVisible();
  // Replaces every page beneath the cover, which must stay where it is.
  navigator.toNamed('/auth/login', { replace: 'all' });
  await expect.element(title).toBeVisible();
  // The history follows the navigator with a delay. Going back before the cover has its entry
  // would leave from the wrong place.
  await vi.waitFor(() => expect(history.state?.depth).toBe(1));
  history.back();
  await expect.element(title).not.toBeInTheDocument();
  await expect.element(browser.getByText('登录')).toBeVisible();
  expect(browser.getByText('第二个').elements()).toHaveLength(0);
});

test('an expired sign-in is renewed at a tap', async () => {
  // The status outweighs the code: with 401 even a NETWORK_ERROR offers a new sign-in, and with
  // 503 below it is titled as a failure of the service.
  GlobalErrorHandler.handleApiError(new ApiError('NETWORK_ERROR', 'x', { statusCode: 401 }));
  await browser.getByRole('button', { name: '重新登录' }).click();
  expect(signInAgain).toHaveBeenCalledOnce();
});

test('a server that answers with a failure is no missing network, and may be asked again', async () => {
  // Kept instead of awaited, because the answer depends on the button tapped further down.
  const answer = GlobalErrorHandler.handleApiError(new ApiError('NETWORK_ERROR', '服务繁忙', { statusCode: 503 }));
  await expect.element(browser.getByRole('heading', { name: '服务异常' })).toBeVisible();
  await browser.getByRole('button', { name: '重试', exact: true }).click();
  expect(await answer).toBe(true);
});

test('lesser failures are told below', async () => {
  GlobalErrorHandler.handleApiError(new ApiError('INVALID_INPUT', '内容不能为空'));
  await expect.element(browser.getByText('参数错误')).toBeVisible();
});
