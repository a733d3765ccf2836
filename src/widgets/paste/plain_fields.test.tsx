/*
 * Tries in a browser what a field holds after a paste, a drop or typing by a keyboard. Before a
 * test, the listeners of followPastes go onto the document and a spy takes the place of the
 * snackbar. The test opens a field, which becomes the shared one and takes the focus, sends it an
 * event and waits for its text. Waiting is needed because the reader of pages is loaded on demand,
 * after the event has returned.
 */
import { beforeEach, describe, expect, type MockInstance, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { testWorld } from '@/testing/test_world';
import { copyMarkdown } from '../copied_markdown';
import { followPastes } from './plain_fields';

let field: HTMLTextAreaElement | HTMLInputElement;
/**
 * The plain text has lost what the HTML says: 10³ is 103 in it. A ³ in a field proves that the
 * HTML was read.
 */
const power = { html: '<h2>密度</h2><p>7.9×10<sup>3</sup>kg/m<sup>3</sup></p>', text: '密度\n7.9×103kg/m3' };

let told: MockInstance;
beforeEach(() => {
  // A spy that is already there keeps its calls, so without the reset the counts of messages would
  // run on from test to test.
  told = vi
    .spyOn(navigator, 'snackbar')
    .mockReset()
    .mockReturnValue({} as never);
  // Vitest calls the returned function after the test, so listeners don't pile up on the document.
  return followPastes();
});

async function open(view: React.ReactElement) {
  const { container } = await render(view);
  field = container.querySelector('textarea, input')!;
  field.focus();
}

/** Gives whether the browser may do as it always does. */
function paste(content: { html?: string; text: string }): boolean {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', content.text);
  if (content.html) clipboardData.setData('text/html', content.html);
  // It has to bubble, as the listeners are on the document, and be cancelable, or the result would
  // be true whatever they do. A browser inserts nothing for an event made by a script, so true
  // leaves the field as it was.
  return field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
}

const shows = (text: string) => vi.waitFor(() => expect(field.value).toBe(text));

test('what is pasted replaces the selection and can be undone', async () => {
  await open(<textarea defaultValue="求铁的密度。" />);
  field.setSelectionRange(1, 5);
  paste(power);
  await shows('求## 密度\n7.9×10³kg/m³。');
  expect(field.selectionEnd).toBe(field.value.length - 1);
  // This works because the text went in as an editing command; setting the value would leave
  // nothing to undo.
  document.execCommand('undo');
  await shows('求铁的密度。');
});

test('no sign of a text is taken for HTML, and no blank is lost', async () => {
  await open(<textarea />);
  // The two radicals make takeIn act although there is no HTML. "&amp;" must come out as five
  // characters, and both breaks at the end must stay.
  paste({ text: 'if a<b &amp; c:\n    ⽤⼒\n\n' });
  await shows('if a<b &amp; c:\n    用力\n\n');
});

// One line turns the break into a space. The full field keeps six characters: two signs, a blank,
// two characters and the break.
test.each([
  ['a field of one line', <input key="a" />, '密度 7.9×10³kg/m³'],
  ['a field whose text nobody draws', <textarea key="b" data-shown="as-typed" />, '密度\n7.9×10³kg/m³'],
  ['a question, which draws no headings', <textarea key="d" data-shown="as-question" />, '密度\n7.9×10³kg/m³'],
  ['a field that is full', <textarea key="c" maxLength={6} />, '## 密度\n'],
])('%s', async (_name, view, expected) => {
  await open(view);
  paste(power);
  await shows(expected);
});

test('what this application has copied stands there as the student has seen it, where nobody draws its signs', async () => {
  await testWorld();
  const text = '初速度 $v_0$ 和**质量**';
  await copyMarkdown(text, '已复制');
  await open(<input type="search" />);
  paste({ text });
  await shows('初速度 v0 和质量');
  // This field is shown as Markdown, so the signs may stay and the browser does the pasting.
  await open(<textarea />);
  expect(paste({ text })).toBe(true);
});

describe('pictures', () => {
  const photo = new File([''], 'photo.png', { type: 'image/png' });

  test('are left out of a text with one message, and a described one says what it was', async () => {
    await open(<textarea />);
    const html = '<p>如图<img src="data:,"><img src="data:," alt="串联电路">，求R<sub>1</sub></p>';
    paste({ html, text: '如图，求R1' });
    await shows('如图[串联电路]，求R₁');
    expect(told).toHaveBeenCalledTimes(1);
  });

  test.each(['paste', 'drop'])('alone are refused with a message: %s', async (kind) => {
    await open(<textarea defaultValue="甲" />);
    const data = new DataTransfer();
    data.items.add(photo);
    const event =
      kind === 'paste'
        ? new ClipboardEvent(kind, { clipboardData: data, bubbles: true, cancelable: true })
        : new DragEvent(kind, { dataTransfer: data, bubbles: true, cancelable: true });
    field.dispatchEvent(event);
    // Otherwise the browser would leave the application and show the file.
    expect(event.defaultPrevented).toBe(true);
    expect(told).toHaveBeenCalledTimes(1);
    expect(field.value).toBe('甲');
  });
});

test('a word of a printed page is found, also when the keyboard has pasted it', async () => {
  await open(<input type="search" />);
  // This raises beforeinput without a paste event, so takeFromKeyboard has to catch it.
  await cdp().send('Input.insertText', { text: '⽤⼒' });
  await shows('用力');
});

test('a text without a page is left to the browser, as are fields for numbers', async () => {
  await open(<textarea />);
  expect(paste({ text: '密度' })).toBe(true);
  await open(<input type="tel" />);
  expect(paste(power)).toBe(true);
});

// The second case has no text at all, but 21 × 100,001 characters of HTML, about 2.1 million.
test.each([
  ['', '字'.repeat(300_001)],
  ['<p>10<sup>3</sup></p>'.repeat(100_001), ''],
])('what would stop the phone is refused with a message', async (html, text) => {
  await open(<textarea defaultValue="甲" />);
  paste({ html, text });
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(1));
  expect(field.value).toBe('甲');
});

test('long texts arrive at once', async () => {
  await open(<textarea />);
  const start = performance.now();
  paste({ html: '<p>10<sup>3</sup></p>'.repeat(10_000), text: '103\n'.repeat(10_000) });
  await shows(`${'10³\n'.repeat(9999)}10³`);
  // Typed line by line, they would take minutes.
  expect(performance.now() - start).toBeLessThan(10_000);
});
