import { navigator } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { type EncodeOptions, ImageCodec } from '@/platform/image_codec';
import { PhotoPicker, type PhotoSource } from '@/platform/photo_picker';
import { showBusy } from '../dialogs';

export interface CropOptions {
  title: string;
  /** Width by height that the cut keeps whatever the student does. */
  aspect?: number;
  /** Width by height at the start; the student may change it. */
  initialAspect?: number;
  /** Rows and columns of the guiding lines. */
  grid?: number;
  /** In points of a phone's screen, about three to one of the page. */
  frameWidth?: number;
  /** Whether the picture can be turned. */
  hasControls?: boolean;
}

export interface PhotoOptions {
  /** How the student cuts the photo; without this it stays whole. */
  crop?: CropOptions;
  /** In pixels. */
  longestSide?: number;
  quality?: number;
  /** Says before the system's own question what the camera is for, where that is not to read a page. */
  cameraDescription?: string;
}

/** @internal What the page that cuts the photo gets. */
export interface CropRequest {
  image: Blob;
  size: { width: number; height: number };
  crop: CropOptions;
  encoding: EncodeOptions;
}

let isTaking = false;

/**
 * Lets the student take or choose a photo and cut it. Gives a JPEG; null when they back out, and for every further tap
 * while they are at it. Throws when the photo can't be read.
 */
export async function takePhoto(source: PhotoSource, options: PhotoOptions = {}): Promise<Uint8Array | null> {
  if (isTaking) return null;
  isTaking = true;
  try {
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
  } finally {
    isTaking = false;
  }
}

export interface ChosenPhotos {
  photos: Uint8Array[];
  /** Why some of them could not be read. */
  failure?: unknown;
}

/** Several whole photos from the gallery, in the order of choice; none when the student backs out. */
export async function choosePhotos(options: Omit<PhotoOptions, 'crop'> = {}): Promise<ChosenPhotos> {
  if (isTaking) return { photos: [] };
  isTaking = true;
  try {
    return await encodeAll(await registry.find(PhotoPicker).pickMany(), options);
  } finally {
    isTaking = false;
  }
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
