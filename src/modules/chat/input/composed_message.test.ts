import { expect, test, vi } from 'vitest';
import { ImageFileAttachment } from '@/models/chat_message';
import { AppFiles } from '@/platform/files';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { testWorld } from '@/testing/test_world';
import { ComposedMessage } from './composed_message';

const photo = new ImageFileAttachment({ name: '1.jpg', mimeType: 'image/jpeg', data: new Uint8Array([1]) });

test('a typed text comes back after a restart, a sent one never', async () => {
  const lifecycle = (await testWorld()).find(MemoryLifecycle);
  const restart = () => {
    lifecycle.setInForeground(false);
    lifecycle.setInForeground(true);
    return new ComposedMessage();
  };
  new ComposedMessage().write('为什么天是蓝的');
  const restored = restart();
  expect(restored.text).toBe('为什么天是蓝的');

  restored.clear();
  restored.write('下一个问题');
  expect(restart().text).toBe('下一个问题');
  // Nor is lost what stood there before an older question was taken back.
  restored.takeOver({ text: '旧问题', attachments: [] }, restored.text);
  const afterEdit = restart();
  expect(afterEdit.text).toBe('下一个问题\n旧问题');
  afterEdit.clear();
  expect(restart().text).toBe('');
});

test('photos come back with their question after a restart, and go with it', async () => {
  const world = await testWorld();
  const lifecycle = world.find(MemoryLifecycle);
  const files = () => world.find(AppFiles).list('documents/chat_question');
  const restart = () => {
    lifecycle.setInForeground(false);
    lifecycle.setInForeground(true);
    return new ComposedMessage();
  };
  const composed = new ComposedMessage();
  composed.write('这道题怎么做？');
  composed.addAttachments([photo, new ImageFileAttachment({ ...photo, name: '2.jpg' })]);
  composed.removeAttachment(composed.attachments[1]!);
  await vi.waitFor(async () => expect(await files()).toEqual(['1.jpg']));

  const restored = restart();
  restored.addAttachments([new ImageFileAttachment({ ...photo, name: '3.jpg' })]);
  await vi.waitFor(() => expect(restored.attachments.map(({ name }) => name)).toEqual(['1.jpg', '3.jpg']));
  expect(restored.attachments[0]).toMatchObject({ data: photo.data, mimeType: 'image/jpeg' });
  await vi.waitFor(async () => expect(await files()).toEqual(['1.jpg', '3.jpg']));

  // Sent while they were still being read.
  const late = restart();
  late.clear();
  await vi.waitFor(async () => expect(await files()).toEqual([]));
  expect(late.attachments).toEqual([]);
  expect(restart().text).toBe('');
});

test('only an edit replaces the photos', async () => {
  await testWorld();
  const composed = new ComposedMessage();
  composed.addAttachments([photo]);
  composed.write('建议的问题');
  expect(composed.attachments).toEqual([photo]);
  composed.takeOver({ text: '旧问题', attachments: [] });
  expect([composed.text, composed.attachments]).toEqual(['旧问题', []]);
});

test('a proposed question follows what was typed and takes the place of another one only', async () => {
  await testWorld();
  const composed = new ComposedMessage();
  const propose = (question: string) => {
    composed.propose(question);
    return composed.text;
  };
  composed.write('我在读物理。');
  expect([propose('什么是惯性？'), propose('什么是惯性？')]).toEqual(Array(2).fill('我在读物理。\n什么是惯性？'));
  expect(propose('什么是力？')).toBe('我在读物理。\n什么是力？');
  composed.write('我在读物理。\n什么是力？举例');
  expect(propose('什么是功？')).toBe('我在读物理。\n什么是力？举例\n什么是功？');
  composed.clear();
  expect(propose('什么是功？')).toBe('什么是功？');
});
