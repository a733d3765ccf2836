/*
 * Draws a text area with `useFieldHeight` and measures it in a real browser after typing, a change
 * of width and emptying. Rows are 20 pixels high without padding or border, so the height divided
 * by 20 is the number of lines.
 */
import { useRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useFieldHeight } from './use_field_height';

function Field() {
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState('第一行\n第二行\n第三行');
  useFieldHeight(field);
  return (
    <div>
      <textarea
        ref={field}
        rows={1}
        style={{ font: '16px/20px sans-serif', padding: 0, border: 0, width: 200 }}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <button type="button" onClick={() => setText('')}>
        清空
      </button>
    </div>
  );
}

test('a field is as high as its text where the browser leaves that to the page', async () => {
  // Otherwise a browser that knows `field-sizing` would make the hook do nothing.
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  await render(<Field />);
  const field = page.getByRole('textbox');
  const lines = () => Math.round(field.element().clientHeight / 20);
  expect(lines()).toBe(3);
  // At 200 pixels, twelve characters of 16 pixels fit: the twenty take two rows, four in all.
  await field.fill('一二三四五六七八九十一二三四五六七八九十\n第三行\n第四行');
  expect(lines()).toBe(4);
  (field.element() as HTMLElement).style.width = '400px';
  window.dispatchEvent(new Event('resize'));
  expect(lines()).toBe(3);
  await page.getByRole('button').click();
  expect(lines()).toBe(1);
});
