import type { MatchRun } from '@/base/text_matches';

/** A text with the words of a search in `mark` elements, whose look is up to what surrounds them. */
export const TextWithMatches = ({ runs }: { runs: readonly MatchRun[] }) =>
  runs.map(({ text, isMatch }, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text have only their place
    isMatch ? <mark key={index}>{text}</mark> : text,
  );
