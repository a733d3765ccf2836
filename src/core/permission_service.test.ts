/*
 * Runs the camera request of PermissionService through its outcomes, with permissions held in
 * memory and dialogs that answer by themselves. Each row sets the status before, the student's
 * answers and the steps expected, and the test gathers the traces of those steps from the dialogs,
 * the permissions and the snackbars.
 */
import { beforeEach, expect, test } from 'vitest';
import { MemoryPermissions } from '@/platform/memory_platform';
import type { PermissionStatus } from '@/platform/permissions';
import { testWorld } from '@/testing/test_world';
import { navigator } from './navigator';
import { PermissionDialogs, PermissionService } from './permission_service';

/**
 * Notes each dialog instead of showing it. `showDenied` always agrees, which is why 'settings'
 * follows 'denied' in the rows.
 */
class RecordedDialogs extends PermissionDialogs {
  readonly shown: string[] = [];
  allows = true;
  override async explain() {
    this.shown.push('explanation');
    return this.allows;
  }
  override async showDenied() {
    this.shown.push('denied');
    return true;
  }
}

let permissions: MemoryPermissions;
let dialogs: RecordedDialogs;

beforeEach(async () => {
  const world = await testWorld();
  permissions = world.find(MemoryPermissions);
  dialogs = world.put(PermissionDialogs, new RecordedDialogs());
});

test.each<[string, PermissionStatus, boolean, PermissionStatus, string[], boolean]>([
  ['granted already', 'granted', true, 'granted', [], true],
  ['explained and granted', 'denied', true, 'granted', ['explanation', 'asked'], true],
  ['explanation declined', 'denied', false, 'granted', ['explanation'], false],
  ['refused once', 'denied', true, 'denied', ['explanation', 'asked'], false],
  ['refused for good now', 'denied', true, 'permanentlyDenied', ['explanation', 'asked', 'denied', 'settings'], false],
  ['refused for good before', 'permanentlyDenied', true, 'granted', ['denied', 'settings'], false],
  ['no camera', 'denied', true, 'unavailable', ['explanation', 'asked', 'message'], false],
])('%s', async (_name, status, allows, answer, steps, expected) => {
  // `statuses` holds what is known before and `answers` what asking would give: 'refused for good
  // before' has 'granted' there, yet expects false because nobody is asked.
  permissions.statuses.camera = status;
  permissions.answers.camera = answer;
  dialogs.allows = allows;
  expect(await PermissionService.requestCameraPermission()).toBe(expected);
  const seen = [
    ...dialogs.shown,
    ...permissions.requested.map(() => 'asked'),
    ...(permissions.settingsOpened ? ['settings'] : []),
    ...navigator.snackbars.map(() => 'message'),
  ];
  // Both lists are sorted, so this proves which steps happened and how often, but not their order.
  expect(seen.sort()).toEqual(steps.sort());
});
