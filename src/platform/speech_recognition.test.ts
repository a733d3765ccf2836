/*
 * Feeds a fake recogniser's results through `listen` and checks that a piece which the next one
 * continues is left out of the joined text.
 */
import { firstValueFrom, toArray } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { BrowserSpeechRecognition } from './speech_recognition';

test('a browser that gives each longer guess as a result of its own repeats nothing', async () => {
  const results = (...texts: string[]) => ({ results: texts.map((transcript) => [{ transcript }]) });
  class Recogniser {
    onresult = (_event: unknown) => {};
    onend = () => {};
    start() {}
    stop() {
      // "三角" is dropped because "三角形的" starts with it; "内角和" doesn't continue "三角形的", so both
      // stay.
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
