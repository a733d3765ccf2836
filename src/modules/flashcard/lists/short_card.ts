import { truncateMarkdownWithMaxChars } from '@/markdown_text/truncate_markdown';
import { hideKeywords } from '@/models/card_blanks';
import { FlashcardModel } from '@/models/flashcard_model';

/** With this much in question and answer, a card still fits on the screen. Tables of 100 KB take seconds to draw. */
const longest = 300;

const shortened = (text: string) => truncateMarkdownWithMaxChars(text, longest);

/** As much of a card as a list of many shows. Its detail has the whole. */
export function shortCard(card: FlashcardModel): FlashcardModel {
  const { question, answer, options, blankKeywords } = card;
  if ([question, answer, ...options].every(({ length }) => length <= longest)) return card;
  return new FlashcardModel({
    ...card,
    question: shortened(hideKeywords(question, blankKeywords)),
    blankKeywords: [],
    answer: shortened(answer),
    options: options.map(shortened),
  });
}
