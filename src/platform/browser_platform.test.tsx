/*
 * Runs the browser's implementations of the platform abilities against real storage, canvases and
 * viewports. The tests share one set of abilities, and some start a second set to see what was
 * really stored. Files and preferences are cleared after each test, since both outlive it.
 */
import { deleteDB } from 'idb';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { browserPlatform } from './browser_platform';
import { AppFiles } from './files';
import { ImageCodec } from './image_codec';
import { KeyboardInsets } from './keyboard_insets';
import { BrowserLinkOpener, isSafeLink } from './link_opener';
import { PhotoPicker } from './photo_picker';
import { Preferences } from './preferences';
import { SecretStorage } from './secret_storage';

const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes);
const bytes = (value: string) => new TextEncoder().encode(value);

/**
 * A second call stands for a later start of the application: new objects over the same stored
 * data. The cast hides a missing ability, which would come out as undefined.
 */
const start = async () => {
  const abilities = new Map<unknown, object>(await browserPlatform());
  return <T,>(key: abstract new () => T) => abilities.get(key) as T;
};
const find = await start();

// Secrets are kept among the preferences, so this loop removes them too.
afterEach(async () => {
  await find(AppFiles).delete('documents');
  await find(AppFiles).delete('temporary');
  for (const key of find(Preferences).keys()) find(Preferences).remove(key);
});

describe.each(['as here', 'only in workers'])('files, which the browser writes %s,', (place) => {
  // Read while the tests are collected, before beforeAll deletes it, so both rounds hold the real
  // method and afterAll can put it back.
  const { createWritable } = FileSystemFileHandle.prototype;
  beforeAll(() => {
    // This changes the page's prototype alone. A worker has its own globals, where the method
    // remains.
    if (place === 'only in workers') Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
  });
  afterAll(() => {
    FileSystemFileHandle.prototype.createWritable = createWritable;
  });

  test('are written, replaced, listed and deleted with their folder', async () => {
    const files = find(AppFiles);
    await files.write('documents/notes/1/a.txt', bytes('first'));
    // Shorter than "first", so bytes left over from the old content would show.
    await files.write('documents/notes/1/a.txt', bytes('2'));
    await files.write('documents/notes/1/题目.txt', bytes('second'));
    expect(text(await files.read('documents/notes/1/a.txt'))).toBe('2');
    expect((await files.list('documents/notes/1')).sort()).toEqual(['a.txt', '题目.txt']);
    // A folder doesn't count as an existing file.
    expect(await files.exists('documents/notes/1')).toBe(false);

    await files.delete('documents/notes');
    // Deleting what is already gone must not fail.
    await files.delete('documents/notes');
    expect(await files.exists('documents/notes/1/a.txt')).toBe(false);
    expect(await files.list('documents/notes')).toEqual([]);
    await expect(files.read('documents/notes/1/a.txt')).rejects.toThrow('File not found');
  });

  test('a failed write leaves the old file, or none', async () => {
    const files = find(AppFiles);
    await files.write('documents/a', bytes('old'));
    // The object gets past the compiler by its casts, but it is no data that can be written. "a"
    // has an old content to keep; "b" has none, and no empty file may stay behind for it.
    await expect(files.write('documents/a', { type: 'unknown' } as unknown as Uint8Array)).rejects.toThrow();
    await expect(files.write('documents/b', { type: 'unknown' } as unknown as Uint8Array)).rejects.toThrow();
    expect(text(await files.read('documents/a'))).toBe('old');
    expect(await files.list('documents')).toEqual(['a']);
  });

  test('are written while those of an earlier run are cleared away', async () => {
    const files = find(AppFiles);
    for (let file = 0; file < 30; file++) await files.writeTemporary(bytes('old'), 'jpg');
    const writing: Promise<void>[] = [];
    // Each finds some of them at another point.
    for (let clearing = 0; clearing < 10; clearing++) {
      // These writes are not awaited, so they overlap with the deletion that follows. The two
      // digits make the names "00" to "99", which gives the 100 separate files counted below.
      for (let file = 0; file < 10; file++) writing.push(files.write(`documents/${clearing}${file}`, bytes('new')));
      await files.delete('temporary');
    }
    await Promise.all(writing);
    expect(await files.list('documents')).toHaveLength(100);
    expect(await files.list('temporary')).toEqual([]);
  });

  // In turn: a folder that is not offered, a step upwards, and an empty part in the middle, at the
  // start and at the end.
  test.each(['other/a', 'documents/../a', 'documents//a', '/documents/a', 'documents/'])(
    'refuses "%s"',
    async (path) => {
      await expect(find(AppFiles).write(path, bytes('x'))).rejects.toThrow('Not a path');
    },
  );
});

describe('secrets', () => {
  test('are stored encrypted and read again by a later start', async () => {
    await find(SecretStorage).write({ access_token: '令牌 abc', refresh_token: 'def' });
    const findLater = await start();
    expect(findLater(Preferences).getString('access_token')).not.toContain('abc');
    expect(await findLater(SecretStorage).read('access_token')).toBe('令牌 abc');
    await find(SecretStorage).write({ access_token: null, refresh_token: null });
    // Null deletes a secret. The later start finds no key at all, so the deletion has reached the
    // storage too.
    expect((await start())(Preferences).keys()).toEqual([]);
  });

  test('a damaged value or one stored for another key reads as missing', async () => {
    const secrets = find(SecretStorage);
    const preferences = find(Preferences);
    await secrets.write({ a: 'secret' });
    // "b" gets the stored text of "a" unchanged, which must be readable under its own key only.
    // "c" looks encrypted but can't be decoded, and "d" was never written. All three give null
    // instead of an error.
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
    find(Preferences).setString('refresh_token', 'plain');
    const secrets = find(SecretStorage);
    expect(await secrets.read('refresh_token')).toBe('plain');
    expect(find(Preferences).getString('refresh_token')).not.toContain('plain');
    // The first read has replaced the plain text, so this one has to decrypt.
    expect(await secrets.read('refresh_token')).toBe('plain');
  });

  test('a deletion also takes what is still being written', async () => {
    const secrets = find(SecretStorage);
    // Both start in the same turn. Encrypting takes time, so without an order between them the
    // secret could be stored after its deletion.
    await Promise.all([secrets.write({ a: 'secret' }), secrets.write({ a: null })]);
    expect(find(Preferences).getString('a')).toBeNull();
  });
});

test('preferences hold at once and reach a later start', async () => {
  const preferences = find(Preferences);
  preferences.setString('size', '大');
  preferences.setNumber('gone', 1);
  preferences.remove('gone');
  // Read before anything is awaited: changes count at once in memory, and saved() below waits for
  // the storage.
  expect([preferences.getString('size'), preferences.getNumber('gone')]).toEqual(['大', null]);
  await preferences.saved();
  expect((await start())(Preferences).keys()).toEqual(['size']);
});

test('what an earlier version kept in the clear is taken over, and is no longer there', async () => {
  localStorage.setItem('access_token', 'plain');
  // The application lets go of it.
  await deleteDB('secrets');
  expect(await (await start())(SecretStorage).read('access_token')).toBe('plain');
  expect(localStorage.length).toBe(0);
});

/** Left half red, right half blue. */
async function twoColours(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'red';
  context.fillRect(0, 0, width / 2, height);
  context.fillStyle = 'blue';
  context.fillRect(width / 2, 0, width / 2, height);
  // PNG loses nothing, so any change of colour comes from the codec under test.
  return canvas.convertToBlob({ type: 'image/png' });
}

async function look(image: Uint8Array) {
  const bitmap = await createImageBitmap(new Blob([image as Uint8Array<ArrayBuffer>]));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  const colourAt = (x: number, y: number) => {
    const [red, , blue] = context.getImageData(x, y, 1, 1).data;
    // Lossy encoding may not give back exactly 255, hence the wide limit of 200.
    return red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'other';
  };
  // Two opposite corners are enough to tell the turns apart: a quarter turn clockwise brings the
  // red left side to the top, the other way round the blue one.
  const last = colourAt(bitmap.width - 1, bitmap.height - 1);
  return { size: [bitmap.width, bitmap.height], first: colourAt(0, 0), last };
}

test('pictures are turned, cropped and scaled in this order', async () => {
  const codec = find(ImageCodec);
  const picture = await twoColours(400, 200);
  const rightEnd = { x: 0.75, y: 0, width: 0.25, height: 1 };
  const lowerEnd = { x: 0, y: 0.75, width: 1, height: 0.25 };
  expect(await look(await codec.encode(picture))).toEqual({ size: [400, 200], first: 'red', last: 'blue' });
  // 400 × 200 becomes 200 × 400 when turned, and a longest side of 100 makes that 50 × 100.
  expect(await look(await codec.encode(picture, { quarterTurns: 1, longestSide: 100 }))).toEqual({
    size: [50, 100],
    first: 'red',
    last: 'blue',
  });
  expect(await look(await codec.encode(picture, { quarterTurns: 3 }))).toMatchObject({ first: 'blue' });
  // The area is given in fractions: from 0.75 × 400 = 300 to the right edge, 100 wide and all
  // blue.
  expect(await look(await codec.encode(picture, { area: rightEnd }))).toEqual({
    size: [100, 200],
    first: 'blue',
    last: 'blue',
  });
  // Turned to 200 × 400, cropped to the lowest 100 rows, then scaled from 200 × 100 to 20 × 10.
  // Cropping first would take the lower edge of the unturned picture, whose first corner is red.
  expect(await look(await codec.encode(picture, { quarterTurns: 1, area: lowerEnd, longestSide: 20 }))).toEqual({
    size: [20, 10],
    first: 'blue',
    last: 'blue',
  });
  await expect(codec.encode(new File(['no picture'], '作业.jpg'))).rejects.toThrow('“作业.jpg”不是能读取的图片');
  // The picture's beginning is intact and only its end is missing, which gets a message of its
  // own. The Blob below has no file name to put into one.
  await expect(codec.encode(picture.slice(0, picture.size / 2))).rejects.toThrow('已损坏');
  await expect(codec.size(new Blob(['no picture']))).rejects.toThrow('图片处理失败');
});

test('a photo is upright as the camera meant it', async () => {
  const codec = find(ImageCodec);
  const jpeg = await codec.encode(await twoColours(400, 200));
  // What a phone held upright writes at the head of the file: turn it clockwise by 90 degrees.
  const exif = [0xff, 0xe1, 0, 34, 69, 120, 105, 102, 0, 0, 77, 77, 0, 42, 0, 0, 0, 8, 0, 1];
  const orientation = [1, 18, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0];
  // The block goes in right behind the two bytes that open a JPEG; the picture data stays as it
  // was, lying on its side. So 200 × 400 can only come from heeding the orientation.
  const photo = new Blob([jpeg.slice(0, 2), new Uint8Array([...exif, ...orientation]), jpeg.slice(2)] as BlobPart[]);
  expect(await codec.size(photo)).toEqual({ width: 200, height: 400 });
  expect(await look(await codec.encode(photo))).toEqual({ size: [200, 400], first: 'red', last: 'blue' });
});

// Registered for the whole file, so that no spy reaches the next test.
afterEach(() => vi.restoreAllMocks());

test('the student chooses a photo; without a recent tap they are asked for one', async () => {
  // Keeps the system's file dialog closed; the file is handed to the input further down.
  vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockImplementation(() => {});
  const photo = new File([await twoColours(400, 200)], '作业.png', { type: 'image/png' });
  // Not awaited yet, as it settles only after a file is chosen.
  const picking = find(PhotoPicker).pick('gallery');
  // A click in an earlier test may still count as a recent tap. Then the picker goes ahead without
  // its button, so the test allows for both ways.
  if (!navigator.userActivation.isActive) {
    await userEvent.click(
      [...document.querySelectorAll('button')].find((button) => button.textContent === '打开相册')!,
    );
  }
  await expect.poll(() => document.querySelector('input[type=file]')).not.toBeNull();
  await userEvent.upload(document.querySelector('input[type=file]')!, photo);
  expect((await picking)!.size).toBe(photo.size);
  expect(document.querySelector('input[type=file]')).toBeNull();
});

test('a page that becomes shorter while a text is written has a keyboard below it', async () => {
  const keyboard = find(KeyboardInsets);
  const field = document.body.appendChild(document.createElement('input'));
  // The page is just as short as with a keyboard, but no field has the focus, so none is reported.
  await page.viewport(390, 500);
  await vi.waitFor(() => expect(window.innerHeight).toBe(500));
  expect(keyboard.isVisible).toBe(false);
  await page.viewport(390, 844);
  field.focus();
  await page.viewport(390, 500);
  await vi.waitFor(() => expect(keyboard).toMatchObject({ isVisible: true, bottom: 0 }));
  // The phone is turned with the keyboard open. Visibility was true before, so the test waits for
  // the new width instead; otherwise it could pass before the change arrives.
  await page.viewport(844, 190);
  await vi.waitFor(() => expect(window.innerWidth).toBe(844));
  expect(keyboard.isVisible).toBe(true);
  await page.viewport(844, 370);
  await vi.waitFor(() => expect(keyboard.isVisible).toBe(false));
  await page.viewport(390, 844);
  await vi.waitFor(() => expect(window.innerWidth).toBe(390));
  // The height falls from 844 to 390 with the field still focused, but the width changes as well:
  // this is a turn, not a keyboard.
  await page.viewport(844, 390);
  await vi.waitFor(() => expect(window.innerWidth).toBe(844));
  expect(keyboard.isVisible).toBe(false);
  await page.viewport(390, 844);
  field.remove();
});

// Of these schemes only https and market pass. A URL parser ignores case, leading spaces and line
// breaks, so the odd spellings still mean javascript:, which a plain comparison of the first
// letters would miss.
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

test('only a safe link is opened', async () => {
  // Makes it look as if the student had just tapped, so the opener can go ahead at once.
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  // window.open also returns null for a tab opened with noopener, so null must not count as a
  // failure: the second call still gives true.
  const openTab = vi.spyOn(window, 'open').mockReturnValue(null);
  const opener = new BrowserLinkOpener();
  expect(await opener.open('javascript:void 0')).toBe(false);
  expect(await opener.open('https://a.example/')).toBe(true);
  expect(openTab.mock.calls.map(([link]) => link)).toEqual(['https://a.example/']);
});
