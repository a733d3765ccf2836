/*
 * Gathers sample notes by subject, each loaded as a plain string through Vite's `?raw` imports.
 */
import modelAnswer from './model_answer.txt?raw';
import biology from './school_notes/biology.txt?raw';
import chemistry from './school_notes/chemistry.txt?raw';
import chinese from './school_notes/chinese.txt?raw';
import english from './school_notes/english.txt?raw';
import geography from './school_notes/geography.txt?raw';
import history from './school_notes/history.txt?raw';
import math from './school_notes/math.txt?raw';
import physics from './school_notes/physics.txt?raw';
import politics from './school_notes/politics.txt?raw';

/**
 * Tests walk these entries, so a text added here is checked at once, with its key in some test
 * names.
 */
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
  /** The habits that models have in place of Markdown. */
  模型: modelAnswer,
};

export type Subject = keyof typeof notes;
