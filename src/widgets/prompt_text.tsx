import { navigator, type OverlayHandle } from '@/core/navigator';
import { lazyPart } from './failure_boundary';
import type { PromptOptions } from './text_prompt_form';

/** Text fields are large, and the first page has none. */
const TextPromptForm = lazyPart(async () => (await import('./text_prompt_form')).TextPromptForm);

/**
 * Asks for a text; undefined when the student cancels. It comes as `visibleText`, and empty only where `accepts` allows
 * it.
 */
export function promptText(options: PromptOptions): Promise<string | undefined> {
  const form = (dialog: OverlayHandle<string>) => <TextPromptForm dialog={dialog} {...options} />;
  return navigator.dialog<string>(form, { label: options.title }).result;
}
