/*
 * Fills a browser database with countdowns and opens their tab, so that a benchmark can compare
 * long lists with short ones. While loading, it registers the platform and the database factory
 * and waits for the repository's database, which the SQL below then writes to directly.
 * `fillCountdowns` leaves the tab before it replaces the rows, and `openCountdowns` shows the tab
 * anew.
 */
import { localIso, startOfDay } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { CountdownRepository } from '@/modules/countdown/countdown_repository';
import { CountdownHomePage } from '@/modules/countdown/home/countdown_home_page';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { DatabaseFactory } from '@/platform/database/database';
import { memoryPlatform } from '@/platform/memory_platform';
import { nextFrame, showPages } from './phone_screen';

declare global {
  interface Window {
    /** Leaves the student so many countdowns, every second one yearly. */
    fillCountdowns(count: number): Promise<void>;
    /** Opens the tab as on its first visit, until the list is drawn. */
    openCountdowns(): Promise<void>;
  }
}

for (const [key, ability] of memoryPlatform()) registry.put(key, ability, { permanent: true });
registry.put(DatabaseFactory, new BrowserDatabaseFactory(), { permanent: true });
const database = await registry.find(CountdownRepository).ready;

const host = showPages();

window.fillCountdowns = async (count) => {
  // An empty page takes the tab's place, so that no old `h2` is left for `openCountdowns` to
  // mistake for the new list.
  navigator.to({ view: () => null }, { replace: 'all' });
  await database.execute('DELETE FROM Countdown');
  const now = new Date();
  // Spreads the dates over the coming year: of 20 countdowns the first is about 18 days away and
  // the last 365. Odd numbers recur, and every second one of these is lunar.
  await database.rawInsert(
    `WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < ?1)
     INSERT INTO Countdown (id, title, target_date, countdown_type, emotional_category, priority, created_at, updated_at,
       is_recurring, calendar_type)
     SELECT number, '第' || number || '天', strftime('%Y-%m-%dT00:00:00.000', ?2, '+' || (number * 365 / ?1) || ' days'),
       'birthday', 'expectation', 70, ?2, ?2, number % 2, iif(number % 4 = 1, 'lunar', 'gregorian')
     FROM numbers`,
    [count, localIso(startOfDay(now))],
  );
};

window.openCountdowns = async () => {
  navigator.to({ view: CountdownHomePage }, { replace: 'all' });
  while (!host.querySelector('h2')) await nextFrame();
};
