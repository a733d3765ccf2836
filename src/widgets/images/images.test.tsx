import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { PermissionDialogs } from '@/core/permission_service';
import { AppFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { MemoryPermissions, MemoryPhotoGallery, MemoryPhotoPicker } from '@/platform/memory_platform';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { AppPermissionDialogs } from '../permission_dialogs';
import { openFullScreenImage } from './full_screen_image_view';
import { OptimizedImage } from './optimized_image';
import { choosePhotos, type PhotoOptions, takePhoto } from './take_photo';

async function picture(width: number, height: number): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

/**
 * One entry is the home page alone. A crop page still closing would offer a second 完成 or 取消 to the
 * next step.
 */
const closed = () => vi.waitFor(() => expect(navigator.entries).toHaveLength(1));
const sizeOf = (bytes: Uint8Array) => new BrowserImageCodec().size(new Blob([bytes as Uint8Array<ArrayBuffer>]));

let world: TestScreen;

beforeEach(async () => {
  world = await testScreen({ expectedErrors: /no picture|File not found/ });
  // The browser's own codec does the work, so sizes read back come from pictures that were really
  // encoded.
  world.put(ImageCodec, new BrowserImageCodec());
  await world.find(AppFiles).write('documents/wide.png', await picture(400, 100));
  await world.find(AppFiles).write('documents/square.png', await picture(200, 200));
  world.show(<p>home</p>);
});

test('a picture loads when its place is seen, and another path brings its own ratio', async () => {
  const views = (path: string) => (
    <div style={{ width: 300 }}>
      <div style={{ height: 2000 }} />
      <OptimizedImage imagePath={path} label="题目" />
    </div>
  );
  const screen = await render(views('documents/wide.png'));
  // Absence can't be awaited, so the observer gets 100 ms in which it could wrongly load the
  // picture 2000 pixels down.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(screen.getByAltText('题目').elements()).toHaveLength(0);
  window.scrollTo(0, 5000);
  // Looked up anew on each call, because another path replaces the element. While no picture is
  // there this throws, and waitFor tries again.
  const place = () => screen.getByAltText('题目').element().parentElement!.getBoundingClientRect();
  // The place takes over the picture's ratio: 300 wide at 400:100 gives 75. The 16:9 reserved
  // before loading would give 168.75.
  await vi.waitFor(() => expect(place().height).toBe(75));
  await screen.rerender(views('documents/square.png'));
  await vi.waitFor(() => expect(place().height).toBe(300));
  await screen.rerender(views('documents/missing.png'));
  await expect.element(screen.getByText('加载失败')).toBeVisible();
});

test('a tap on a zoomed picture hides the controls, one at normal size leaves', async () => {
  const page = openFullScreenImage('documents/wide.png');
  const image = screen.getByAltText('图片');
  await expect.element(image).toBeVisible();
  const close = screen.getByLabelText('关闭');
  // The click bubbles from the picture's parent up to ZoomArea, which passes on whether the scale
  // is above 1.05.
  const tap = () => image.element().parentElement!.click();
  image
    .element()
    .dispatchEvent(
      new WheelEvent('wheel', { deltaY: -400, clientX: 195, clientY: 422, bubbles: true, cancelable: true }),
    );
  // At normal size the picture is narrower than 391 pixels, and 1.05 times that is about 411.
  // Above 420 the next tap surely counts as one on a zoomed picture.
  await vi.waitFor(() => expect(image.element().getBoundingClientRect().width).toBeGreaterThan(420));
  tap();
  // Hidden controls stay in the document, so their state is read from an inert ancestor and not
  // from their absence.
  await vi.waitFor(() => expect(close.element().closest('[inert]')).not.toBeNull());
  tap();
  await vi.waitFor(() => expect(close.element().closest('[inert]')).toBeNull());

  // Turning also brings the picture back to its normal size, which is why the tap after it leaves
  // the page.
  await screen.getByLabelText('旋转').click();
  await vi.waitFor(() => expect(image.element().getBoundingClientRect().width).toBeLessThan(391));
  expect(page.isOpen).toBe(true);
  tap();
  expect(page.isOpen).toBe(false);

  const next = openFullScreenImage('documents/wide.png');
  await expect.element(screen.getByLabelText('旋转')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(next.isOpen).toBe(false);
});

test('a picture is saved once the phone allows it', async () => {
  const permissions = world.find(MemoryPermissions);
  const gallery = world.find(MemoryPhotoGallery);
  permissions.statuses = { photos: 'denied', storage: 'denied' };
  openFullScreenImage('documents/wide.png');
  await screen.getByLabelText('保存图片').click();
  await screen.getByText('去设置').click();
  await vi.waitFor(() => expect(permissions.settingsOpened).toBe(1));
  // The way to the settings ends this attempt: nothing is saved until the button is pressed again.
  expect(gallery.saved).toEqual([]);

  // Access to photos is enough by itself; storage is no longer among the statuses.
  permissions.statuses = { photos: 'granted' };
  await screen.getByLabelText('保存图片').click();
  await expect.element(screen.getByText('图片已保存到相册')).toBeVisible();
  expect(gallery.saved).toEqual(['wide.png']);
});

/**
 * A locator searches each time it is used, so this one serves every crop page in turn.
 */
const done = screen.getByText('完成');

/**
 * With a crop the promise stays open until the crop page closes, so callers keep it, work the page
 * and await it last. The gallery as source needs no camera permission.
 */
async function take(width: number, height: number, options: PhotoOptions) {
  const picker = world.find(MemoryPhotoPicker);
  picker.photos = [new Blob([(await picture(width, height)) as Uint8Array<ArrayBuffer>])];
  return takePhoto('gallery', options);
}

test('a photo is cut freely, turned first, or keeps a locked ratio', async () => {
  const turned = take(4000, 1000, { crop: { title: '请注意内容完整' } });
  await expect.element(screen.getByText('请注意内容完整')).toBeVisible();
  await screen.getByLabelText('向右旋转').click();
  await done.click();
  // Turned, 4000 x 1000 stands upright and keeps its 1:4. The long side may pass the default of
  // 2000: 866 x 3464 has about as many pixels as 2000 x 1500.
  expect(await sizeOf((await turned)!)).toEqual({ width: 866, height: 3464 });
  await closed();

  const free = take(400, 400, { crop: { title: '' } });
  await expect.element(done).toBeVisible();
  const corner = document.querySelector('.ReactCrop__drag-handle.ord-se')!;
  const middle = document.querySelector('.ReactCrop')!;
  // From the lower right corner to the middle leaves the upper left quarter, 200 x 200. The check
  // allows a few pixels, as a drag on the screen is not exact in pixels of the photo.
  await userEvent.dragAndDrop(corner, middle);
  await done.click();
  const { width, height } = await sizeOf((await free)!);
  expect(Math.abs(width - 200) + Math.abs(height - 200)).toBeLessThan(12);
  await closed();

  // The locked ratio cuts 100 x 100 out of 400 x 100, and longestSide then halves it.
  const avatar = take(400, 100, { crop: { title: '', aspect: 1 }, longestSide: 50 });
  await done.click();
  expect(await sizeOf((await avatar)!)).toEqual({ width: 50, height: 50 });
  await closed();

  const wide = take(900, 1600, { crop: { title: '', initialAspect: 16 / 9 } });
  await done.click();
  // The full width of 900 at 16:9 is 506.25 high, rounded to 506.
  expect(await sizeOf((await wide)!)).toEqual({ width: 900, height: 506 });
  await closed();

  const left = take(40, 40, { crop: { title: '' } });
  await screen.getByLabelText('取消').click();
  expect(await left).toBeNull();
  await closed();
  // Without a crop no page opens, so this can be awaited directly. A photo smaller than
  // longestSide is not enlarged.
  expect(await sizeOf((await take(40, 40, {}))!)).toEqual({ width: 40, height: 40 });
});

test('a long picture is cut where the student has scrolled to', async () => {
  const long = take(300, 6000, { crop: { title: '', initialAspect: 16 / 9 } });
  await expect.element(done).toBeVisible();
  const stage = document.querySelector('main')!;
  const place = screen.getByAltText('要裁剪的图片').element().getBoundingClientRect();
  // The picture is drawn wider than its own 300 pixels; shrunk until its whole height fitted, it
  // would be a thin strip.
  expect(place.width).toBeGreaterThan(300);
  const top = stage.getBoundingClientRect().top;
  stage.scrollTop = place.height / 2;
  const handle = document.querySelector('.ReactCrop__drag-handle.ord-n')!;
  const grip = { x: 10, y: 20 };
  // The target counts from the top of the stage, so that top is subtracted. Adding the grip's
  // offset makes the handle move by exactly 200 screen pixels. It has to be measured after the
  // scroll.
  const end = handle.getBoundingClientRect().top - top + grip.y + 200;
  await userEvent.dragAndDrop(handle, stage, { sourcePosition: grip, targetPosition: { x: 10, y: end } });
  await done.click();
  const { width, height } = await sizeOf((await long)!);
  expect(width).toBe(300);
  // The cut runs from 200 screen pixels below the middle to the picture's end. Drawn 8000 high,
  // that would be (0.5 - 0.025) * 6000 = 2850 pixels of the photo.
  expect(Math.abs(height - (0.5 - 200 / place.height) * 6000)).toBeLessThan(12);
});

test('a photo that never comes from its cloud is given up by the student, or after a minute', async () => {
  const { photos } = world.find(MemoryPhotoPicker);
  // Its stream neither gives a piece nor ends, so reading it waits until something aborts it.
  const silent = () => Object.assign(new Blob(), { stream: () => new ReadableStream() });
  photos.push(silent());
  const left = takePhoto('gallery', { crop: { title: '' } });
  await screen.getByRole('button', { name: '取消' }).click();
  expect(await left).toBeNull();

  // Nor do those that have come before it.
  photos.push(new Blob([(await picture(40, 40)) as Uint8Array<ArrayBuffer>]), silent());
  const some = choosePhotos();
  await screen.getByRole('button', { name: '取消' }).click();
  expect(await some).toEqual({ photos: [] });

  // Only intervals are faked. The 500 ms before the notice are a setTimeout and pass in real time,
  // so the notice still appears before the minute is skipped.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  photos.push(silent());
  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // it comes.
  const lost = expect(takePhoto('gallery')).rejects.toThrow('图片没有传来');
  await expect.element(screen.getByText('正在读取图片...')).toBeVisible();
  vi.advanceTimersByTime(60_000);
  await lost;
  await closed();
});

test('impatient taps open one chooser, and a photo that cannot be read blocks nothing', async () => {
  const picker = world.find(MemoryPhotoPicker);
  const permissions = world.find(MemoryPermissions);
  permissions.statuses = { camera: 'denied' };
  permissions.answers = { camera: 'granted' };
  world.put(PermissionDialogs, new AppPermissionDialogs());
  const pick = vi.spyOn(picker, 'pick');
  picker.photos = [new Blob(['no picture']), new Blob(['no picture'])];
  const taps = [1, 2, 3].map(() => takePhoto('camera', { crop: { title: '' } }));
  // The further taps give null at once, while the first still waits for the answer about the
  // camera.
  expect(await Promise.all(taps.slice(1))).toEqual([null, null]);
  await screen.getByText('识别图片内容').click();
  expect(pick).not.toHaveBeenCalled();
  const failed = expect(taps[0]).rejects.toThrow('不是能读取的图片');
  // Without exact, a button whose name merely contains 允许 would match as well.
  await screen.getByRole('button', { name: '允许', exact: true }).click();
  await failed;
  expect(pick).toHaveBeenCalledOnce();
  picker.photos.push(new Blob([(await picture(40, 40)) as Uint8Array<ArrayBuffer>]));
  // One unreadable photo is left from the start, ahead of the good one. It is reported as the
  // failure and the good one still comes through.
  const { photos, failure } = await choosePhotos();
  expect(photos).toHaveLength(1);
  expect(failure).toMatchObject({ message: expect.stringContaining('不是能读取的图片') });
  expect(await choosePhotos()).toEqual({ photos: [] });
});
