import { biology } from './biology';
import { chemistry } from './chemistry';
import { chinese } from './chinese';
import { english } from './english';
import { geography } from './geography';
import { history } from './history';
import { math } from './math';
import { physics } from './physics';
import { politics } from './politics';
import type { Subject } from './subject';

export const subjects: readonly Subject[] = [
  math,
  physics,
  chemistry,
  biology,
  chinese,
  english,
  history,
  geography,
  politics,
];

/** A photo's subject arrives as an English key in any case, or as a Chinese name. */
export function findSubject(text: string): Subject | undefined {
  const lower = text.toLowerCase();
  return subjects.find(({ key, name }) => key === lower || name === lower);
}
