/*
 * Selects, counts and changes the flashcards of the mistake book, which are the Flashcard rows
 * with is_in_mistake_book = 1. Readers turn a filter into one SQL condition and share it, so a
 * list of cards and a list of ids agree on what belongs to the book. Writers read the stored card,
 * change it and write it back through the executor they are given; the caller has to pass a
 * transaction if the steps are to hold together.
 */
import { clock, localIso } from '@/base/clock';
import {
  type ErrorAttribution,
  type ErrorAttributionType,
  type FlashcardModel,
  FlashcardType,
} from '@/models/flashcard_model';
import { indexOfMember, memberAt } from '@/models/map_values';
import type { DatabaseExecutor } from '@/platform/database/database';
import { allOf, type Condition } from '../conditions';
import { type CardRange, newestFirst, ofSubject, readCardIds, withText } from './flashcard_library';
import { readFlashcards, writeFlashcards } from './flashcard_rows';

/**
 * A field that is left out or null sets no limit, and neither does an empty search text.
 */
export interface MistakeFilter {
  subjectTagId?: number | null;
  /** Any of the card's causes, not only the latest. */
  errorTypeFilter?: ErrorAttributionType | null;
  searchQuery?: string | null;
}

export interface MistakeStatistics {
  total: number;
  /** By the id of the subject; cards without one are left out. */
  bySubject: Map<number, number>;
  /**
   * Cards whose stored kind matches no member are counted under 'unknown', so the counts still add
   * up to the total.
   */
  byType: Map<FlashcardType | 'unknown', number>;
  /** By how often a card was added, in rising order. */
  byMistakeCount: Map<number, number>;
}

export const mistakes: Condition = { sql: 'is_in_mistake_book = 1', args: [] };

/** Changes the card as it is stored now, whatever the caller's copy of it holds, and gives it. */
export async function changeCard(
  transaction: DatabaseExecutor,
  id: number,
  change: (stored: FlashcardModel) => void,
): Promise<FlashcardModel> {
  const [card] = await readFlashcards(transaction, 'WHERE id = ?', [id]);
  // Throws before anything is written, so writeMistake adds no MistakeBook row for a card that is
  // gone.
  if (!card) throw new Error(`Flashcard 中没有这条记录: ID=${id}`);
  change(card);
  const [stored] = await writeFlashcards(transaction, [card]);
  return stored!;
}

/** Each call counts as one more mistake. Gives the card as it is stored. */
export async function writeMistake(
  transaction: DatabaseExecutor,
  id: number,
  answer: string,
  cause?: ErrorAttribution,
): Promise<FlashcardModel> {
  const now = clock.now();
  const stored = await changeCard(transaction, id, (card) => {
    card.isInMistakeBook = true;
    // Counts up from the stored number: with 2 stored, a caller's copy that still says 0 leads to
    // 3, not 1.
    card.mistakeCount++;
    card.lastMistakeDate = now;
    card.lastMistakeAnswer = answer;
    // Without a cause here and with none stored, writeFlashcards adds the cause `other`.
    if (cause) card.errorAttributions.push(cause);
  });
  await transaction.insert('MistakeBook', { flashcard_id: id, added_date: localIso(now) });
  return stored;
}

export function mistakeCards({ subjectTagId, errorTypeFilter, searchQuery }: MistakeFilter): Condition {
  const conditions = [mistakes];
  if (typeof subjectTagId === 'number') conditions.push(ofSubject(subjectTagId));
  // Searches the JSON text that writeFlashcards stores, so it relies on JSON.stringify putting no
  // space after the colon. The closing quote keeps a name from matching a longer one that starts
  // alike.
  if (errorTypeFilter) conditions.push({ sql: 'instr(error_attributions, ?)', args: [`"type":"${errorTypeFilter}"`] });
  if (searchQuery) conditions.push(withText(searchQuery));
  return allOf(conditions);
}

export function readMistakes(database: DatabaseExecutor, filter: MistakeFilter): Promise<FlashcardModel[]> {
  const { sql, args } = mistakeCards(filter);
  return readFlashcards(database, `WHERE ${sql} ${newestFirst}`, args);
}

const photoCards = indexOfMember(FlashcardType, FlashcardType.manualEntry);

/** By kind, those from own photos first; of each kind the newest change first. */
export function readMistakeIds(database: DatabaseExecutor, filter: MistakeFilter, range: CardRange): Promise<number[]> {
  // The comparison gives 1 for photo cards and 0 for others, hence DESC. The id settles ties, so
  // that successive ranges neither repeat nor skip a card.
  const order = `ORDER BY type = ${photoCards} DESC, type, update_time DESC, id`;
  return readCardIds(database, mistakeCards(filter), order, range);
}

export function emptyStatistics(): MistakeStatistics {
  return { total: 0, bySubject: new Map(), byType: new Map(), byMistakeCount: new Map() };
}

export async function countMistakes(database: DatabaseExecutor): Promise<MistakeStatistics> {
  const groups = 'subject_tag_id, type, mistake_count';
  // The order matters: a Map keeps the order of insertion, which makes byMistakeCount rise.
  const rows = await database.rawQuery(
    `SELECT ${groups}, COUNT(*) AS count FROM Flashcard WHERE ${mistakes.sql} GROUP BY ${groups} ORDER BY mistake_count`,
  );
  const statistics = emptyStatistics();
  for (const row of rows) {
    const count = row.count as number;
    statistics.total += count;
    // A group of 3 cards with subject 2 and one of 2 cards without a subject give a total of 5,
    // but bySubject holds only 2 → 3.
    if (row.subject_tag_id !== null) add(statistics.bySubject, row.subject_tag_id as number, count);
    add(statistics.byType, memberAt(FlashcardType, row.type) ?? 'unknown', count);
    add(statistics.byMistakeCount, row.mistake_count as number, count);
  }
  return statistics;
}

function add<K>(counts: Map<K, number>, key: K, count: number): void {
  counts.set(key, (counts.get(key) ?? 0) + count);
}
