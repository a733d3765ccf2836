import { navigator } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';

// What a selection or a mark in a note opens. The features that have these screens register them under these classes.

export abstract class PassageQuestions {
  /** Lets the student ask the model about the passage. Gives the id of the question when the answer was stored. */
  abstract ask(noteId: number, passage: string): Promise<number | null>;
}

export abstract class PassageFlashcards {
  /** Makes flashcards from the passage. */
  abstract make(noteId: number, passage: string): Promise<void>;
}

export abstract class IdeaScreens {
  abstract open(ideaId: number, passage: string): Promise<void>;
  /** Lets the student write about the passage. Gives the id of the idea when it was stored. */
  abstract write(noteId: number, passage: string): Promise<number | null>;
}

export abstract class QuestionScreens {
  abstract open(questionId: number, passage: string): Promise<void>;
}

/** Tells the student when no feature has brought the screen along. */
export function findScreen<T>(key: ServiceKey<T>): T | null {
  const screen = registry.findOrNull(key);
  if (!screen) navigator.snackbar('提示', '这项功能还没有开放', { position: 'bottom', duration: 2000 });
  return screen;
}
