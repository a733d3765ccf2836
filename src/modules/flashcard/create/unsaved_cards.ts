import { Draft } from '@/core/drafts';
import { readRows } from '@/data/read_rows';
import { FlashcardModel } from '@/models/flashcard_model';
import type { ValueMap } from '@/models/map_values';

/** New cards until they are stored: the student has waited for them, so they outlive their preview and the process. */
export type UnsavedCards = Draft<{ cards: readonly ValueMap[]; passage: string }>;

export const unsavedCardsOf = (noteId: number): UnsavedCards =>
  new Draft(`note/${noteId}/new-cards`, { cards: [], passage: '' });

export const cardsLeftIn = ({ initial }: UnsavedCards): FlashcardModel[] =>
  readRows('Flashcard', initial.cards, FlashcardModel.fromJson);
