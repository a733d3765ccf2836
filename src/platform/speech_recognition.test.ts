import { firstValueFrom, toArray } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { ShellPermissions } from './permissions';
import { BrowserSpeechRecognition, ShellSpeechRecognition } from './speech_recognition';

test('a browser that gives each longer guess as a result of its own repeats nothing', async () => {
  const results = (...texts: string[]) => ({ results: texts.map((transcript) => [{ transcript }]) });
  class Recogniser {
    onresult = (_event: unknown) => {};
    onend = () => {};
    start() {}
    stop() {
      this.onresult(results('三角', '三角形的', '内角和'));
      this.onend();
    }
    abort() {}
  }
  vi.stubGlobal('window', { webkitSpeechRecognition: Recogniser });
  const speech = new BrowserSpeechRecognition();
  const heard = firstValueFrom(speech.listen().pipe(toArray()));
  speech.stop();
  expect(await heard).toEqual(['三角形的内角和']);
  vi.unstubAllGlobals();
});

/** What the shell's native side answers. */
const answers: Record<string, () => unknown> = {
  stop: () => new Promise(() => {}),
  available: () => ({ available: true }),
  checkPermissions: () => ({ speechRecognition: 'prompt' }),
  requestPermissions: () => ({ speechRecognition: 'denied' }),
};

beforeEach(() => {
  const methods = ['available', 'start', 'stop', 'checkPermissions', 'requestPermissions'];
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('Capacitor', {
    PluginHeaders: [{ name: 'SpeechRecognition', methods: methods.map((name) => ({ name, rtype: 'promise' })) }],
    nativePromise: async (_plugin: string, method: string) => answers[method]!(),
  });
});

test.each<[string, () => unknown, string[] | RegExp]>([
  ['words', () => ({ matches: ['勾股定理', '钩骨定理'] }), ['勾股定理']],
  ['silence', () => Promise.reject(new Error('No match')), ['']],
  ['no network', () => Promise.reject(new Error('Network error')), /Network/],
])('the phone hears %s', async (_name, start, expected) => {
  answers.start = start;
  const speech = new ShellSpeechRecognition();
  expect(await speech.isAvailable()).toBe(true);
  const heard = firstValueFrom(speech.listen().pipe(toArray()));
  if (expected instanceof RegExp) await expect(heard).rejects.toThrow(expected);
  else expect(await heard).toEqual(expected);
});

test('the phone is asked for the microphone', async () => {
  const permissions = new ShellPermissions();
  expect(await permissions.status('microphone')).toBe('denied');
  expect(await permissions.request('microphone')).toBe('permanentlyDenied');
});
