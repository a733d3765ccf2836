import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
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
    const what = source === 'camera' ? '拍照失败: ' : '相册选择失败: ';
    tellFailure('错误', what, error, { position: 'bottom', duration: 6000 });
    return null;
  }
}
