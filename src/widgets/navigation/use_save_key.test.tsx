/*
 * Sends key events at a small form that uses useSaveKey, and counts clicks on its marked button.
 * The test first dispatches a plain Event, whose key is undefined, and then types a real Ctrl+S,
 * so the single click at the end must come from the second.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedByKey, useSaveKey } from './use_save_key';

function Form({ onSave }: { onSave: () => void }) {
  useSaveKey();
  return (
    <>
      <input aria-label="姓名" />
      <button type="button" {...savedByKey} onClick={onSave}>
        保存
      </button>
    </>
  );
}

test('Ctrl+S saves, and what the browser fills in does nothing', async () => {
  const onSave = vi.fn();
  // An exception in a listener does not reach the caller of dispatchEvent but the window, as an
  // error event. Preventing its default leaves the verdict to the expectation below.
  const onFailure = vi.fn((event: ErrorEvent) => event.preventDefault());
  window.addEventListener('error', onFailure);
  const screen = await render(<Form onSave={onSave} />);
  const field = screen.getByRole('textbox').element();
  // Chromium sends no real keyboard event for it.
  field.dispatchEvent(new Event('keydown', { bubbles: true }));
  window.removeEventListener('error', onFailure);
  expect(onFailure).not.toHaveBeenCalled();
  expect(onSave).not.toHaveBeenCalled();
  await userEvent.keyboard('{Control>}s{/Control}');
  expect(onSave).toHaveBeenCalledOnce();
});
