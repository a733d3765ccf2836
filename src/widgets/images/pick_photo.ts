import type { OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type PhotoOptions, PhotoPicker, type PhotoSource, type PickedPhoto } from '@/platform/photo_picker';
import { showBusy } from '../dialogs';

/** One photo; null when the student backs out. A large one takes a slow phone seconds to read, which is shown. */
export async function pickPhoto(source: PhotoSource, options: PhotoOptions): Promise<PickedPhoto | null> {
  let busy: OverlayHandle | undefined;
  try {
    return await registry.find(PhotoPicker).pick(source, options, () => {
      busy = showBusy('正在读取图片...');
    });
  } finally {
    busy?.close();
  }
}
