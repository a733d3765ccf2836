import { ensureUserGesture } from './user_gesture';

export type PhotoSource = 'camera' | 'gallery';

/** Takes photos with the camera or lets the student choose some. They come as the phone stores them. */
export abstract class PhotoPicker {
  /** null when the student backs out. */
  abstract pick(source: PhotoSource): Promise<Blob | null>;
  /** Several from the gallery, in the order of choice; none when the student backs out. */
  abstract pickMany(): Promise<Blob[]>;
}

export class BrowserPhotoPicker extends PhotoPicker {
  override async pick(source: PhotoSource): Promise<Blob | null> {
    return (await chooseFiles(source, false))[0] ?? null;
  }

  override pickMany(): Promise<Blob[]> {
    return chooseFiles('gallery', true);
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
    // Where something else came between, WebKit ignores a `click`, although the tap still counts.
    input.showPicker();
  });
}
