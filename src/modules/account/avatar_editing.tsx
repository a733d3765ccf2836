/*
 * Changes the signed-in student's picture: a sheet offers three choices, and its result leads
 * either to the removal or to taking and cropping a photo. Both paths end in `auth.updateProfile`,
 * which answers with a boolean and leaves the reason for a failure in `auth.error`. That is why
 * each path reads the error only after the call has returned.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined';
import type { ReactNode } from 'react';
import { toBase64 } from '@/base/base64';
import { navigator } from '@/core/navigator';
import { tellFailure } from '@/core/tell_failure';
import type { PhotoSource } from '@/platform/photo_picker';
import { takePhoto } from '@/widgets/images/take_photo';
import { SheetHeader } from '@/widgets/sheet_header';
import type { AuthController } from './auth_controller';
import styles from './avatar_editing.module.css';
import { showError, showSuccess } from './messages';
import { removedAvatar } from './user_avatar';

type Choice = PhotoSource | 'remove';

const choices: { choice: Choice; label: string; icon: ReactNode }[] = [
  { choice: 'camera', label: '拍照', icon: <PhotoCameraOutlined /> },
  { choice: 'gallery', label: '相册', icon: <PhotoLibraryOutlined /> },
  { choice: 'remove', label: '删除', icon: <DeleteOutlined /> },
];

/** Lets the student take, choose or remove the picture. */
export async function editAvatar(auth: AuthController): Promise<void> {
  const sheet = navigator.sheet<Choice>(
    (handle) => (
      <>
        <SheetHeader title="更换头像" sheet={handle} />
        <div className={styles.choices}>
          {choices.map(({ choice, label, icon }) => (
            <button key={choice} type="button" data-choice={choice} onClick={() => handle.close(choice)}>
              <span>{icon}</span>
              {label}
            </button>
          ))}
        </div>
      </>
    ),
    { label: '更换头像' },
  );
  // A sheet closed without a choice gives no value, matches neither branch and changes nothing.
  const choice = await sheet.result;
  if (choice === 'remove') await removeAvatar(auth);
  else if (choice) await pickAndCropImage(auth, choice);
}

async function pickAndCropImage(auth: AuthController, source: PhotoSource): Promise<void> {
  let cropped: Uint8Array | null;
  try {
    cropped = await takePhoto(source, {
      crop: { title: '裁剪头像', aspect: 1 },
      longestSide: 800,
      quality: 85,
      cameraDescription: '晴窗手帐使用相机权限用于：\n\n• 拍摄图片用于自定义用户头像',
    });
  } catch (error) {
    tellFailure('错误', '选择图片失败: ', error, { duration: 6000 });
    return;
  }
  // Without a cropped picture there is nothing to send, and no message is shown.
  if (!cropped) return;
  // The picture travels inside the profile change as text. Base64 makes four characters of three
  // bytes, so 90,000 bytes become 120,000 characters; the limits on side and quality above keep
  // this small.
  const avatar = `data:image/jpeg;base64,${toBase64(cropped)}`;
  // `auth.error` can be null after a failure, for instance when the login was left and no request
  // ran; the fixed text stands in then.
  if (await auth.updateProfile({ avatar })) showSuccess('头像更新成功');
  else showError(auth.error ?? '头像更新失败');
}

async function removeAvatar(auth: AuthController): Promise<void> {
  if (await auth.updateProfile({ avatar: removedAvatar })) showSuccess('头像已清除');
  else showError(auth.error ?? '重置头像失败');
}
