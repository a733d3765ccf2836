/*
 * Checks that the ids of list entries stay distinct across kinds of supplements.
 */
import { expect, test } from 'vitest';
import { FlashcardModel } from '@/models/flashcard_model';
import { QuestionModel } from '@/models/question_model';
import { SupplementItem } from './supplement_item';

test('a question and a card of the same number are told apart', () => {
  // Both models are read from the same fields, so only the type can tell them apart.
  const record = { id: 5, note_id: 1, question: 'q', answer: 'a' };
  expect(new SupplementItem(QuestionModel.fromJson(record)).id).toBe('question_5');
  expect(new SupplementItem(FlashcardModel.fromJson(record)).id).toBe('flashcard_5');
});
