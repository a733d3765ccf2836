/*
 * Leads from the camera or the gallery through cropping to a file, one step after the other. Each
 * step can end the way early with null, and an error in any of them is logged and told in a
 * snackbar.
 */
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { pageSize } from '@/modules/ai_sheets/image_processing';
import { AppFiles } from '@/platform/files';
import type { PhotoSource } from '@/platform/photo_picker';
import { type CropOptions, cropImage } from '@/widgets/images/crop_image';
import { pickPhoto } from '@/widgets/images/pick_photo';
import type { PhotoMode } from './finish_note';

/**
 * Solving starts from a wide 16:9 frame, organizing sets no initial shape but shows controls.
 */
const cropOptions: Record<PhotoMode, CropOptions> = {
  solve: { title: '请截取不超过2道题', initialAspect: 16 / 9, grid: 5, frameWidth: 10, hasControls: false },
  organize: { title: '请注意内容完整', grid: 2, frameWidth: 1, hasControls: true },
};

/** Gives the cropped picture as a temporary file; null when the student backs out or was told of a failure. */
export async function takePhoto(source: PhotoSource, mode: PhotoMode): Promise<string | null> {
  // Names the step that is under way, so that one `catch` can tell picking from processing.
  let failure = '图片选择失败，请重试';
  try {
    // Only the camera needs the permission. A refusal ends here without a snackbar from this
    // function.
    if (source === 'camera' && !(await PermissionService.requestCameraPermission())) return null;
    const photo = await pickPhoto(source, pageSize);
    if (!photo) return null;
    failure = '图片处理失败，请重试';
    const cropped = await cropImage(photo.bytes, cropOptions[mode]);
    // A cancelled crop stays null and writes no file.
    return cropped && (await registry.find(AppFiles).writeTemporary(cropped, 'png'));
  } catch (error) {
    log(`❌ ${failure}: `, error);
    navigator.snackbar('错误', failure, { position: 'bottom', duration: 2000, tone: 'error' });
    return null;
  }
}
