import type { SnackbarOptions } from '@/core/snackbars';
import { cutTypedText } from '@/markdown_text/typed_text';
import { MessageOrigin } from '@/models/chat_message';
import { rememberMarkdown } from '@/widgets/copied_markdown';
import { copyText } from '@/widgets/copy_text';

/** Pasted into a note, a message looks the same again: in a question, "~~" strikes nothing out. */
export function copyMessage(text: string, origin: MessageOrigin, notice: string, options?: SnackbarOptions): void {
  const isTyped = origin === MessageOrigin.user;
  const isDrawn = !isTyped || cutTypedText(text).some((span) => typeof span !== 'string');
  if (isDrawn) rememberMarkdown(text, isTyped);
  void copyText(text, notice, options);
}
