import { startOfDay } from '@/base/clock';
import { replacePrint } from '@/base/log';
import { fullWidth } from '@/base/text';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { LearningJourneyController } from '@/modules/chat/journey/learning_journey_controller';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import type { SqlValue } from '@/platform/database/database';
import { MemoryFiles } from '@/platform/files';

declare global {
  interface Window {
    /** Twenty days, one after the other: a single one takes no longer than the call from outside. */
    showDays(): Promise<void>;
    readDays(): Promise<void>;
    /** Two words that no call had before. */
    showWords(): Promise<void>;
    /** Asks SQLite for texts that are like the words, or for texts that hold them. */
    readWords(test: 'LIKE' | 'instr'): Promise<void>;
  }
}

const messages = 50_000;
const messagesOfDay = 40;
const days = messages / messagesOfDay;
const firstDay = new Date(2023, 0, 1);
const topics = 5000;
const sentence = '先写出已知条件，再逐步推导，最后检查结果是否符合题意。';

replacePrint(() => {});
const store = new DbHistoryProvider(new BrowserDatabaseFactory(), new MemoryFiles());
const database = await store.ready;
/** Written by SQLite itself: one statement for each row would take half a minute. */
await database.rawInsert(
  `INSERT INTO ChatMessage (id, origin, text, updated)
   WITH RECURSIVE numbers (number) AS (SELECT 0 UNION ALL SELECT number + 1 FROM numbers WHERE number < ?1)
   SELECT printf('00000000-0000-4000-8000-%012d', number), iif(number % 2, 'llm', 'user'),
     '第' || (number * 7919 % ?2) || '题' || substr(?3, 1, 20 + number * 31 % 400),
     ?4 + number / ?5 * 86400000 + number % ?5 * 60000
   FROM numbers`,
  [messages - 1, topics, sentence.repeat(15), firstDay.getTime(), messagesOfDay],
);
await database.rawInsert(
  `INSERT INTO Attachment (messageId, type, name, mimeType, data, storedFilename, fileStored)
   SELECT id, 'image', '题目.jpg', 'image/jpeg', zeroblob(10240), id || '.jpg', 1 FROM ChatMessage WHERE rowid % 20 = 1`,
);
registry.put(DbHistoryProvider, store);
registry.put(SynonymService, {
  expandKeywords: async (words: readonly string[]) => words,
  incrementWordFrequency: async () => {},
} as never);
const journey = new LearningJourneyController();

async function show(): Promise<void> {
  await journey.performSearch();
  if (journey.searchResults.length === 0) throw new Error('Nothing found');
}

/** The plain SQL: a page and the number of all that is found at once, then the page's attachments. */
async function read(condition: string, args: SqlValue[]): Promise<void> {
  const found = `FROM ChatMessage WHERE ${condition}`;
  const [rows] = await Promise.all([
    database.rawQuery(`SELECT id, origin, text, updated ${found} ORDER BY updated DESC LIMIT 20`, args),
    database.rawQuery(`SELECT COUNT(*) ${found}`, args),
  ]);
  if (rows.length === 0) throw new Error('Nothing found');
  await database.rawQuery(
    `SELECT id, messageId, type, name, mimeType, url, storedFilename, fileStored FROM Attachment
     WHERE messageId IN (${rows.map(() => '?').join()})`,
    rows.map((row) => row.id as SqlValue),
  );
}

let day = 0;
const nextDay = () => startOfDay(firstDay, ++day % days);
window.showDays = async () => {
  journey.searchKeyword = '';
  for (let count = 0; count < 20; count++) {
    journey.selectedDate = nextDay();
    await show();
  }
};
window.readDays = async () => {
  for (let count = 0; count < 20; count++) {
    const date = nextDay();
    await read('updated BETWEEN ? AND ?', [date.getTime(), startOfDay(date, 1).getTime() - 1]);
  }
};

let topic = 0;
const nextWords = () => [1, 2].map(() => `第${++topic % topics}题`);
window.showWords = async () => {
  journey.searchKeyword = nextWords().join(' ');
  journey.selectedDate = null;
  await show();
};
window.readWords = (test) => {
  // Digits are found in both widths.
  const texts = nextWords().flatMap((word) => [word, fullWidth(word)]);
  const holdsAny = texts.map(() => (test === 'LIKE' ? 'text LIKE ?' : 'instr(text, ?)')).join(' OR ');
  return read(holdsAny, test === 'LIKE' ? texts.map((text) => `%${text}%`) : texts);
};
