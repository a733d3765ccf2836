/*
 * Goes through the two ways in which a document can fail, no configured address and no connection,
 * and then through a successful second attempt.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AppConfig } from '@/core/app_config';
import { testScreen } from '@/testing/test_screen';
import { DocumentService } from './document_service';

test('a document that cannot be had says so and can be asked for again', async () => {
  await testScreen({ expectedErrors: /文档配置错误|Failed to fetch/ });
  const config = new AppConfig();
  const url = vi.spyOn(config, 'getDocumentUrl').mockReturnValue(null);
  const service = new DocumentService(config);
  service.showPrivacyPolicy();
  await expect.element(page.getByText('文档链接配置错误')).toBeVisible();

  url.mockReturnValue('data:text/html,<p>agreement</p>');
  // Only the first call is rejected; the next goes to the real fetch, which can read the data
  // address without a network.
  const fetching = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  service.showTermsOfService();
  await expect.element(page.getByText('加载失败')).toBeVisible();
  await page.getByText('重新加载').click();
  await expect.element(page.getByTitle('用户服务协议')).toBeVisible();
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
  // One call failed and one came from the reload button, so reloading really asks again.
  expect(fetching).toHaveBeenCalledTimes(2);
});
