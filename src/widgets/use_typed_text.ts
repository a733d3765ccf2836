import { useRef, useState } from 'react';
import type { DraftName } from '@/core/draft_kinds';
import { joinMarkdown } from '@/markdown_text/marked_text';
import { useDraft } from './use_draft';

const proseJoins = { text: joinMarkdown };

/**
 * The text of a field, which is found there again until it is emptied, or something is made of it: `save` has that done, as
 * `Draft.save` says. `stored` is what the field would show without a draft. Prose is joined with what was stored since.
 */
export function useTypedText(name: DraftName, { stored = '', isProse = false } = {}) {
  const draft = useDraft(name, { text: stored }, isProse ? proseJoins : undefined);
  const [text, setText] = useState(draft.initial.text);
  // Whoever stores it reads it later, and again.
  const typed = useRef(text);
  const show = ({ text }: { text: string }) => {
    typed.current = text;
    setText(text);
  };
  const type = (text: string) => {
    show({ text });
    draft.keep(() => ({ text }));
  };
  const save = (store: (text: string) => Promise<boolean>) =>
    draft.save(
      () => ({ text: typed.current }),
      ({ text }) => store(text),
    );
  /** For a field that takes one text after the other: what was typed since the last one was stored is the next. */
  const beginNext = () => draft.follow({ text: '' }, { text: typed.current });
  return { draft, text, show, type, save, beginNext };
}
