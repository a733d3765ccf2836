import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    copyAndPaste: () => Promise<void>;
  }
}

export interface ClipboardContent {
  readonly html?: string;
  readonly text?: string;
}

/** Presses Ctrl+C while no other test needs the clipboard, which all of them share. */
export const copySelection = (): Promise<void> => commands.copyAndPaste();

/** Puts the content on the clipboard and presses Ctrl+V, as a student does: the field in focus takes it by itself. */
export async function pasteContent({ html, text }: ClipboardContent): Promise<void> {
  const fill = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (html !== undefined) event.clipboardData!.setData('text/html', html);
    if (text !== undefined) event.clipboardData!.setData('text/plain', text);
  };
  window.addEventListener('copy', fill, { capture: true, once: true });
  await commands.copyAndPaste();
}
