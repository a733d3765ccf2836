/*
 * Follows photos from the file chooser to the request that the model receives, and checks there
 * that strokes four pixels wide can still be told apart. Both pictures carry the same pattern of
 * bars, so countBars can measure what scaling and compression have left of them. One test instead
 * blocks the HEIC decoder and waits for the message about it. The tests share one phone, and each
 * begins with a tap on 拍一拍.
 */
import { fileURLToPath } from 'node:url';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { app, button, choosePhoto, openPhone, type PhotoFile, page, see, startApplication } from './roads';

/**
 * Small print of a page of 210 mm, photographed by a phone held upright. Below stand bars as fine as its strokes, four
 * pixels wide and four apart, over the whole width of 3024.
 */
const turnedPage = fileURLToPath(new URL('turned_page.heic', import.meta.url));

startApplication();
beforeAll(() => openPhone());
beforeEach(() => button('拍一拍').click());

const gallery = () => page.getByRole('button', { name: '选择图片 AI帮你整理成笔记' });

/** The same bars at the end of a scrolled page. */
async function longScreenshot(): Promise<PhotoFile> {
  const base64 = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 12_000 });
    const context = canvas.getContext('2d')!;
    context.fillStyle = 'white';
    context.fillRect(0, 0, 1080, 12_000);
    context.fillStyle = 'black';
    // A bar and its gap take 8 pixels, so 1080 pixels hold 135 bars. They fill the last 600 rows,
    // which include the row at 98 % that countBars reads: 11,760 of 12,000.
    for (let x = 0; x < 1080; x += 8) context.fillRect(x, 11_400, 4, 600);
    return canvas.toDataURL().split(',')[1]!;
  });
  return { name: '长截图.png', mimeType: 'image/png', buffer: Buffer.from(base64, 'base64') };
}

/** How many bars can be told apart near the lower end. */
function countBars(address: string): Promise<number> {
  return page.evaluate(async (address) => {
    const image = Object.assign(new Image(), { src: address });
    await image.decode();
    const canvas = new OffscreenCanvas(image.width, 1);
    const context = canvas.getContext('2d')!;
    // Shifts the image up until the wanted row lies on the canvas, which is one pixel high.
    context.drawImage(image, 0, -Math.floor(image.height * 0.98));
    const { data } = context.getImageData(0, 0, image.width, 1);
    let count = 0;
    let isDark = false;
    for (let at = 0; at < data.length; at += 4) {
      // Two thresholds keep grey from counting: a bar begins below 85 and ends only above 170.
      // Bars blurred into one grey are therefore lost from the count.
      if (isDark ? data[at]! > 170 : data[at]! < 85) {
        isDark = !isDark;
        if (isDark) count += 1;
      }
    }
    return count;
  }, address);
}

test('without a network a HEIC photo says what it lacks', async () => {
  const decoder = '**/heic-to*';
  await page.context().route(decoder, (route) => route.abort());
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), gallery().click()]);
  await chooser.setFiles(turnedPage);
  await see('读取 HEIC 图片的组件需要联网下载，请稍后重试');
  // The context serves the next tests too, and the turned photo needs the decoder.
  await page.context().unroute(decoder);
});

test.each<[string, number, () => PhotoFile | Promise<PhotoFile>]>([
  ['a turned HEIC photo', 3024 / 8, () => turnedPage],
  ['a long screenshot', 1080 / 8, longScreenshot],
])('%s reaches the model with all strokes of its small print', async (_name, bars, file) => {
  await choosePhoto(() => gallery().click(), await file());
  app.backend.controls.answerStream({ when: 'image_url', text: '惯性' });
  await button('开始整理').click();
  await button('生成笔记').waitFor();
  const { body } = app.backend.controls.requests.find(({ url }) => url.endsWith('multimodal-generation'))!;
  const address = body.messages[0].content[0].image_url.url;
  expect(await countBars(address)).toBe(bars);
  await button('关闭').click();
});
