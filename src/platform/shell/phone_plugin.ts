import { type PermissionState, type PluginListenerHandle, registerPlugin } from '@capacitor/core';

/** The shell's own plug-in, for what no package does. */
interface PhonePlugin {
  /** Android asks the student first, and tells nobody the answer; `isScreenPinned` shows it. */
  pinScreen(): Promise<void>;
  unpinScreen(): Promise<void>;
  isScreenPinned(): Promise<{ value: boolean }>;
  /** The bytes as Base64. */
  savePicture(picture: { name: string; type: string; data: string }): Promise<void>;
  openSettings(): Promise<void>;
  isStorageAtRisk(): Promise<{ value: boolean }>;
  checkPermissions(): Promise<{ camera: PermissionState }>;
  requestPermissions(): Promise<{ camera: PermissionState }>;
  addListener(event: 'memoryPressure', listener: () => void): Promise<PluginListenerHandle>;
}

export const phone = registerPlugin<PhonePlugin>('Phone');
