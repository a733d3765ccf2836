export interface ImageArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface EncodeOptions {
  type?: 'image/jpeg' | 'image/png';
  /** 0 to 100; means nothing for PNG. */
  quality?: number;
  /** Clockwise turns by 90 degrees, made first. */
  quarterTurns?: number;
  /** The part of the turned picture to keep, in shares of its width and height. */
  area?: ImageArea;
  /** The picture is made smaller to fit, never larger. */
  maxWidth?: number;
  maxHeight?: number;
}

/** Reads pictures of any format the device knows, upright as the camera meant them. */
export abstract class ImageCodec {
  /** Throws when the bytes are no picture. */
  abstract size(image: Blob): Promise<{ width: number; height: number }>;
  /** Throws when the bytes are no picture. Gives a JPEG unless told otherwise. */
  abstract encode(image: Blob, options?: EncodeOptions): Promise<Uint8Array>;
}

export class BrowserImageCodec extends ImageCodec {
  override async size(image: Blob): Promise<{ width: number; height: number }> {
    const bitmap = await createImageBitmap(image);
    const { width, height } = bitmap;
    bitmap.close();
    return { width, height };
  }

  override async encode(image: Blob, options: EncodeOptions = {}): Promise<Uint8Array> {
    const { type = 'image/jpeg', quality = 90, quarterTurns = 0, maxWidth = Infinity, maxHeight = Infinity } = options;
    const bitmap = await createImageBitmap(image);
    try {
      const isSideways = quarterTurns % 2 !== 0;
      const width = isSideways ? bitmap.height : bitmap.width;
      const height = isSideways ? bitmap.width : bitmap.height;
      const area = options.area ?? { x: 0, y: 0, width: 1, height: 1 };
      const scale = Math.min(1, maxWidth / (area.width * width), maxHeight / (area.height * height));
      const canvas = new OffscreenCanvas(
        Math.max(1, Math.round(area.width * width * scale)),
        Math.max(1, Math.round(area.height * height * scale)),
      );
      const context = canvas.getContext('2d')!;
      if (type === 'image/jpeg') {
        // JPEG knows no transparency and would turn it black.
        context.fillStyle = 'white';
        context.fillRect(0, 0, canvas.width, canvas.height);
      }
      context.imageSmoothingQuality = 'high';
      context.scale(scale, scale);
      context.translate(width / 2 - area.x * width, height / 2 - area.y * height);
      context.rotate((quarterTurns * Math.PI) / 2);
      context.drawImage(bitmap, -bitmap.width / 2, -bitmap.height / 2);
      const encoded = await canvas.convertToBlob({ type, quality: quality / 100 });
      return new Uint8Array(await encoded.arrayBuffer());
    } finally {
      bitmap.close();
    }
  }
}
