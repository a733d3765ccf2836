/*
 * Turns one picture into a JPEG apart from the page. A message brings the blob and the options;
 * the picture is decoded, then turned, cropped and shrunk in one drawing, and its bytes or the
 * failure go back as the single answer.
 */
import type { EncodeAnswer, EncodeOptions } from './image_codec';
import { decodeImage } from './image_decoder';
import { isLongPicture } from './long_picture';

self.onmessage = async ({ data }: MessageEvent<{ image: Blob; options: EncodeOptions }>) => {
  let answer: EncodeAnswer;
  try {
    answer = { bytes: await encode(data.image, data.options) };
  } catch (failure) {
    answer = { failure };
  }
  // The buffer is moved to the page, not copied, so the bytes can't be used here afterwards.
  self.postMessage(answer, { transfer: 'bytes' in answer ? [answer.bytes.buffer] : [] });
};

async function encode(image: Blob, options: EncodeOptions): Promise<Uint8Array<ArrayBuffer>> {
  const { quality = 90, quarterTurns = 0, longestSide = Infinity } = options;
  const bitmap = await decodeImage(image);
  const isSideways = quarterTurns % 2 !== 0;
  const width = isSideways ? bitmap.height : bitmap.width;
  const height = isSideways ? bitmap.width : bitmap.height;
  const area = options.area ?? { x: 0, y: 0, width: 1, height: 1 };
  const scale = Math.min(1, scaleTo(longestSide, area.width * width, area.height * height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(area.width * width * scale)),
    Math.max(1, Math.round(area.height * height * scale)),
  );
  const context = canvas.getContext('2d')!;
  // JPEG knows no transparency and would turn it black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.scale(scale, scale);
  // Transforms reach the picture from the last to the first: it is centred on the origin, turned
  // there, shifted until the area's corner lies at 0, 0, then scaled.
  context.translate(width / 2 - area.x * width, height / 2 - area.y * height);
  context.rotate((quarterTurns * Math.PI) / 2);
  context.drawImage(bitmap, -bitmap.width / 2, -bitmap.height / 2);
  bitmap.close();
  const encoded = await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 });
  return new Uint8Array(await encoded.arrayBuffer());
}

/** A long picture keeps the area of an ordinary page instead, three by four, so that its text stays legible. */
function scaleTo(longestSide: number, width: number, height: number): number {
  // With 1000 as longest side, 1000 by 4000 becomes about 433 by 1732, as many pixels as 1000 by
  // 750.
  if (isLongPicture(width, height)) return longestSide * Math.sqrt(0.75 / (width * height));
  return longestSide / Math.max(width, height);
}
