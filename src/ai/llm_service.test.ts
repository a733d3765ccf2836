/*
 * One test takes the service from a registry without a backend client to a working provider, using
 * a model with prepared answers.
 */
import { expect, test } from 'vitest';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { testWorld } from '@/testing/test_world';
import { LlmService } from './llm_service';
import { QwenProvider } from './qwen_provider';
import { collect, TestModel, textEvent } from './test_model';

test('the service starts with the first question, as soon as there is a backend client', async () => {
  await testWorld({ expectedErrors: /ApiClient未注册/ });
  const service = new LlmService();
  // The same failed setup shows in two ways: a question gets an apology as its answer, while init
  // rejects.
  expect(await collect(service.generateStream('问'))).toEqual(['抱歉，AI服务尚未准备好，请检查网络连接']);
  await expect(service.init()).rejects.toThrow('无法初始化LLM Provider: ApiClient未注册，无法初始化LLM服务');

  const model = new TestModel();
  model.answers = [[textEvent('答')]];
  registry.put(ApiClient, model as unknown as ApiClient);
  // The failure was not remembered, so the same service now sets itself up.
  expect(await collect(service.generateStream('问'))).toEqual(['答']);
  expect(service.currentProvider).toBe(registry.find(QwenProvider));
  // A second service finds the provider in the registry.
  expect((await new LlmService().init()).currentProvider).toBe(service.currentProvider);
});
