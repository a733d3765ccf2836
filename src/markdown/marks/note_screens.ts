import { navigator } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';
import type { SelectedText } from '@/markdown_text/selected_text';

// What a selection or a mark in a note opens. The features that have these screens register them under these classes.

export abstract class PassageQuestions {
  /** Lets the student ask the model about what is selected. A question whose answer is stored has its mark there. */
  abstract ask(noteId: number, selected: SelectedText): Promise<void>;
}

export abstract class PassageFlashcards {
  /** Makes flashcards from the passage. */
  abstract make(noteId: number, passage: string): Promise<void>;
}

export abstract class IdeaScreens {
  abstract open(ideaId: number, passage: string): Promise<void>;
  /**
   * Lets the student write about what is selected, or go on with what was begun about something else. A stored idea has
   * its mark where it belongs.
   */
  abstract write(noteId: number, selected: SelectedText): Promise<void>;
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
