import { AppPermissions, type PermissionKind } from '@/platform/permissions';
import { navigator } from './navigator';
import { registry } from './registry';

/** The dialogs around a permission. */
export abstract class PermissionDialogs {
  /** Says what the permission is for; true only when the student allows it. */
  abstract explain(title: string, description: string): Promise<boolean>;
  /** Says that it was refused for good; true when the student wants to go to the settings. */
  abstract showDenied(permission: string): Promise<boolean>;
}

/** The system's own question comes only after the student has read what the permission is for. */
export class PermissionService {
  static requestCameraPermission({ customDescription }: { customDescription?: string } = {}): Promise<boolean> {
    return requestPermissionWithExplanation(
      'camera',
      '即将申请相机权限',
      customDescription ?? '晴窗手帐使用相机权限用于：\n\n• 识别图片内容\n• 扫描题目进行AI解答',
    );
  }

  static requestMicrophonePermission(): Promise<boolean> {
    return requestPermissionWithExplanation(
      'microphone',
      '即将申请麦克风权限',
      '晴窗手帐使用麦克风权限用于：\n\n• 语音转文字输入\n• 录制语音消息\n• 与AI进行语音对话',
    );
  }

  /** Opens the application's page in the system settings, or says where the student finds them. */
  static async openSettings(): Promise<void> {
    if (await registry.find(AppPermissions).openSettings()) return;
    navigator.snackbar('提示', '请点击浏览器地址栏左侧的图标，在网站设置中开启权限');
  }
}

async function requestPermissionWithExplanation(
  kind: PermissionKind,
  title: string,
  description: string,
): Promise<boolean> {
  const permissions = registry.find(AppPermissions);
  const dialogs = registry.find(PermissionDialogs);
  let status = await permissions.status(kind);
  if (status === 'denied') {
    if (!(await dialogs.explain(title, description))) return false;
    status = await permissions.request(kind);
  }
  if (status === 'permanentlyDenied') {
    if (await dialogs.showDenied(kind === 'camera' ? '相机权限' : '麦克风权限')) await PermissionService.openSettings();
  } else if (status === 'unavailable') {
    navigator.snackbar('提示', kind === 'camera' ? '未找到可用的相机' : '未找到可用的麦克风');
  }
  return status === 'granted';
}
