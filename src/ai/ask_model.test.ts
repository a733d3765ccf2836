import { expect, test, vi } from 'vitest';
import { collect, TestModel, textEvent } from '@/testing/test_model';
import { testWorld } from '@/testing/test_world';
import { askModelAside } from './ask_model';
import { DashScopeService } from './dash_scope_service';
import { QwenProvider } from './qwen_provider';

test('what no student waits for is broken off by every other question, and asked again after it', async () => {
  const world = await testWorld();
  const model = new TestModel();
  const provider = new QwenProvider(new DashScopeService(model));
  world.put(QwenProvider, provider);
  const slow = async function* (signal?: AbortSignal) {
    yield textEvent('一半');
    await new Promise((resolve) => signal!.addEventListener('abort', resolve));
  };
  model.answers = [slow, [textEvent('答')], [textEvent('全部')]];
  const aside = askModelAside('旁边的');
  await vi.waitFor(() => expect(model.asked).toHaveLength(1));
  expect(await collect(provider.generateStream('学生的'))).toEqual(['答']);
  expect(await aside).toBe('全部');
  expect(model.asked.map(({ messages }) => messages[0]!.content)).toEqual(['旁边的', '学生的', '旁边的']);
});
