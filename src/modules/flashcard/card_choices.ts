import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';

/** The letter of an option by its place: A for the first. */
export const optionLetter = (index: number): string => String.fromCharCode(65 + index);

const letterOf = (answer: string) => answer.trim().split('\n', 1)[0]!.trim().toUpperCase();

/** The model also writes the letter of the right option small, or explains it in the lines below. */
export const isSameLetter = (one: string, other: string): boolean => letterOf(one) === letterOf(other);

/** Some questions have several right options: "ACD". */
export function isRightLetter(letter: string, { answer }: FlashcardModel): boolean {
  const right = letterOf(answer);
  return /^[A-H]+$/.test(right) && right.includes(letter);
}

/** What the model says below the letter of the right option, or below the words of the blanks. */
export const explanationOf = ({ answer }: FlashcardModel): string => answer.trim().split('\n').slice(1).join('\n');

/** Whether a choice decides. Where none of the options is the answer, the card is one of question and answer. */
export const hasRightOption = ({ type, options, answer }: FlashcardModel): boolean =>
  type === FlashcardType.multipleChoice && options.some((_, index) => isSameLetter(optionLetter(index), answer));

/** The answer as the student reads it: the letter as it stands before the option, the words of several blanks apart. */
export function shownAnswer(card: FlashcardModel): string {
  if (hasRightOption(card)) return [letterOf(card.answer), explanationOf(card)].filter(Boolean).join('\n');
  return card.type === FlashcardType.fillInBlank ? card.answer.replaceAll('\t', '\u3000') : card.answer;
}
