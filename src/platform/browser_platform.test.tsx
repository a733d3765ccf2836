import { afterEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { browserPlatform } from './browser_platform';
import { AppFiles } from './files';
import { ImageCodec } from './image_codec';
import { KeyboardInsets } from './keyboard_insets';
import { isSafeLink } from './link_opener';
import { PhotoPicker } from './photo_picker';
import { Preferences } from './preferences';
import { SecretStorage } from './secret_storage';

const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes);
const bytes = (value: string) => new TextEncoder().encode(value);

const start = () => {
  const abilities = new Map<unknown, object>(browserPlatform());
  return <T,>(key: abstract new () => T) => abilities.get(key) as T;
};
const find = start();

afterEach(async () => {
  await find(AppFiles).delete('documents');
  await find(AppFiles).delete('temporary');
  localStorage.clear();
});

describe('files', () => {
  test('are written, replaced, listed and deleted with their folder', async () => {
    const files = find(AppFiles);
    await files.write('documents/notes/1/a.txt', bytes('first'));
    await files.write('documents/notes/1/a.txt', bytes('2'));
    await files.write('documents/notes/1/题目.txt', bytes('second'));
    expect(text(await files.read('documents/notes/1/a.txt'))).toBe('2');
    expect((await files.list('documents/notes/1')).sort()).toEqual(['a.txt', '题目.txt']);
    expect(await files.exists('documents/notes/1')).toBe(false);

    await files.delete('documents/notes');
    await files.delete('documents/notes');
    expect(await files.exists('documents/notes/1/a.txt')).toBe(false);
    expect(await files.list('documents/notes')).toEqual([]);
    await expect(files.read('documents/notes/1/a.txt')).rejects.toThrow('File not found');
  });

  test('a failed write leaves the old file, or none', async () => {
    const files = find(AppFiles);
    await files.write('documents/a', bytes('old'));
    await expect(files.write('documents/a', { type: 'unknown' } as unknown as Uint8Array)).rejects.toThrow();
    await expect(files.write('documents/b', { type: 'unknown' } as unknown as Uint8Array)).rejects.toThrow();
    expect(text(await files.read('documents/a'))).toBe('old');
    expect(await files.list('documents')).toEqual(['a']);
  });

  test.each(['other/a', 'documents/../a', 'documents//a', '/documents/a', 'documents/'])(
    'refuses "%s"',
    async (path) => {
      await expect(find(AppFiles).write(path, bytes('x'))).rejects.toThrow('Not a path');
    },
  );
});

describe('secrets', () => {
  test('are stored encrypted and read again by a later start', async () => {
    await find(SecretStorage).write('access_token', '令牌 abc');
    expect(localStorage.getItem('access_token')).not.toContain('abc');
    const findLater = start();
    expect(await findLater(SecretStorage).read('access_token')).toBe('令牌 abc');
  });

  test('a damaged value or one stored for another key reads as missing', async () => {
    const secrets = find(SecretStorage);
    const preferences = find(Preferences);
    await secrets.write('a', 'secret');
    preferences.setString('b', preferences.getString('a')!);
    preferences.setString('c', 'aes-gcm:%');
    expect(await Promise.all(['a', 'b', 'c', 'd'].map((key) => secrets.read(key)))).toEqual([
      'secret',
      null,
      null,
      null,
    ]);
  });

  test('a value stored in the clear is read once and replaced', async () => {
    localStorage.setItem('refresh_token', 'plain');
    const secrets = find(SecretStorage);
    expect(await secrets.read('refresh_token')).toBe('plain');
    expect(localStorage.getItem('refresh_token')).not.toContain('plain');
    expect(await secrets.read('refresh_token')).toBe('plain');
  });

  test('a deletion also takes what is still being written', async () => {
    const secrets = find(SecretStorage);
    await Promise.all([secrets.write('a', 'secret'), secrets.delete('a')]);
    expect(localStorage.getItem('a')).toBeNull();
  });
});

/** Left half red, right half blue. */
async function twoColours(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'red';
  context.fillRect(0, 0, width / 2, height);
  context.fillStyle = 'blue';
  context.fillRect(width / 2, 0, width / 2, height);
  return canvas.convertToBlob({ type: 'image/png' });
}

async function look(image: Uint8Array) {
  const bitmap = await createImageBitmap(new Blob([image as Uint8Array<ArrayBuffer>]));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  const colourAt = (x: number, y: number) => {
    const [red, , blue] = context.getImageData(x, y, 1, 1).data;
    return red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'other';
  };
  const last = colourAt(bitmap.width - 1, bitmap.height - 1);
  return { size: [bitmap.width, bitmap.height], first: colourAt(0, 0), last };
}

test('pictures are turned, cropped and scaled in this order', async () => {
  const codec = find(ImageCodec);
  const picture = await twoColours(400, 200);
  const rightEnd = { x: 0.75, y: 0, width: 0.25, height: 1 };
  const lowerEnd = { x: 0, y: 0.75, width: 1, height: 0.25 };
  const png = 'image/png' as const;
  expect(await look(await codec.encode(picture))).toEqual({ size: [400, 200], first: 'red', last: 'blue' });
  expect(await look(await codec.encode(picture, { type: png, quarterTurns: 1, maxHeight: 100 }))).toEqual({
    size: [50, 100],
    first: 'red',
    last: 'blue',
  });
  expect(await look(await codec.encode(picture, { type: png, quarterTurns: 3 }))).toMatchObject({ first: 'blue' });
  expect(await look(await codec.encode(picture, { type: png, area: rightEnd }))).toEqual({
    size: [100, 200],
    first: 'blue',
    last: 'blue',
  });
  expect(await look(await codec.encode(picture, { type: png, quarterTurns: 1, area: lowerEnd, maxWidth: 20 }))).toEqual(
    {
      size: [20, 10],
      first: 'blue',
      last: 'blue',
    },
  );
  await expect(codec.encode(new Blob(['no picture']))).rejects.toThrow();
});

afterEach(() => vi.restoreAllMocks());

test('a chosen photo is made to fit; without a recent tap the student is asked for one', async () => {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {});
  const photo = new File([await twoColours(400, 200)], '作业.png', { type: 'image/png' });
  const picking = find(PhotoPicker).pick('gallery', { maxWidth: 100, maxHeight: 100, quality: 90 });
  if (!navigator.userActivation.isActive) {
    await userEvent.click(
      [...document.querySelectorAll('button')].find((button) => button.textContent === '打开相册')!,
    );
  }
  await expect.poll(() => document.querySelector('input[type=file]')).not.toBeNull();
  await userEvent.upload(document.querySelector('input[type=file]')!, photo);
  const picked = await picking;
  expect(picked).toMatchObject({ name: '作业.jpg', type: 'image/jpeg' });
  expect((await look(picked!.bytes)).size).toEqual([100, 50]);
  expect(document.querySelector('input[type=file]')).toBeNull();
});

test('a page that becomes shorter while a text is written has a keyboard below it', async () => {
  const keyboard = find(KeyboardInsets);
  const field = document.body.appendChild(document.createElement('input'));
  await page.viewport(390, 500);
  await vi.waitFor(() => expect(window.innerHeight).toBe(500));
  expect(keyboard.isVisible).toBe(false);
  await page.viewport(390, 844);
  field.focus();
  await page.viewport(390, 500);
  await vi.waitFor(() => expect(keyboard).toMatchObject({ isVisible: true, bottom: 0 }));
  await page.viewport(390, 844);
  await vi.waitFor(() => expect(keyboard.isVisible).toBe(false));
  field.remove();
});

test.each([
  ['https://study.example/a', true],
  ['market://details?id=a', true],
  ['http://study.example', false],
  ['javascript:alert(1)', false],
  [' JavaScript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['data:text/html,a', false],
  ['file:///etc/hosts', false],
  ['intent://a#Intent;end', false],
  ['/relative', false],
])('the link "%s" may be opened: %s', (link, expected) => {
  expect(isSafeLink(link, false)).toBe(expected);
});
