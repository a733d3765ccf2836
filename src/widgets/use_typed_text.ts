import { useState } from 'react';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';

/** The text of a field, which is found there again until it is emptied, or something is made of it and `end` is called. */
export function useTypedText(name: DraftName) {
  const [draft] = useState(() => new Draft(name, { text: '' }));
  const [text, setText] = useState(draft.initial.text);
  const type = (text: string) => {
    setText(text);
    draft.keep(() => ({ text }));
  };
  return { text, type, end: () => draft.end() };
}
