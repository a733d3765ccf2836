/*
 * Gathers the sample notes, loaded as plain strings through "?raw", under the names of their
 * subjects.
 */
import biology from './notes/biology.txt?raw';
import chemistry from './notes/chemistry.txt?raw';
import chinese from './notes/chinese.txt?raw';
import english from './notes/english.txt?raw';
import geography from './notes/geography.txt?raw';
import history from './notes/history.txt?raw';
import math from './notes/math.txt?raw';
import physics from './notes/physics.txt?raw';
import politics from './notes/politics.txt?raw';

export const notes = {
  语文: chinese,
  数学: math,
  英语: english,
  物理: physics,
  化学: chemistry,
  生物: biology,
  历史: history,
  地理: geography,
  政治: politics,
};

/**
 * Follows the keys above, so a subject that is added or removed there changes this type as well.
 */
export type Subject = keyof typeof notes;
