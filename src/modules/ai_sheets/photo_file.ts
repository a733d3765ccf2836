import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import type { CropOptions } from '@/widgets/images/crop_page';
import { takePhoto } from '@/widgets/images/take_photo';

/** The cut photo as a temporary file; null when the student backs out or was told of a failure. */
export async function takePhotoFile(source: PhotoSource, crop: CropOptions): Promise<string | null> {
  try {
    const photo = await takePhoto(source, { crop });
    return photo && (await registry.find(AppFiles).writeTemporary(photo, 'jpg'));
  } catch (error) {
    const failure = source === 'camera' ? '拍照失败' : '相册选择失败';
    log(`❌ ${failure}: `, error);
    const options = { position: 'bottom', duration: 2000, tone: 'error' } as const;
    navigator.snackbar('错误', `${failure}: ${reasonOf(error)}`, options);
    return null;
  }
}
