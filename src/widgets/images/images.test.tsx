import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import { BrowserImageCodec, ImageCodec } from '@/platform/image_codec';
import { type MemoryPermissions, type MemoryPhotoGallery, memoryPlatform } from '@/platform/memory_platform';
import { AppPermissions } from '@/platform/permissions';
import { PhotoGallery } from '@/platform/photo_gallery';
import { NavigatorView } from '../navigation/navigator_view';
import { AppTheme } from '../theme/app_theme';
import { cropImage } from './crop_image';
import { openFullScreenImage } from './full_screen_image_view';
import { OptimizedImage } from './optimized_image';

async function picture(width: number, height: number): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

const closed = () => vi.waitFor(() => expect(navigator.entries).toHaveLength(1));
const sizeOf = (bytes: Uint8Array) => new BrowserImageCodec().size(new Blob([bytes as Uint8Array<ArrayBuffer>]));

beforeEach(async () => {
  navigator.reset();
  registry.reset();
  registry.put(ImageCodec, new BrowserImageCodec(), { permanent: true });
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability, { permanent: true });
  await registry.find(AppFiles).write('documents/wide.png', await picture(400, 100));
  await registry.find(AppFiles).write('documents/square.png', await picture(200, 200));
  navigator.attach([], { onBack: () => {}, setDepth: () => {} });
  navigator.to({ view: () => <p>home</p> });
});

const show = () =>
  render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );

test('a picture loads when its place is seen, and another path brings its own ratio', async () => {
  const views = (path: string) => (
    <div style={{ width: 300 }}>
      <div style={{ height: 2000 }} />
      <OptimizedImage imagePath={path} label="题目" />
    </div>
  );
  const screen = await render(views('documents/wide.png'));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(screen.getByAltText('题目').elements()).toHaveLength(0);
  window.scrollTo(0, 5000);
  const place = () => screen.getByAltText('题目').element().parentElement!.getBoundingClientRect();
  await vi.waitFor(() => expect(place().height).toBe(75));
  await screen.rerender(views('documents/square.png'));
  await vi.waitFor(() => expect(place().height).toBe(300));
  await screen.rerender(views('documents/missing.png'));
  await expect.element(screen.getByText('加载失败')).toBeVisible();
});

test('a tap on a zoomed picture hides the controls, one at normal size leaves', async () => {
  const screen = await show();
  const page = openFullScreenImage('documents/wide.png');
  const image = screen.getByAltText('图片');
  await expect.element(image).toBeVisible();
  const close = screen.getByLabelText('关闭');
  const tap = () => image.element().parentElement!.click();
  image
    .element()
    .dispatchEvent(
      new WheelEvent('wheel', { deltaY: -400, clientX: 195, clientY: 422, bubbles: true, cancelable: true }),
    );
  await vi.waitFor(() => expect(image.element().getBoundingClientRect().width).toBeGreaterThan(420));
  tap();
  await vi.waitFor(() => expect(close.element().closest('[inert]')).not.toBeNull());
  tap();
  await vi.waitFor(() => expect(close.element().closest('[inert]')).toBeNull());

  await screen.getByLabelText('旋转').click();
  await vi.waitFor(() => expect(image.element().getBoundingClientRect().width).toBeLessThan(391));
  expect(page.isOpen).toBe(true);
  tap();
  expect(page.isOpen).toBe(false);
});

test('a picture is saved once the phone allows it', async () => {
  const screen = await show();
  const permissions = registry.find(AppPermissions) as MemoryPermissions;
  const gallery = registry.find(PhotoGallery) as MemoryPhotoGallery;
  permissions.statuses = { photos: 'denied', storage: 'denied' };
  openFullScreenImage('documents/wide.png');
  await screen.getByLabelText('保存图片').click();
  await screen.getByText('去设置').click();
  await vi.waitFor(() => expect(permissions.settingsOpened).toBe(1));
  expect(gallery.saved).toEqual([]);

  permissions.statuses = { photos: 'granted' };
  await screen.getByLabelText('保存图片').click();
  await expect.element(screen.getByText('图片已保存到相册')).toBeVisible();
  expect(gallery.saved).toEqual(['wide.png']);
});

test('a picture is cut freely, turned first, or keeps a locked ratio', async () => {
  const screen = await show();
  const done = screen.getByText('完成');

  const turned = cropImage(await picture(400, 100), { title: '请注意内容完整' });
  await expect.element(screen.getByText('请注意内容完整')).toBeVisible();
  await screen.getByLabelText('向右旋转').click();
  await done.click();
  expect(await sizeOf((await turned)!)).toEqual({ width: 100, height: 400 });
  await closed();

  const free = cropImage(await picture(400, 400));
  await expect.element(done).toBeVisible();
  const corner = document.querySelector('.ReactCrop__drag-handle.ord-se')!;
  const middle = document.querySelector('.ReactCrop')!;
  await userEvent.dragAndDrop(corner, middle);
  await done.click();
  const { width, height } = await sizeOf((await free)!);
  expect(Math.abs(width - 200) + Math.abs(height - 200)).toBeLessThan(12);
  await closed();

  const avatar = cropImage(await picture(400, 100), { aspect: 1, output: { type: 'image/jpeg', maxWidth: 50 } });
  await done.click();
  expect(await sizeOf((await avatar)!)).toEqual({ width: 50, height: 50 });
  await closed();

  const left = cropImage(await picture(40, 40));
  await screen.getByLabelText('取消').click();
  expect(await left).toBeNull();
  await expect(cropImage(new Uint8Array([1, 2]))).rejects.toThrow();
});
