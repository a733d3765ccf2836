import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AccountSession } from '@/core/account_session';
import { ApiError } from '@/core/errors/api_error';
import { ErrorPages } from '@/core/errors/error_pages';
import { GlobalErrorHandler } from '@/core/errors/global_error_handler';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { BrowserBackStack } from '@/platform/back_stack';
import { NavigatorView } from '../navigation/navigator_view';
import { AppTheme } from '../theme/app_theme';
import { CoveringErrorPages } from './error_page_view';

const backStack = new BrowserBackStack();
const logout = vi.fn(async () => true);

beforeEach(async () => {
  registry.reset();
  navigator.reset();
  registry.put(ErrorPages, new CoveringErrorPages());
  registry.put(AccountSession, { logout, ensureTokenValidForStream: async () => true });
  navigator.attach(
    [
      { name: '/', load: async () => ({ view: () => <p>首页</p> }) },
      { name: '/auth/login', load: async () => ({ view: () => <p>登录</p> }) },
    ],
    backStack,
  );
  navigator.toNamed('/', { replace: 'all' });
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
});

test('one error page at a time lies above everything until it is closed', async () => {
  GlobalErrorHandler.handleApiError(new ApiError('NETWORK_ERROR', '网络连接异常，请检查网络'));
  GlobalErrorHandler.handleApiError(new ApiError('ACCESS_DENIED', '第二个'));
  const title = browser.getByRole('heading', { name: '网络连接异常' });
  await expect.element(title).toBeVisible();
  navigator.toNamed('/auth/login', { replace: 'all' });
  await expect.element(title).toBeVisible();
  await vi.waitFor(() => expect(history.state?.depth).toBe(1));
  history.back();
  await expect.element(title).not.toBeInTheDocument();
  await expect.element(browser.getByText('登录')).toBeVisible();
  expect(browser.getByText('第二个').elements()).toHaveLength(0);
});

test('an expired sign-in leads to the login page', async () => {
  GlobalErrorHandler.handleApiError(new ApiError('NETWORK_ERROR', 'x', { statusCode: 401 }));
  await browser.getByRole('button', { name: '重新登录' }).click();
  await expect.element(browser.getByText('登录', { exact: true })).toBeVisible();
  expect(logout).toHaveBeenCalledOnce();
});

test('lesser failures are told below', async () => {
  GlobalErrorHandler.handleApiError(new ApiError('INVALID_INPUT', '内容不能为空'));
  await expect.element(browser.getByText('参数错误')).toBeVisible();
});
