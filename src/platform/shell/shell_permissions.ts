/*
 * Answers permission questions through the plug-in listed for a kind in `askers`, and falls back
 * to the browser's way for a kind without an entry. Both `status` and `request` take the same
 * path: pick the asker, let it call the plug-in, and turn the state it gives into a status with
 * `fromState`.
 */
import type { PermissionState } from '@capacitor/core';
import { LocalNotifications as notifications } from '@capacitor/local-notifications';
import { SpeechRecognition as recogniser } from '@capgo/capacitor-speech-recognition';
import { BrowserPermissions, fromState, type PermissionKind, type PermissionStatus } from '../permissions';
import { phone } from './phone_plugin';

/**
 * The step is the plug-in's own method name, so one function per kind serves both the check and
 * the request.
 */
type Ask = (step: 'checkPermissions' | 'requestPermissions') => Promise<PermissionState>;

/** The plug-ins that use a permission also ask for it: the web view knows none of them, or would ask for more. */
const askers: Partial<Record<PermissionKind, Ask>> = {
  camera: async (step) => (await phone[step]()).camera,
  microphone: async (step) => (await recogniser[step]()).speechRecognition,
  notifications: async (step) => (await notifications[step]()).display,
};

export class ShellPermissions extends BrowserPermissions {
  override async status(kind: PermissionKind): Promise<PermissionStatus> {
    const ask = askers[kind];
    return ask ? fromState(await ask('checkPermissions')) : super.status(kind);
  }

  override async request(kind: PermissionKind): Promise<PermissionStatus> {
    const ask = askers[kind];
    return ask ? fromState(await ask('requestPermissions')) : super.request(kind);
  }

  override async openSettings(): Promise<boolean> {
    await phone.openSettings();
    return true;
  }
}
