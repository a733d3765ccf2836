import type { DraftName } from './draft_kinds';
import { Draft } from './drafts';
import { navigator } from './navigator';

let lastTap = 0;

/**
 * What an editor of something stored begins with: `known`, or what `read` gives once another text of it has been stored.
 * Undefined where the student has tapped again meanwhile, or gone elsewhere.
 */
export async function storedNow<T>(
  draft: DraftName,
  known: T,
  read: () => Promise<T | null> = async () => known,
): Promise<T | undefined> {
  const earlier = Draft.stored(draft);
  if (!earlier) return known;
  const { top } = navigator;
  const tap = ++lastTap;
  await earlier;
  const stored = (await read()) ?? known;
  return tap === lastTap && navigator.top === top ? stored : undefined;
}
