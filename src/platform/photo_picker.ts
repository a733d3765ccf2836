import type { EncodeOptions, ImageCodec } from './image_codec';
import { ensureUserGesture } from './user_gesture';

export type PhotoSource = 'camera' | 'gallery';

/** Any of these makes the photo a JPEG; without them it stays as it is. */
export type PhotoOptions = Pick<EncodeOptions, 'maxWidth' | 'maxHeight' | 'quality'>;

export interface PickedPhoto {
  name: string;
  type: string;
  bytes: Uint8Array;
}

/** Takes photos with the camera or lets the student choose some. Throws when one can't be read as a picture. */
export abstract class PhotoPicker {
  /** null when the student backs out. `onChosen` is called before the photo is read. */
  abstract pick(source: PhotoSource, options?: PhotoOptions, onChosen?: () => void): Promise<PickedPhoto | null>;
  /** Several from the gallery, in the order of choice; none when the student backs out. */
  abstract pickMany(options?: PhotoOptions): Promise<PickedPhoto[]>;
}

export class BrowserPhotoPicker extends PhotoPicker {
  constructor(private readonly _codec: ImageCodec) {
    super();
  }

  override async pick(
    source: PhotoSource,
    options: PhotoOptions = {},
    onChosen?: () => void,
  ): Promise<PickedPhoto | null> {
    const [file] = await chooseFiles(source, false);
    if (!file) return null;
    onChosen?.();
    return this._read(file, options);
  }

  override async pickMany(options: PhotoOptions = {}): Promise<PickedPhoto[]> {
    const photos: PickedPhoto[] = [];
    // One after the other: several large photos decoded at once can exhaust a phone's memory.
    for (const file of await chooseFiles('gallery', true)) photos.push(await this._read(file, options));
    return photos;
  }

  private async _read(file: File, options: PhotoOptions): Promise<PickedPhoto> {
    if (Object.values(options).every((value) => value === undefined)) {
      return { name: file.name, type: file.type, bytes: new Uint8Array(await file.arrayBuffer()) };
    }
    const bytes = await this._codec.encode(file, options);
    return { name: `${file.name.replace(/\.[^.]*$/, '')}.jpg`, type: 'image/jpeg', bytes };
  }
}

async function chooseFiles(source: PhotoSource, multiple: boolean): Promise<File[]> {
  if (!(await ensureUserGesture(source === 'camera' ? '打开相机' : '打开相册'))) return [];
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.multiple = multiple;
  input.hidden = true;
  if (source === 'camera') input.capture = 'environment';
  document.body.append(input);
  return new Promise((resolve) => {
    const finish = () => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.onchange = finish;
    input.oncancel = finish;
    input.click();
  });
}
