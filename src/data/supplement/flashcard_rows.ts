import { ErrorAttributionType, FlashcardModel } from '@/models/flashcard_model';
import type { DatabaseExecutor, Row, SqlValue } from '@/platform/database/database';
import { readRows } from '../read_rows';
import { attachSubjects, writeRow } from './supplement_rows';

/** Each card with its subject. The rest of the statement follows "FROM Flashcard". */
export async function readFlashcards(
  database: DatabaseExecutor,
  rest: string,
  args: readonly SqlValue[],
): Promise<FlashcardModel[]> {
  const rows = await database.rawQuery(`SELECT Flashcard.* FROM Flashcard ${rest}`, args);
  return attachSubjects(database, readRows('Flashcard', rows, FlashcardModel.fromJson));
}

/** Stores the cards and gives them as they are stored. A card of the mistake book always has a cause. */
export async function writeFlashcards(
  transaction: DatabaseExecutor,
  cards: readonly FlashcardModel[],
): Promise<FlashcardModel[]> {
  const stored = cards.map(async (card) => {
    if (card.isInMistakeBook && card.errorAttributions.length === 0) {
      card.addErrorAttribution(ErrorAttributionType.other, '保存时系统自动归类');
    }
    return new FlashcardModel({ ...card, id: await writeRow(transaction, 'Flashcard', card.id, rowOf(card)) });
  });
  return attachSubjects(transaction, await Promise.all(stored));
}

function rowOf(card: FlashcardModel): Row {
  const map = card.toJson();
  return {
    ...map,
    options: JSON.stringify(map.options),
    blank_keywords: JSON.stringify(map.blank_keywords),
    tags: JSON.stringify(map.tags),
    error_attributions: JSON.stringify(map.error_attributions),
  };
}
