/** Whether the model sums up a new note with this text. */
export const isLongText = (text: string): boolean => text.trimEnd().length >= 200;

/** So long a new note waits, out of all lists, for the model to finish it. */
export const longestFinishing = 30_000;
