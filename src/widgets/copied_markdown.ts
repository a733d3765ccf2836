import { hashOf } from '@/base/text';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';
import { Preferences } from '@/platform/preferences';
import { copyText } from './copy_text';

/** A keyboard has a clipboard of its own that outlives the process, and neither holds more than the text. */
const key = 'copied_markdown';

/** Recognises the text when it is pasted. Of what a student has typed, only some was drawn. */
export const rememberMarkdown = (text: string, isTyped = false): void =>
  registry.findOrNull(Preferences)?.setString(key, markOf(text, isTyped));

/** As `copyText`, for a text that the student has seen drawn: pasted into a rich text, it looks the same again. */
export function copyMarkdown(text: string, notice: string, options?: SnackbarOptions): Promise<boolean> {
  rememberMarkdown(text);
  return copyText(text, notice, options);
}

/** Whether this application has copied the text last, as Markdown. */
export const isCopiedMarkdown = (text: string): boolean => isCopied(text, false) || isCopiedTyped(text);

/** Whether it is Markdown only as `typedToMarkdown` gives it. */
export const isCopiedTyped = (text: string): boolean => isCopied(text, true);

const isCopied = (text: string, isTyped: boolean) =>
  registry.findOrNull(Preferences)?.getString(key) === markOf(text, isTyped);

function markOf(text: string, isTyped: boolean): string {
  const copied = text.replaceAll('\r\n', '\n').trim();
  return `${copied.length}:${hashOf(copied)}${isTyped ? ':typed' : ''}`;
}
