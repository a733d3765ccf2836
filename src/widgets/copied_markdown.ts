import { hashOf } from '@/base/text';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';
import { Preferences } from '@/platform/preferences';
import { copyText } from './copy_text';

/** A keyboard has a clipboard of its own that outlives the process, and neither holds more than the text. */
const key = 'copied_markdown';

/** Recognises the text when it is pasted. */
export const rememberMarkdown = (text: string): void => registry.findOrNull(Preferences)?.setString(key, markOf(text));

/** As `copyText`, for a text that the student has seen drawn: pasted into a rich text, it looks the same again. */
export function copyMarkdown(text: string, notice: string, options?: SnackbarOptions): Promise<boolean> {
  rememberMarkdown(text);
  return copyText(text, notice, options);
}

/** Whether this application has copied the text last, as Markdown. */
export const isCopiedMarkdown = (text: string): boolean =>
  registry.findOrNull(Preferences)?.getString(key) === markOf(text);

function markOf(text: string): string {
  const copied = text.replaceAll('\r\n', '\n').trim();
  return `${copied.length}:${hashOf(copied)}`;
}
