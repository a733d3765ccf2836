import { navigator } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';
import type { SelectedText } from '@/markdown_text/selected_text';

// What a selection or a mark in a note opens. The features that have these screens register them under these classes.

export abstract class PassageQuestions {
  /** Lets the student ask the model about the passage. Each question whose answer is stored is told by its id. */
  abstract ask(noteId: number, passage: string, onStored: (id: number) => void): Promise<void>;
}

export abstract class PassageFlashcards {
  /** Makes flashcards from the passage. */
  abstract make(noteId: number, passage: string): Promise<void>;
}

export type OnIdeaStored = (id: number, about: SelectedText) => void;

export abstract class IdeaScreens {
  abstract open(ideaId: number, passage: string): Promise<void>;
  /**
   * Lets the student write about what is selected, or go on with what was begun about something else. The idea is told by
   * its id and by what it is about once it is stored.
   */
  abstract write(noteId: number, selected: SelectedText, onStored: OnIdeaStored): Promise<void>;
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
