import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type EncodeOptions, ImageCodec } from '@/platform/image_codec';

export interface CropOptions {
  title?: string;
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
  /** A PNG of the full size unless told otherwise. */
  output?: Pick<EncodeOptions, 'type' | 'quality' | 'maxWidth' | 'maxHeight'>;
}

/** @internal What the page gets. */
export interface CropRequest {
  image: Blob;
  size: { width: number; height: number };
  options: CropOptions;
}

/** Lets the student cut a picture; null when they back out. Throws when the bytes are no picture. */
export async function cropImage(bytes: Uint8Array, options: CropOptions = {}): Promise<Uint8Array | null> {
  const image = new Blob([bytes as Uint8Array<ArrayBuffer>]);
  const [size, { CropPage }] = await Promise.all([registry.find(ImageCodec).size(image), import('./crop_page')]);
  const request: CropRequest = { image, size, options };
  const page = navigator.to<Uint8Array>({ view: CropPage }, { arguments: request, name: 'CropPage' });
  return (await page.result) ?? null;
}
