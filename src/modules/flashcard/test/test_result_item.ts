import type { FlashcardModel } from '@/models/flashcard_model';

/** A rated card; its class is the verdict. */
export abstract class TestResultItem {
  constructor(
    readonly card: FlashcardModel,
    /** The letter chosen last before the solution was seen, or nothing. */
    readonly userAnswer: string,
  ) {}
}

export class CorrectAnswerResult extends TestResultItem {}

export class IncorrectAnswerResult extends TestResultItem {}
