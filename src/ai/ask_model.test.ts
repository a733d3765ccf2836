/*
 * Follows a question from `askModel` and `askModelAside` through a real `QwenProvider` and
 * `DashScopeService` down to a scripted `TestModel`. Both functions look the provider up in the
 * registry, so each test puts its own there before it asks. The cases cover when a question is
 * sent, which events make the promise reject, and what is left of an answer that arrives in
 * pieces.
 */
import { expect, test, vi } from 'vitest';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { collect, TestModel, textEvent } from '@/testing/test_model';
import { testWorld } from '@/testing/test_world';
import { askModel, askModelAside } from './ask_model';
import { DashScopeService } from './dash_scope_service';
import { QwenProvider } from './qwen_provider';

test('what no student waits for begins when nothing else is asked, and what was sent may finish', async () => {
  const world = await testWorld();
  const model = new TestModel();
  const provider = new QwenProvider(new DashScopeService(model));
  world.put(QwenProvider, provider);
  // Each slow answer leaves its resolver here once it is read, so the length tells how many
  // requests have begun, and calling `ends[n]` lets that one finish.
  const ends: (() => void)[] = [];
  const slow = (text: string) =>
    async function* () {
      await new Promise<void>((resolve) => ends.push(resolve));
      yield textEvent(text);
    };
  const asked = () => model.asked.map(({ messages }) => messages[0]!.content);
  model.answers = [slow('一'), slow('二'), slow('三')];
  const first = collect(provider.generateStream('学生的'));
  await vi.waitFor(() => expect(ends).toHaveLength(1));
  const aside = askModelAside('旁边的');
  // Hidden before the first answer ends: then no question is running, and only the hidden
  // application still holds '旁边的' back.
  world.find(MemoryLifecycle).setInForeground(false);
  ends[0]!();
  await first;
  expect(asked()).toEqual(['学生的']);
  world.find(MemoryLifecycle).setInForeground(true);
  await vi.waitFor(() => expect(ends).toHaveLength(2));
  // The waiting goes one way: '又问' is sent while '旁边的' is still unanswered, and may finish before
  // it.
  const second = collect(provider.generateStream('又问'));
  await vi.waitFor(() => expect(ends).toHaveLength(3));
  ends[2]!();
  expect(await second).toEqual(['三']);
  ends[1]!();
  expect(await aside).toBe('二');
  expect(asked()).toEqual(['学生的', '旁边的', '又问']);
});

// The half sentences are thrown away with the failure. Two rows are both about an unreachable
// server, but the prefix decides: '请求失败: ' gives 'unasked', 'SSE流处理异常: ' gives 'open'. The last
// row ends properly with no text, which `askModel` itself turns into a failure.
test.each([
  [{ error: true, errorCode: 'CONTENT_REFUSED' }, '内容涉及敏感话题', 'hopeless'],
  [textEvent('', 'content_filter'), '内容涉及敏感话题', 'hopeless'],
  [textEvent('半句', 'length'), '回答太长，没有写完', 'hopeless'],
  [textEvent('半句', 'network_error'), '回答中断，没有写完', 'open'],
  [
    { error: true, message: '请求失败: 无法连接到服务器，请检查网络设置' },
    '无法连接到服务器，请检查网络设置',
    'unasked',
  ],
  [{ error: true, message: 'SSE流处理异常: 无法连接到服务器' }, '无法连接到服务器', 'open'],
  [textEvent('', 'stop'), '响应为空', 'open'],
])('%j is no answer', async (event, message, prospect) => {
  const world = await testWorld();
  const model = new TestModel();
  model.answers = [[event]];
  world.put(QwenProvider, new QwenProvider(new DashScopeService(model)));
  await expect(askModel('问')).rejects.toMatchObject({ message, prospect });
});

test('a whole answer is without the thoughts that end with a lone tag', async () => {
  const world = await testWorld();
  const model = new TestModel();
  // The closing tag is split over two chunks and has no opening one, so the first title has
  // already been taken as answer text when the tag is completed.
  model.answers = [['{"title": "先想想"}\n</thi', 'nk>\n\n{"title": "惯性"}'].map((text) => textEvent(text))];
  world.put(QwenProvider, new QwenProvider(new DashScopeService(model)));
  expect(await askModel('问')).toBe('{"title": "惯性"}');
});
