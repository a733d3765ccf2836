import type { SynonymService } from './synonym_service';

const patience = 1000;

/** After the installation the word list may still be on its way, which the student's own words need not wait for. */
export function expandInTime(synonyms: SynonymService, words: readonly string[]): Promise<readonly string[]> {
  const alone = new Promise<readonly string[]>((resolve) => setTimeout(resolve, patience, words));
  return Promise.race([synonyms.expandKeywords(words), alone]);
}
