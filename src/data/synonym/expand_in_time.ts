import { atMost } from '@/base/at_most';
import type { SynonymService } from './synonym_service';

const patience = 1000;
const awaited = new WeakSet<SynonymService>();

/**
 * After the installation the word list may still be on its way. The student's own words need not wait for it: the first
 * search does for a moment, and the others go without until it is there.
 */
export async function expandInTime(synonyms: SynonymService, words: readonly string[]): Promise<readonly string[]> {
  const expanded = synonyms.expandKeywords(words);
  if (synonyms.isMissing && awaited.has(synonyms)) return words;
  awaited.add(synonyms);
  return atMost(patience, expanded, words);
}
