/*
 * Checks what a ComposedMessage keeps across restarts, edits and proposals, without any user
 * interface. A restart is played by sending the application to the background and back and then
 * making a second ComposedMessage, which begins with the stored draft and files. Storing and
 * reading photos takes time, so the tests wait for the files or for whole() before they compare.
 */
import { expect, test, vi } from 'vitest';
import { registry } from '@/core/registry';
import { ImageFileAttachment } from '@/models/chat_message';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { AppFiles, MemoryFiles } from '@/platform/files';
import type { MemoryLifecycle } from '@/platform/memory_platform';
import { testWorld } from '@/testing/test_world';
import { ComposedMessage } from './composed_message';

const photoOf = (name: string) => new ImageFileAttachment({ name, mimeType: 'image/jpeg', data: new Uint8Array([1]) });
const photo = photoOf('1.jpg');
/**
 * Takes a ComposedMessage as well as the result of whole(), as both have attachments.
 */
const namesIn = ({ attachments }: Pick<ComposedMessage, 'attachments'>) => attachments.map(({ name }) => name);

/**
 * The new object has its text at once, but its photos only after they have been read.
 */
function restart(): ComposedMessage {
  const lifecycle = registry.find(AppLifecycle) as MemoryLifecycle;
  lifecycle.setInForeground(false);
  lifecycle.setInForeground(true);
  return new ComposedMessage();
}

test('a typed text comes back after a restart, a sent one never', async () => {
  await testWorld();
  new ComposedMessage().write('为什么天是蓝的');
  const restored = restart();
  expect(restored.text).toBe('为什么天是蓝的');

  // Clearing ends the draft, and the next write has to start it again. Otherwise the second
  // question would be lost.
  restored.clear();
  restored.write('下一个问题');
  expect(restart().text).toBe('下一个问题');
  // Nor is lost what stood there before an older question was taken back.
  restored.takeOver({ text: '旧问题', attachments: [] }, { text: restored.text, attachments: [] });
  // The draft joins the text set aside and the one in the field with a line break. The new run
  // gets both as one ordinary text.
  const afterEdit = restart();
  expect(afterEdit.text).toBe('下一个问题\n旧问题');
  afterEdit.clear();
  expect(restart().text).toBe('');
});

test('photos come back with their question after a restart, and go with it', async () => {
  const world = await testWorld();
  // A function, so that each attempt of waitFor lists the folder again.
  const files = () => world.find(AppFiles).list('documents/chat_question');
  const composed = new ComposedMessage();
  composed.write('这道题怎么做？');
  composed.addAttachments([photo, photoOf('2.jpg')]);
  composed.removeAttachment(composed.attachments[1]!);
  await vi.waitFor(async () => expect(await files()).toEqual(['1.jpg']));

  const restored = restart();
  // Added before the stored photo has been read. The restored ones are still put in front, which
  // gives 1.jpg and then 3.jpg.
  restored.addAttachments([photoOf('3.jpg')]);
  await vi.waitFor(() => expect(namesIn(restored)).toEqual(['1.jpg', '3.jpg']));
  expect(restored.attachments[0]).toMatchObject({ data: photo.data, mimeType: 'image/jpeg' });
  await vi.waitFor(async () => expect(await files()).toEqual(['1.jpg', '3.jpg']));

  // Given up while they were still being read.
  const late = restart();
  // Clearing empties the list of expected names, by which the restoring sees that its photos are
  // no longer wanted.
  late.clear();
  await vi.waitFor(async () => expect(await files()).toEqual([]));
  expect(late.attachments).toEqual([]);
  expect(restart().text).toBe('');
});

test('whatever happens to a question with photos, the next run has all that the phone could keep', async () => {
  const world = await testWorld({ expectedErrors: /未发送的照片/ });
  const files = world.find(MemoryFiles);
  // Bound before the spies take their place, since the mocks below call through to them.
  const [read, write] = [files.read.bind(files), files.write.bind(files)];
  vi.spyOn(files, 'write').mockImplementation(async (path, bytes) => {
    if (path.endsWith('/full.jpg')) throw new Error('空间不足');
    await write(path, bytes);
  });
  const composed = new ComposedMessage();
  composed.write('新问题');
  composed.addAttachments(['full.jpg', '1.jpg', 'broken.jpg', '2.jpg'].map(photoOf));
  // An older question is taken back, to be asked in other words.
  const { text, attachments } = composed;
  // The new question with its four photos is set aside, and the old one with 0.jpg stands in the
  // field.
  composed.takeOver({ text: '旧问题', attachments: [photoOf('0.jpg')] }, { text, attachments });
  // Five photos less full.jpg, whose writing fails, make four files.
  await vi.waitFor(() => expect(files.contents.size).toBe(4));

  vi.spyOn(files, 'read').mockImplementation(async (path) => {
    if (path.endsWith('/broken.jpg')) throw new Error('文件已损坏');
    return read(path);
  });
  // full.jpg was never stored and broken.jpg can't be read. Photos set aside come before those of
  // the edited question, so 0.jpg is last.
  const kept = ['1.jpg', '2.jpg', '0.jpg'];
  expect(namesIn(await restart().whole())).toEqual(kept);
  // The student types before the photos are there, and the application ends once more.
  restart().write('新问题，急');
  // The run before wrote its text while its photos were still awaited. Their names stay in the
  // draft all the same, or this run would delete the files.
  const sent = await restart().whole();
  expect([sent.text, namesIn(sent)]).toEqual(['新问题，急', kept]);
});

test('only an edit replaces the photos', async () => {
  await testWorld();
  const composed = new ComposedMessage();
  composed.addAttachments([photo]);
  composed.write('建议的问题');
  expect(composed.attachments).toEqual([photo]);
  // Without a second argument nothing is set aside, so the former text and photos are gone.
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
  // Proposing the same question twice first cuts off the one that stands at the end, so it appears
  // only once.
  expect([propose('什么是惯性？'), propose('什么是惯性？')]).toEqual(Array(2).fill('我在读物理。\n什么是惯性？'));
  expect(propose('什么是力？')).toBe('我在读物理。\n什么是力？');
  composed.write('我在读物理。\n什么是力？举例');
  // With 举例 typed behind it the proposal is no longer the end of the text. It counts as the
  // student's own, and the next one goes on a new line.
  expect(propose('什么是功？')).toBe('我在读物理。\n什么是力？举例\n什么是功？');
  composed.clear();
  expect(propose('什么是功？')).toBe('什么是功？');
});
