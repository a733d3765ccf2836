/*
 * Fills a browser database with 10,000 notes and one group of 500, registers what the search and
 * group pages look up, and hangs functions on window that open, repeat and close these pages. Each
 * opening is over once an article stands in the host, so a page must be closed before the next one
 * is opened, or its old cards would pass for the new result. A later search also needs the search
 * page on top, since it takes the controller from there. The plain SQL uses the same database
 * connection as the pages.
 */
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { SynonymService } from '@/data/synonym/synonym_service';
import { NoteGroup } from '@/models/note_group';
import { NoteFormat } from '@/models/note_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { page as groupPage } from '@/modules/note/group/group_detail_view';
import { NoteGroupController } from '@/modules/note/group/note_group_controller';
import { NoteSearchController } from '@/modules/note/search/note_search_controller';
import { page as searchPage } from '@/modules/note/search/note_search_view';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { AppFiles, MemoryFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { showPages } from './phone_screen';

declare global {
  interface Window {
    /** Opens the page for a keyword, until its results are drawn. */
    searchFirst(): Promise<void>;
    /** Searches for the same again on the open page. */
    searchLater(): Promise<void>;
    /**
     * Opens the group of 500 notes, until the first of its cards is drawn.
     */
    openGroup(): Promise<void>;
    /** The plain SQL for the same cards. */
    readGroup(): Promise<void>;
    /**
     * Closes the page on top, until its cards have left the document.
     */
    closePage(): Promise<void>;
  }
}

const notes = 10_000;
const keywords = 8_000;
const groupSize = 500;
const sentence = '函数的最值可以在驻点、不可导点和区间的端点处取得，求解时应当逐一比较。';
const factory = new BrowserDatabaseFactory();
const files = new MemoryFiles();
const store = new NoteProvider(factory, files);
const groups = new NoteGroupProvider(factory);
const database = await store.ready;

/** Written by SQLite itself: one statement for each row would take half a minute. */
const numbers = `WITH RECURSIVE numbers (number) AS
  (SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < ${notes})`;
// Every hundredth note begins with the word that is searched for, so 100 of the 10,000 match. The
// keywords overlap between notes: number 8001 gets 词1, like number 1, and 词7, since 56007 % 8000
// is 7.
await database.rawInsert(
  `INSERT INTO Note (id, title, content, keywords, format, create_time, update_time) ${numbers}
   SELECT number, '第' || number || '课', iif(number % 100 = 0, '抛物线。', '') || ?1,
     json_array('词' || (number % ${keywords}), '词' || (number * 7 % ${keywords})), ?2, time, time
   FROM (SELECT number, strftime('%Y-%m-%dT%H:%M:%S.000', 1.8e9 + number * 60, 'unixepoch') AS time FROM numbers)`,
  [sentence.repeat(20), `NoteFormat.${NoteFormat.markdown}`],
);
// The raw insert goes past the provider, so the tables beside Note are filled here by hand.
await database.execute('INSERT INTO NoteText (note_id, text) SELECT id, content FROM Note');
await database.execute('INSERT INTO NoteTag (note_id, tag_id) SELECT id, 1 + id % 11 FROM Note');
/**
 * Spread evenly over all notes, 20 apart: 1, 21, 41 and so on up to 9981.
 */
const ids = Array.from({ length: groupSize }, (_, index) => 1 + index * (notes / groupSize));
const group = new NoteGroup('期末', { id: 'a' });
await groups.createGroup(group);
await groups.addNotesToGroup(ids.map(String), 'a');

for (const [key, ability] of memoryPlatform()) if (key !== AppFiles) registry.put(key, ability);
registry.put(NoteProvider, store);
registry.put(NoteGroupProvider, groups);
registry.put(ReviewService, new ReviewService(null as never));
registry.put(FocusAssistantController, { hasTimeLeft: false } as never);
// Gives the words back as they came, so the search is for the one keyword alone.
registry.put(SynonymService, { expandKeywords: async (words: string[]) => words } as never);
registry.put(NoteGroupController, new NoteGroupController({ noteProvider: store, selectedNotes: [] }, groups));

const host = showPages();
// An empty page lies at the bottom, so no article is left once the page above it is closed.
navigator.to({ view: () => null });

/** Waiting for frames would round the times up to them. */
const nextChange = () =>
  new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      observer.disconnect();
      resolve();
    });
    observer.observe(host, { childList: true, subtree: true });
  });
const card = () => host.querySelector('article');

window.searchFirst = async () => {
  navigator.to(searchPage as never, { arguments: { searchKeyword: '抛物线' } });
  // No change is lost between the look and the wait, because the observer is set up in the same
  // turn.
  while (!card()) await nextChange();
};
window.searchLater = async () => {
  const before = card();
  await navigator.topPage!.scope.find(NoteSearchController).performSearch('抛物线');
  // Compared by identity: the search must draw a new article element, for one that is kept would
  // never end the loop.
  while (!card() || card() === before) await nextChange();
};
window.openGroup = async () => {
  navigator.to(groupPage as never, { arguments: group });
  while (!card()) await nextChange();
};
window.readGroup = async () => {
  // The whole list travels as one JSON parameter instead of 500 placeholders.
  const listed = '(SELECT value FROM json_each(?))';
  const args = [JSON.stringify(ids)];
  await database.rawQuery(`SELECT * FROM Note JOIN NoteText ON note_id = id WHERE id IN ${listed}`, args);
  await database.rawQuery(
    `SELECT note_id, Tag.* FROM NoteTag JOIN Tag ON Tag.id = tag_id WHERE note_id IN ${listed}`,
    args,
  );
};
window.closePage = async () => {
  navigator.topPage!.close();
  while (card()) await nextChange();
};
