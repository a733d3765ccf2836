import jsQR from 'jsqr';
import { expect, onTestFinished, test } from 'vitest';
import { AppConfig } from '@/core/app_config';
import { testWorld } from '@/testing/test_world';
import { drawSharePicture } from './share_picture';

test('the picture is sharp and whole with letters of any size, and its code leads to the application', async () => {
  const world = await testWorld();
  const appDownloadUrl = 'https://class.example';
  world.put(AppConfig, { isLocalSetup: true, appDownloadUrl });
  const { style } = document.documentElement;
  style.fontSize = '24px';
  onTestFinished(() => void style.removeProperty('font-size'));
  const picture = await createImageBitmap(
    await drawSharePicture({
      roomName: '一个名字长得写不完的自习室'.repeat(3),
      isCompleted: true,
      actualDuration: 7_140_000,
      memberCount: 9,
      focusMinutes: 100,
      noteCount: 12,
      flashcardCount: 128,
      endedAt: 0,
    }),
  );
  const { width, height } = picture;
  expect([width, height]).toEqual([1125, 2700]);
  const canvas = new OffscreenCanvas(width, height).getContext('2d')!;
  canvas.drawImage(picture, 0, 0);
  const { data } = canvas.getImageData(0, 0, width, height);
  expect(jsQR(data, width, height)?.data).toBe(appDownloadUrl);
  expect(document.querySelectorAll('figcaption')).toHaveLength(0);
});
