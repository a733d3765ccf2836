import { firstTap } from '@/base/first_tap';
import { Patience } from '@/base/patience';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { type EncodeOptions, ImageCodec } from '@/platform/image_codec';
import { PhotoPicker, type PhotoSource } from '@/platform/photo_picker';
import { showBusy } from '../dialogs';
import type { CropOptions, CropRequest } from './crop_page';

export interface PhotoOptions {
  /** How the student cuts the photo; without this it stays whole. */
  crop?: CropOptions;
  /** In pixels. */
  longestSide?: number;
  quality?: number;
  /** Says before the system's own question what the camera is for, where that is not to read a page. */
  cameraDescription?: string;
}

/** One for both ways to a photo. */
const taking = firstTap();

/**
 * Lets the student take or choose a photo and cut it. Gives a JPEG; null when they back out, and for every further tap
 * while they are at it. Throws when the photo can't be read.
 */
export async function takePhoto(source: PhotoSource, options: PhotoOptions = {}): Promise<Uint8Array | null> {
  return (await taking(() => take(source, options))) ?? null;
}

async function take(source: PhotoSource, options: PhotoOptions): Promise<Uint8Array | null> {
  const { crop, cameraDescription: customDescription } = options;
  if (source === 'camera' && !(await PermissionService.requestCameraPermission({ customDescription }))) return null;
  const image = await registry.find(PhotoPicker).pick(source);
  if (!image) return null;
  if (!crop) return waitVisibly((signal) => encode(image, options, signal));
  const opened = await waitVisibly((signal) => openForCut(image, signal));
  if (!opened) return null;
  const { cropPage } = await import('./crop_page');
  const cut = cropPage({ ...opened, crop, encoding: encodingOf(options) });
  const page = navigator.to<Uint8Array>(cut, { name: 'CropPage' });
  return (await page.result) ?? null;
}

export interface ChosenPhotos {
  photos: Uint8Array[];
  /** Why some of them could not be read. */
  failure?: unknown;
}

/** Several whole photos from the gallery, in the order of choice; none when the student backs out. */
export async function choosePhotos(options: Omit<PhotoOptions, 'crop'> = {}): Promise<ChosenPhotos> {
  const chosen = await taking(async () => {
    const images = await registry.find(PhotoPicker).pickMany();
    return waitVisibly((signal) => readAll(images, options, signal));
  });
  return chosen ?? { photos: [] };
}

/** One after the other: several large photos decoded at once can exhaust a phone's memory. */
async function readAll(images: readonly Blob[], options: PhotoOptions, signal: AbortSignal): Promise<ChosenPhotos> {
  const chosen: ChosenPhotos = { photos: [] };
  for (const image of images) {
    try {
      chosen.photos.push(await encode(image, options, signal));
    } catch (error) {
      signal.throwIfAborted();
      chosen.failure = error;
    }
  }
  return chosen;
}

const encodingOf = ({ longestSide = 2000, quality = 90 }: PhotoOptions): EncodeOptions => ({ longestSide, quality });

async function encode(photo: Blob, options: PhotoOptions, signal: AbortSignal): Promise<Uint8Array> {
  return registry.find(ImageCodec).encode(await arrive(photo, signal), encodingOf(options), signal);
}

/** What no image element shows becomes a JPEG, so that it is seen while it is cut. */
async function openForCut(photo: Blob, signal: AbortSignal): Promise<Pick<CropRequest, 'image' | 'size'>> {
  const codec = registry.find(ImageCodec);
  const image = await arrive(photo, signal);
  const size = await codec.size(image).catch(() => null);
  if (size) return { image, size };
  const jpeg = await codec.encode(image, { longestSide: 4096, quality: 95 }, signal);
  const shown = new Blob([jpeg as Uint8Array<ArrayBuffer>]);
  return { image: shown, size: await codec.size(shown) };
}

/** The gallery also offers photos that a cloud has yet to send. They come while they are read, or never. */
async function arrive(photo: Blob, signal: AbortSignal): Promise<File> {
  const silence = new AbortController();
  const patience = new Patience(60_000, () => silence.abort());
  const progress = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, output) {
      patience.renew();
      output.enqueue(piece);
    },
  });
  try {
    const content = photo.stream().pipeThrough(progress, { signal: AbortSignal.any([signal, silence.signal]) });
    const name = photo instanceof File ? photo.name : '';
    return new File([await new Response(content).blob()], name, { type: photo.type });
  } catch (cause) {
    throw new Error('图片没有传来，请联网后重试，或先把它下载到手机', { cause });
  } finally {
    patience.end();
  }
}

/** Shows that the student has to wait, once it takes long. Gives null when they no longer want to. */
async function waitVisibly<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T | null> {
  const ending = new AbortController();
  let busy: OverlayHandle | undefined;
  const timer = setTimeout(() => {
    busy = showBusy('正在读取图片...', true);
    void busy.result.then(() => ending.abort());
  }, 500);
  try {
    const result = await work(ending.signal);
    return ending.signal.aborted ? null : result;
  } catch (error) {
    if (ending.signal.aborted) return null;
    throw error;
  } finally {
    clearTimeout(timer);
    busy?.close();
  }
}
