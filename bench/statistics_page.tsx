/*
 * Makes two students with databases of their own, one with ten notes, the other with 10,000, and
 * lets a benchmark switch between their statistics. Both share one registry, so a student's
 * providers are put there while the data is written, and the student's controller whenever the
 * screen is opened. openWeek must come before showMonth, which clicks a button on the open screen.
 * Both end only when the controller has finished loading and the diagrams are in the document.
 */
import { localIso, startOfDay } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { AuthController } from '@/modules/account/auth_controller';
import { TimeRange } from '@/modules/statistics/period';
import { page } from '@/modules/statistics/screen/statistics_view';
import { StatisticsController } from '@/modules/statistics/statistics_controller';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { DatabaseFactory } from '@/platform/database/database';
import { memoryPlatform } from '@/platform/memory_platform';
import { nextFrame, showPages } from './phone_screen';

declare global {
  interface Window {
    /** Opens the screen with the week of the student who has so many notes. */
    openWeek(notes: number): Promise<void>;
    /** Taps "按月" and waits until the month is drawn. */
    showMonth(): Promise<void>;
  }
}

const permanent = { permanent: true };
for (const [key, ability] of memoryPlatform()) registry.put(key, ability, permanent);
registry.put(AuthController, { isLoggedIn: false } as never, permanent);
const factory = new BrowserDatabaseFactory();

/** A student with files of their own. The first ten of each kind are of this week, the others of the last four years. */
async function createStudent(notes: number, cards: number, sessions: number): Promise<StatisticsController> {
  // What the student before has left must go, or the lookups below would find providers that stand
  // on the other files.
  for (const key of [NoteProvider, FlashcardProvider, MistakeBookProvider, FocusLogProvider, DatabaseFactory])
    registry.remove(key);
  // The prefix keeps the students apart within one factory: each path begins with 10_ or 10000_.
  const open: DatabaseFactory['open'] = (path, options) => factory.open(`${notes}_${path}`, options);
  registry.put(DatabaseFactory, { open } as DatabaseFactory, permanent);
  // Days since Monday, with Sunday as the last day of the week: Wednesday is 3 and goes back 2
  // days, Sunday is 0 and goes back 6.
  const monday = startOfDay(new Date(), -((new Date().getDay() + 6) % 7));
  // Rows 1 to 10 lie 1 to 10 hours after Monday's midnight. The others go back in even steps: of
  // 10,000 rows, number 11 lies about a day before it and the last one 1460 days.
  const times = `WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < ?1),
    times AS (SELECT number, strftime('%Y-%m-%dT%H:%M:%S.000', ?2,
      iif(number > 10, '-' || (number * 1460 / ?1) || ' days', '+' || number || ' hours')) AS time FROM numbers)`;
  const database = await registry.find(NoteProvider).ready;
  await database.rawInsert(
    `${times} INSERT INTO Note (id, title, content, format, create_time, update_time)
     SELECT number, '第' || number || '课', ?3, 'markdown', time, time FROM times`,
    [notes, localIso(monday), '物块与传送带共速的那一刻，摩擦力可能突变。'.repeat(33)],
  );
  await database.execute('INSERT INTO NoteText (note_id) SELECT id FROM Note');
  await database.execute('INSERT INTO NoteTag (note_id, tag_id) SELECT id, 1 + id % 11 FROM Note');
  // All cards hang on note 1, which the insert above has made. Every odd number is in the mistake
  // book, and the subjects go round through tags 1 to 11.
  await database.rawInsert(
    `${times} INSERT INTO Flashcard (note_id, type, question, answer, options, blank_keywords, tags, error_attributions,
       create_time, update_time, subject_tag_id, mistake_count, is_in_mistake_book, last_mistake_date)
     SELECT 1, 2, '什么是惯性？', '一种性质。', '[]', '[]', '[]', '[]', time, time, 1 + number % 11, 1, number % 2, time
     FROM times`,
    [cards, localIso(monday)],
  );
  await (await registry.find(FocusLogProvider).ready).rawInsert(
    `${times} INSERT INTO focus_logs (mode, startTime, setDuration, endTime, actualDuration, isCompleted)
     SELECT 1 + number % 2, time, 1500, time, 1500, 1 FROM times`,
    [sessions, localIso(monday)],
  );
  // Made while the registry still holds this student's providers, since the next call replaces
  // them.
  return new StatisticsController();
}

/**
 * The entries are awaited one after the other. Side by side, the two calls would take each other's
 * providers out of the registry.
 */
const students = new Map([
  [10, await createStudent(10, 10, 10)],
  [10_000, await createStudent(10_000, 20_000, 2_000)],
]);

const host = showPages();

async function drawn(): Promise<void> {
  const isDrawn = () => host.querySelector('.MuiLineChart-line') && host.querySelector('[aria-label=错题分布]');
  // At least one frame passes before the first look. Right after a click the old diagrams still
  // stand there and would otherwise count as the new ones.
  do await nextFrame();
  while (registry.find(StatisticsController).isLoading || !isDrawn());
}

window.openWeek = async (notes) => {
  const statistics = students.get(notes)!;
  // The controller is exchanged before the screen opens, and is set back to the week because an
  // earlier showMonth may have left it at the month.
  registry.remove(StatisticsController);
  registry.put(StatisticsController, statistics, permanent);
  statistics.setTimeRange(TimeRange.week);
  navigator.to({ view: page.view }, { replace: 'all' });
  await drawn();
};

window.showMonth = async () => {
  const month = [...host.querySelectorAll('button')].find(({ textContent }) => textContent === '按月')!;
  month.click();
  await drawn();
};
