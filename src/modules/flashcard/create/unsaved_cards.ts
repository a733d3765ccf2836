import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { keepGrowing } from '@/core/keep_growing';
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

/** Cards that the model is still writing. Only if the application ends meanwhile, the next one offers them. */
const growing = new Set<DraftName>();

/** The application may end before the last card is there. Reads the whole ones until the returned function is called. */
export function keepGrowingCards(noteId: number, read: () => GeneratedCards): () => void {
  const draft = newUnsavedCards(noteId);
  let count = 0;
  growing.add(draft.name);
  const stop = keepGrowing(() => {
    const { cards, unread } = read();
    // What has ended with its note must not begin anew.
    if (cards.length === count || (count > 0 && !draft.isKept)) return;
    count = cards.length;
    draft.keepNow(asUnsaved(cards, unread));
  });
  return () => {
    stop();
    draft.end();
    growing.delete(draft.name);
  };
}

const offered = (noteId: number) => Draft.offered(namesOf(noteId)).filter((name) => !growing.has(name));

export const hasUnsavedCards = (noteId: number): boolean => offered(noteId).length > 0;

export const countUnsavedCards = (noteId: number): number =>
  offered(noteId).reduce((sum, name) => sum + open(name).initial.cards.length, 0);

/** The photos that unsaved cards of any note were made from. */
export const photosOfUnsavedCards = (): string[] =>
  Draft.names('note/')
    .filter((name) => /^note\/\d+\/new-cards/.test(name))
    .flatMap((name) => open(name).initial.cards.map((card) => String(card.image_path)));

/** All unsaved cards of the note, from now on as those of one preview. */
export function joinUnsavedCards(noteId: number): UnsavedCards {
  const drafts = offered(noteId).map(open);
  if (drafts.length === 1) return drafts[0]!;
  const cards = drafts.flatMap(({ initial }) => initial.cards);
  const unread = drafts.reduce((sum, { initial }) => sum + initial.unread, 0);
  const joined = newUnsavedCards(noteId);
  joined.keepNow({ cards, unread });
  for (const draft of drafts) draft.end();
  return open(joined.name);
}
