/*
 * Makes the browser's share call reject with one DOMException after another and checks the answer:
 * a sheet that was closed or is already open gives "closed", refused content "refused".
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { BrowserShareSheet } from './share_sheet';

test.each([
  ['the student closes it', 'AbortError', 'closed'],
  ['it is open already, as after a double tap', 'InvalidStateError', 'closed'],
  ['the browser refuses the content', 'DataError', 'refused'],
])('the sheet tells apart that %s', async (_, failure, answer) => {
  const share = () => Promise.reject(new DOMException('', failure));
  vi.stubGlobal('navigator', { canShare: () => true, share });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await new BrowserShareSheet().share({ text: '考试' })).toBe(answer);
});
