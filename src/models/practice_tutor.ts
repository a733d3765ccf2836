/** Begins each line in which the tutor that is built into the local backend speaks of itself. */
const name = '练习助教';

export const practiceTutorSays = (text: string): string => `${name}：${text}`;

/** What the practice tutor says of itself is for whoever reads the answer, and no part of what is made of it. */
export const withoutPracticeTutor = (text: string): string =>
  text.includes(name) ? text.replace(new RegExp(`^.*${name}.*\\n*`, 'gm'), '').trim() : text;

export const isOfPracticeTutor = (answer: string): boolean => answer.startsWith(`${name}：`);
