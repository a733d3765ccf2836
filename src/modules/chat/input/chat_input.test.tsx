/*
 * Runs the input bar in a real browser, from typing, tapping and picking photos to the question
 * that is handed over. A small Chat component plays the part of the page: it records what is sent,
 * clears the composed message and then offers to cancel. Each test starts with a fresh screen and
 * a fresh ComposedMessage, which tests fill directly or through the bar.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { PermissionDialogs } from '@/core/permission_service';
import { type Attachment, ImageFileAttachment } from '@/models/chat_message';
import { MemoryFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { MemoryLifecycle, MemoryPhotoPicker, MemorySpeechRecognition } from '@/platform/memory_platform';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ChatInput } from './chat_input';
import { ComposedMessage } from './composed_message';

let world: TestScreen;
let composed: ComposedMessage;
/**
 * Shared by all tests and filled by Chat, so beforeEach has to empty it.
 */
const sent: [string, readonly Attachment[]][] = [];
const cancel = vi.fn();

const button = (name: string) => browser.getByRole('button', { name, exact: true });
const field = browser.getByRole('textbox');

/**
 * A real JPEG that the browser can decode. The tests tell photos apart by the width given here.
 */
async function picture(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}

beforeEach(async () => {
  world = await testScreen({ expectedErrors: /不能选择图片/ });
  world.put(PermissionDialogs, {});
  world.put(ImageCodec, new BrowserImageCodec());
  composed = world.put(ComposedMessage, new ComposedMessage());
  sent.length = 0;
});

/** As the chat does it: once a question is on its way, the field is empty and an answer grows. */
function Chat() {
  // Turns true with the first question and stays so. From then on ChatInput gets onCancelMessage,
  // which makes its button a stop button.
  const [isAnswering, setAnswering] = useState(false);
  const send = (text: string, attachments: readonly Attachment[]) => {
    sent.push([text, attachments]);
    composed.clear();
    setAnswering(true);
  };
  return <ChatInput onSendMessage={send} onCancelMessage={isAnswering ? cancel : undefined} />;
}

test('beside a long text and a photo the send button stays on a small screen with its keyboard', async () => {
  composed.addAttachments([new ImageFileAttachment({ name: '1.jpg', mimeType: 'image/jpeg', data: new Uint8Array() })]);
  // Twenty lines would be far higher than the screen if the field grew without a limit.
  composed.write('行\n'.repeat(20));
  await browser.viewport(360, 260);
  world.show(<Chat />);
  const heightOfPageBar = 56;
  const bar = button('发送消息').element().closest('[class*=bar]')!;
  // 260 less 56 leaves 204 pixels, and the whole bar with its photo row has to be lower than that.
  expect(bar.getBoundingClientRect().height).toBeLessThan(260 - heightOfPageBar);
  await browser.viewport(390, 844);
});

test('a question is sent trimmed with its photos, and the field is ready for the next one', async () => {
  const photo = new ImageFileAttachment({
    name: '1.jpg',
    mimeType: 'image/jpeg',
    data: new Uint8Array(await (await picture(40, 40)).arrayBuffer()),
  });
  composed.addAttachments([photo]);
  world.show(<Chat />);
  // The field takes the focus by itself when it appears, so the keyboard works here without a
  // click.
  await expect.element(field).toHaveFocus();
  const newLine = '{Shift>}{Enter}{/Shift}';
  // A space and a line break are no question. The trimmed text is empty, so the button still
  // offers to record, although a photo is there.
  await userEvent.keyboard(` ${newLine}`);
  await expect.element(button('录音')).toBeVisible();
  // The field now holds a space, a line break, the question and another line break. Only the
  // question may arrive.
  await userEvent.keyboard(`为什么？${newLine}`);
  await button('发送消息').click();
  expect(sent).toEqual([['为什么？', [photo]]]);
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
  expect(browser.getByAltText('图片').elements()).toHaveLength(0);
});

test('the second tap on send does not cancel the question, a later one does', async () => {
  composed.write('为什么？');
  world.show(<Chat />);
  // The first click sends and turns the button into a stop button under the finger. The second one
  // comes within the 400 ms in which the guard of InputButton swallows it.
  await button('发送消息').dblClick();
  await expect.element(button('停止')).toBeVisible();
  expect([sent.length, cancel.mock.calls.length]).toEqual([1, 0]);
  await button('停止').click();
  expect(cancel).toHaveBeenCalledOnce();
});

test('a question that is taken back while its photos are still being read is not sent', async () => {
  composed.write('问');
  composed.addAttachments([
    new ImageFileAttachment({ name: '1.jpg', mimeType: 'image/jpeg', data: new Uint8Array([1]) }),
  ]);
  const files = world.find(MemoryFiles);
  // The photo must lie in the files before the next ComposedMessage is made, for that one restores
  // only what it finds there.
  await vi.waitFor(() => expect(files.contents.size).toBe(1));
  const reading = Promise.withResolvers<Uint8Array>();
  // Has to stand before the new ComposedMessage, whose constructor already begins to read. The
  // promise stays open until the test resolves it.
  vi.spyOn(files, 'read').mockReturnValue(reading.promise);
  composed = world.put(ComposedMessage, new ComposedMessage());
  world.show(<Chat />);
  await button('发送消息').click();
  // The tap on send has put the focus back into the field, and the text is a single character, so
  // one Backspace takes the question back.
  await userEvent.keyboard('{Backspace}');
  reading.resolve(new Uint8Array([1]));
  await vi.waitFor(() => expect(composed.attachments).toHaveLength(1));
  // Waits for the same restoring as the tapped send did, so that an empty list means not sent
  // rather than not sent yet.
  await composed.whole();
  expect(sent).toEqual([]);
});

test('a photo that cannot be read is told, the others are added in their order', async () => {
  // Widths 40 and 80 with something undecodable between them show both that the rest is kept and
  // in which order.
  world.find(MemoryPhotoPicker).photos = [await picture(40, 40), new Blob(['no picture']), await picture(80, 40)];
  world.show(<Chat />);
  await button('添加附件').click();
  await browser.getByText('相册').click();
  // A tap takes the message off the photos.
  await browser.getByText(/不能选择图片: 这个文件不是能读取的图片/).click();
  const photos = browser.getByAltText('图片').elements() as HTMLImageElement[];
  // An img has a naturalWidth of 0 until it is loaded, hence the waiting.
  await vi.waitFor(() => expect(photos.map(({ naturalWidth }) => naturalWidth)).toEqual([40, 80]));
  // The first close button belongs to the photo of width 40, so the one of width 80 must remain.
  await button('关闭').first().click();
  await vi.waitFor(() => expect(composed.attachments).toHaveLength(1));
  expect((browser.getByAltText('图片').element() as HTMLImageElement).naturalWidth).toBe(80);
});

// The ways to leave are functions because the table is built before beforeEach has set the world.
test.each<[string, () => void]>([
  ['the application is hidden', () => world.find(MemoryLifecycle).setInForeground(false)],
  ['another page opens', () => world.show(<p>笔记</p>)],
  ['the page is left', () => navigator.topPage!.close()],
])('nobody listens any more when %s', async (_name, leave) => {
  // Lies below the chat, so that closing the chat leaves a page on the screen.
  world.show(<p>首页</p>);
  world.show(<Chat />);
  await button('录音').click();
  // The timer stands in the place of the field only while the state is listening, so the recording
  // has really begun.
  await expect.element(browser.getByRole('timer')).toHaveTextContent('00:00');
  const { heard: recording } = world.find(MemorySpeechRecognition);
  expect(recording.observed).toBe(true);
  leave();
  await vi.waitFor(() => expect(recording.observed).toBe(false));
});
