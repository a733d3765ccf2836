import { clock, startOfDay } from '@/base/clock';
import type { FlashcardModel } from '@/models/flashcard_model';
import { indexOfMember } from '@/models/map_values';
import { ReviewStatus } from '@/models/memory_health';
import type { DatabaseExecutor } from '@/platform/database/database';
import { readFlashcards } from './flashcard_rows';

/** The key of a memory row is "flashcard_" and the card's id. */
const cardOfKey = "CAST(substr(flashcard_id, instr(flashcard_id, 'flashcard_') + 10) AS INTEGER)";

const openStates = [ReviewStatus.pending, ReviewStatus.skipped].map((status) => indexOfMember(ReviewStatus, status));

/** Cards due before the end of today and not yet done, the most urgent first. */
export function readDueFlashcards(database: DatabaseExecutor): Promise<FlashcardModel[]> {
  return readFlashcards(
    database,
    `JOIN FlashcardMemoryHealth ON Flashcard.id = ${cardOfKey} AND instr(flashcard_id, 'flashcard_')
     WHERE next_review_time < ? AND (review_status IS NULL OR review_status IN (?, ?))
     ORDER BY review_priority DESC`,
    [startOfDay(clock.now(), 1).getTime(), ...openStates],
  );
}
