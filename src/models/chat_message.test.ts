/*
 * Checks that messages and attachments come back from their map form with the same values and
 * classes, and that a file's type decides its class. The converter for stored bytes is tried
 * alongside, since `Attachment.fromJson` reads its data through it. The cases share one array of
 * bytes, so none of them may change it.
 */
import { expect, test } from 'vitest';
import { Attachment, ChatMessage, FileAttachment, ImageFileAttachment, LinkAttachment } from './chat_message';
import { Uint8ListConverter } from './uint8_list_converter';

const bytes = new Uint8Array([1, 2]);

test('a message with every kind of attachment survives its map form', () => {
  // The mixed case of 'Image/PNG' must still lead to an image, and the copy with storage details
  // must stay one.
  const message = ChatMessage.user('看图', [
    FileAttachment.fileOrImage(bytes, 'Image/PNG', 'a.png').copyWithStorageInfo('x.png'),
    FileAttachment.fileOrImage(bytes, 'application/pdf', 'a.pdf'),
    new LinkAttachment({ name: 'l', url: new URL('https://example.com/p/b.jpg?x=1') }),
  ]);
  const read = ChatMessage.fromJson(message.toJson());
  expect(read).toEqual(message);
  // `toEqual` doesn't compare classes, so the class needs a check of its own.
  expect(read.attachments[0]).toBeInstanceOf(ImageFileAttachment);
  // The query is no part of the path, so ".jpg" still decides.
  expect(read.attachments[2]).toMatchObject({ mimeType: 'image/jpeg' });
  expect(() => ChatMessage.fromJson({ ...message.toJson(), origin: 'assistant' })).toThrow();
});

test('an attachment of an unknown kind is read as a file', () => {
  const map = { type: 'video', name: 'v', mimeType: 'video/mp4', data: bytes, fileStored: 1 };
  expect(Attachment.fromJson(map)).toMatchObject({ messageId: '', fileStored: true });
  // Reading corrects the caller's own map, too.
  expect(map.type).toBe('file');
});

// Numbers wrap at 256, so 300 becomes 44. 'AQI=' is decoded from Base64, while 'abc' comes out as
// its character codes.
test.each([
  [
    [1, 2, 300],
    [1, 2, 44],
  ],
  ['AQI=', [1, 2]],
  ['abc', [97, 98, 99]],
  ['笔记', [231, 172, 148, 232, 174, 176]],
])('bytes stored as %o are read', (value, expected) => {
  expect([...Uint8ListConverter.fromJson(value)]).toEqual(expected);
});

test('a picked file gets the type it brings, else the one of its name', async () => {
  const pick = (name: string, type = '') => FileAttachment.fromFile(new File([bytes], name, { type }));
  expect(await pick('a.bin', 'image/png')).toBeInstanceOf(ImageFileAttachment);
  expect(await pick('a.pdf')).toMatchObject({ mimeType: 'application/pdf', data: bytes });
  expect(await pick('pdf')).toMatchObject({ mimeType: 'application/octet-stream' });
  // The file is refused for the type told from its name, not for being empty.
  await expect(ImageFileAttachment.fromFile(new File([], 'a.pdf'))).rejects.toThrow('Not an image: application/pdf');
  expect(() => Uint8ListConverter.fromJson(null)).toThrow('Unsupported data type for BlobConverter: null');
});
