import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { readRows } from '@/data/read_rows';
import { FlashcardModel } from '@/models/flashcard_model';
import type { GeneratedCards } from '@/models/flashcard_parser_util';
import type { ValueMap } from '@/models/map_values';

interface NewCards {
  cards: readonly ValueMap[];
  /** How many more were sent, which could not be read. */
  unread: number;
}

/**
 * The cards of one preview until they are stored: the student has waited for them, so they outlive their preview and the
 * process.
 */
export type UnsavedCards = Draft<NewCards>;

const namesOf = (noteId: number) => `note/${noteId}/new-cards`;
const open = (name: DraftName): UnsavedCards => new Draft<NewCards>(name, { cards: [], unread: 0 });

export const newUnsavedCards = (noteId: number): UnsavedCards => open(Draft.newName(`${namesOf(noteId)}/`));

export const asUnsaved = (cards: readonly FlashcardModel[], unread: number): NewCards => ({
  cards: cards.map((card) => card.toJson()),
  unread,
});

export const cardsLeftIn = ({ initial: { cards, unread } }: UnsavedCards): GeneratedCards => ({
  cards: readRows('Flashcard', cards, FlashcardModel.fromJson),
  unread,
});

export const hasUnsavedCards = (noteId: number): boolean => Draft.offered(namesOf(noteId)).length > 0;

export const countUnsavedCards = (noteId: number): number =>
  Draft.offered(namesOf(noteId)).reduce((sum, name) => sum + open(name).initial.cards.length, 0);

/** The photos that unsaved cards of any note were made from. */
export const photosOfUnsavedCards = (): string[] =>
  Draft.names('note/')
    .filter((name) => /^note\/\d+\/new-cards/.test(name))
    .flatMap((name) => open(name).initial.cards.map((card) => String(card.image_path)));

/** All unsaved cards of the note, from now on as those of one preview. */
export function joinUnsavedCards(noteId: number): UnsavedCards {
  const drafts = Draft.offered(namesOf(noteId)).map(open);
  if (drafts.length === 1) return drafts[0]!;
  const cards = drafts.flatMap(({ initial }) => initial.cards);
  const unread = drafts.reduce((sum, { initial }) => sum + initial.unread, 0);
  const joined = newUnsavedCards(noteId);
  joined.keepNow({ cards, unread });
  for (const draft of drafts) draft.end();
  return open(joined.name);
}
