/*
 * Follows a recording from the first tap to the text it leaves in the composed message, with a
 * recogniser that the tests control. They let it hear words, fail, hesitate or be missing, and
 * then compare the state, the text and the messages shown. Time is faked, so the long wait for a
 * slow recogniser passes at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { PermissionDialogs } from '@/core/permission_service';
import { MemoryPermissions, MemorySpeechRecognition } from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { ComposedMessage } from './composed_message';
import { SpeechInput } from './speech_input';

let world: TestWorld;
let recognition: MemorySpeechRecognition;
let composed: ComposedMessage;
let speech: SpeechInput;

beforeEach(async () => {
  vi.useFakeTimers();
  world = await testWorld({ expectedErrors: /语音识别失败/ });
  world.put(PermissionDialogs, {});
  recognition = world.find(MemorySpeechRecognition);
  composed = new ComposedMessage();
  composed.write('求证：');
  speech = new SpeechInput(composed);
});

const unavailable = '语音识别不可用，请输入文字';
const nothingHeard = '没有识别到语音，请重试';

// Each row has what the recogniser does, the text expected afterwards and the messages shown.
test.each<[string, () => void, string, string[]]>([
  ['words', () => recognition.heard.next('三角形全等'), '求证：三角形全等', []],
  ['silence', () => {}, '求证：', [nothingHeard]],
  ['a refusal', () => recognition.heard.error(new Error('network')), '求证：', [unavailable]],
  [
    'a refusal after some words',
    () => {
      // Words heard before the failure are kept, and then no message is shown.
      recognition.heard.next('三角形');
      recognition.heard.error(new Error('network'));
    },
    '求证：三角形',
    [],
  ],
])('%s: the typed text stays, and what was heard follows it', async (_name, say, text, messages) => {
  await speech.start();
  expect(speech.state).toBe('listening');
  say();
  // After a refusal the state is already idle, and stop() returns without doing anything.
  speech.stop();
  expect([speech.state, composed.text]).toEqual(['idle', text]);
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(messages);
});

test('where there is no recogniser, no permission is asked for', async () => {
  recognition.isThere = false;
  const permissions = world.find(MemoryPermissions);
  const status = vi.spyOn(permissions, 'status');
  await speech.start();
  expect(navigator.snackbars.map(({ message }) => message)).toEqual([unavailable]);
  // Availability is asked first, so the permission status is never looked up.
  expect([speech.state, status.mock.calls]).toEqual(['idle', []]);
});

test('a recogniser that thinks too long is left with what it has heard', async () => {
  recognition.isSlow = true;
  await speech.start();
  recognition.heard.next('勾股定理');
  speech.stop();
  vi.advanceTimersByTime(9900);
  // At 9.9 of the 10 seconds the words are held back. They reach the text only when the recording
  // finishes.
  expect([speech.state, composed.text]).toEqual(['recognising', '求证：']);
  // Makes 10.1 seconds in all, just past the limit.
  vi.advanceTimersByTime(200);
  expect([speech.state, composed.text, recognition.heard.observed]).toEqual(['idle', '求证：勾股定理', false]);
});

test('an abandoned recording ends at once and leaves nothing, also while it is only beginning', async () => {
  await speech.start();
  recognition.heard.next('别人的话');
  speech.abandon();
  expect([speech.state, recognition.heard.observed]).toEqual(['idle', false]);

  // Not awaited, so abandon() comes while availability is still being asked. start() then finds
  // its recording closed and doesn't listen.
  const beginning = speech.start();
  speech.abandon();
  await beginning;
  expect([speech.state, composed.text, navigator.snackbars]).toEqual(['idle', '求证：', []]);
});
