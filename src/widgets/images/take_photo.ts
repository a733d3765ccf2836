import { firstTap } from '@/base/first_tap';
import { navigator } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { type EncodeOptions, ImageCodec } from '@/platform/image_codec';
import { PhotoPicker, type PhotoSource } from '@/platform/photo_picker';
import { showBusy } from '../dialogs';
import type { CropOptions } from './crop_page';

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
  if (!crop) {
    const { photos, failure } = await encodeAll([image], options);
    if (photos.length === 0) throw failure;
    return photos[0]!;
  }
  const [size, { cropPage }] = await Promise.all([registry.find(ImageCodec).size(image), import('./crop_page')]);
  const cut = cropPage({ image, size, crop, encoding: encodingOf(options) });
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
  const chosen = await taking(async () => encodeAll(await registry.find(PhotoPicker).pickMany(), options));
  return chosen ?? { photos: [] };
}

const encodingOf = ({ longestSide = 2000, quality = 90 }: PhotoOptions): EncodeOptions => ({ longestSide, quality });

/** A slow phone takes seconds for a large photo, which is shown. */
async function encodeAll(images: readonly Blob[], options: PhotoOptions): Promise<ChosenPhotos> {
  const chosen: ChosenPhotos = { photos: [] };
  if (images.length === 0) return chosen;
  const busy = showBusy('正在读取图片...');
  try {
    // One after the other: several large photos decoded at once can exhaust a phone's memory.
    for (const image of images) {
      try {
        chosen.photos.push(await registry.find(ImageCodec).encode(image, encodingOf(options)));
      } catch (error) {
        chosen.failure = error;
      }
    }
    return chosen;
  } finally {
    busy.close();
  }
}
