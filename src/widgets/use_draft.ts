import { use, useState } from 'react';
import type { DraftName } from '@/core/draft_kinds';
import { Draft, type Joins } from '@/core/drafts';

/** The draft of an editor that is a view, which begins as `useStored` says. */
export function useDraft<T extends object>(name: DraftName, stored: T, joins?: Joins<T>): Draft<T> {
  useStored(name);
  const [draft] = useState(() => new Draft(name, stored, joins));
  return draft;
}

/** React wants to be asked again after it has waited, and goes on at once with what it knows as done. */
const done = Object.assign(Promise.resolve(), { status: 'fulfilled', value: undefined });

/** As long as an earlier text of this name is being stored, the editor's page or dialog only shows that it loads. */
export function useStored(name: DraftName | undefined): void {
  const [editor] = useState({ hasBegun: false });
  use((!editor.hasBegun && name && Draft.stored(name)) || done);
  editor.hasBegun = true;
}
