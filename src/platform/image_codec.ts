import { workerFailure } from '@/base/log';

interface ImageArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface EncodeOptions {
  /** 0 to 100. */
  quality?: number;
  /** Clockwise turns by 90 degrees, made first. */
  quarterTurns?: number;
  /** The part of the turned picture to keep, in shares of its width and height. */
  area?: ImageArea;
  /** The picture is made smaller to fit, never larger. In pixels. A long one keeps more, so that it stays legible. */
  longestSide?: number;
}

/** Reads pictures upright as the camera meant them. */
export abstract class ImageCodec {
  /** Throws when an image element can't show the picture. */
  abstract size(image: Blob): Promise<{ width: number; height: number }>;
  /**
   * Gives a JPEG, also of the formats that no image element shows. Throws when the picture can't be read, with words for
   * the student, or when the signal ends the work.
   */
  abstract encode(image: Blob, options?: EncodeOptions, signal?: AbortSignal): Promise<Uint8Array>;
}

/** @internal What the worker answers. */
export type EncodeAnswer = { bytes: Uint8Array<ArrayBuffer> } | { failure: unknown };

const unreadable = '图片处理失败，请重试';

export class BrowserImageCodec extends ImageCodec {
  /** An image element reads no more than the head of the file. */
  override async size(image: Blob): Promise<{ width: number; height: number }> {
    const element = new Image();
    element.src = URL.createObjectURL(image);
    try {
      await new Promise((resolve, reject) => {
        element.onload = resolve;
        element.onerror = () => reject(new Error(unreadable));
      });
      return { width: element.naturalWidth, height: element.naturalHeight };
    } finally {
      URL.revokeObjectURL(element.src);
    }
  }

  /** Each picture has a worker of its own: the page goes on meanwhile, and the memory of a large photo is free at once. */
  override async encode(image: Blob, options: EncodeOptions = {}, signal?: AbortSignal): Promise<Uint8Array> {
    signal?.throwIfAborted();
    const worker = new Worker(new URL('./image_worker.ts', import.meta.url), { type: 'module' });
    try {
      const answer = await new Promise<EncodeAnswer>((resolve, reject) => {
        worker.onmessage = (event: MessageEvent<EncodeAnswer>) => resolve(event.data);
        worker.onerror = (event) => reject(new Error(unreadable, { cause: workerFailure(event) }));
        signal?.addEventListener('abort', () => reject(signal.reason));
        worker.postMessage({ image, options });
      });
      if ('failure' in answer) throw answer.failure;
      return answer.bytes;
    } finally {
      worker.terminate();
    }
  }
}
