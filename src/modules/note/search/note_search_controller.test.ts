/*
 * Tests the note search through its controller, with real stores in a fresh test world and a small
 * fake synonym list. Notes are saved first, then a search is started by typing or directly, and
 * the titles shown are compared. Searches started by the typing pause or by a change of order are
 * not awaited by their caller, so those tests poll with waitFor or move fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { type NoteFields, NoteFormat } from '@/models/note_model';
import { TagCategory, TagModel } from '@/models/tag_model';
import { Preferences } from '@/platform/preferences';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { NoteSearchController } from './note_search_controller';
import { calculateRelevanceScore, sortFoundNotes } from './search_order';

let world: TestWorld;
let notes: NoteProvider;
let search: NoteSearchController;

beforeEach(async () => {
  world = await testWorld({ stores: true, expectedErrors: /磁盘|搜索历史/ });
  notes = world.find(NoteProvider);
  const synonyms: Record<string, string> = { 光合作用: 'photosynthesis' };
  world.put(SynonymService, {
    // Keeps the given words in front and adds synonyms behind them; a word without any adds
    // nothing.
    expandKeywords: async (words) => [...words, ...words.flatMap((word) => synonyms[word] ?? [])],
  });
  search = open();
});

const open = () => world.put(NoteSearchController, new NoteSearchController()) as NoteSearchController;
/**
 * The first entry of each word is the one typed, the rest are synonyms, so this gives back the
 * text that was searched for.
 */
const queryOf = (words: readonly (readonly string[])[]) => words.map(([word]) => word).join(' ');
const titles = () => search.searchResults.map((note) => note.title);
const save = (fields: Partial<NoteFields>) => notes.saveNote(newNote(fields));

// The search waits for a pause of 300 ms. At 60 ms only the last text gets that far; at 320 and
// 700 ms the text changes while an answer is still out; with answers after 5 ms each search ends
// before the next text.
test.each([
  ['in a hurry', 60, 500],
  ['at the pace of the phone', 320, 500],
  ['slowly', 700, 500],
  ['on a fast phone', 320, 5],
])('whoever types %s ends with the list of the text in the field', async (_, pause, slowness) => {
  vi.useFakeTimers();
  vi.spyOn(notes, 'searchNotes').mockImplementation(async ({ words }) => {
    const query = queryOf(words);
    await new Promise((resolve) => setTimeout(resolve, slowness));
    return [newNote({ id: query.length, title: query })];
  });
  for (const text of ['光合', '光合作', '光合作用', '光', '光合作用的', '光合作用的过程']) {
    search.changeFieldText(text);
    await vi.advanceTimersByTimeAsync(pause);
  }
  await vi.advanceTimersByTimeAsync(2000);
  expect(titles()).toEqual(['光合作用的过程']);
  expect(search.isSearching).toBe(false);
  // Nothing is searched twice, and no answer is kept that nobody waits for any more.
  const queries = vi.mocked(notes.searchNotes).mock.calls.map(([{ words }]) => queryOf(words));
  expect(new Set(queries).size).toBe(queries.length);
  expect(search.history.queries[0]).toBe('光合作用的过程');

  // Whoever changes the text and changes it back is shown the answer once.
  search.changeFieldText('方');
  // The search began at 300 ms, so even the answer that takes 5 ms is still out when the text
  // changes twice.
  await vi.advanceTimersByTimeAsync(302);
  search.changeFieldText('方形');
  search.changeFieldText('方');
  const beginnings = search.listBeginnings;
  await vi.advanceTimersByTimeAsync(2000);
  // At the end of the search the text is again the one asked for, so there is no second round and
  // the list is shown once.
  expect(search.listBeginnings).toBe(beginnings + 1);
  queries.push('方');
  expect(search.history.queries[0]).toBe('方');

  search.changeFieldText('圆');
  void search.performSearch('圆');
  await vi.advanceTimersByTimeAsync(1);
  // Clearing the text disowns the running search: its answer arrives but reaches neither the
  // results nor the history. It still counts as a call, hence the one added below.
  search.changeFieldText('');
  await vi.advanceTimersByTimeAsync(2000);
  expect([search.hasSearched, search.isSearching, titles()]).toEqual([false, false, []]);
  expect(search.history.queries[0]).toBe('方');
  expect(notes.searchNotes).toHaveBeenCalledTimes(queries.length + 1);
});

test('finds by synonyms and in chosen parts, the best match first', async () => {
  await save({ title: '植物', content: '关于光合作用', keywords: ['光合作用'] });
  await save({ title: 'Photosynthesis', content: '' });
  await save({ title: '动物', content: '没有光合作用' });
  await search.performSearch('光合作用');
  expect(search.expandedKeywords).toEqual(['光合作用', 'photosynthesis']);
  expect(titles()).toEqual(['Photosynthesis', '植物', '动物']);
  search.setSortBy('title');
  // The direction starts as descending, which here gives the same order as relevance; turning it
  // round reverses the list.
  expect(titles()).toEqual(['Photosynthesis', '植物', '动物']);
  search.toggleSortDirection();
  expect(titles()).toEqual(['动物', '植物', 'Photosynthesis']);

  // Each toggle starts the typing pause anew, so three of them lead to one search, in the keywords
  // alone.
  for (const part of ['searchTitle', 'searchContent', 'searchTags'] as const) search.toggleScope(part);
  await vi.waitFor(() => expect(titles()).toEqual(['植物']));
  search.toggleScope('searchKeywords');
  expect(search.scope.searchKeywords).toBe(true);
  expect(navigator.snackbars.at(-1)!.message).toBe('至少需要选择一个搜索范围');

  for (const query of ['x', '  ', 'a b']) {
    await search.performSearch(query);
    expect([query, search.noResults]).toEqual([query, true]);
  }
  // Only searches that found something are remembered, and the same query twice makes one entry.
  expect(search.history.queries).toEqual(['光合作用']);
});

test('a tapped keyword is found whole, and any blank parts typed words', async () => {
  await save({ title: '圆周率', keywords: ['π'] });
  await save({ title: '牛顿 第二定律', keywords: ['F', '牛顿 定律'] });
  await save({ title: '定律', content: '' });
  // Split into words, 牛顿 定律 would also find the note titled 定律.
  for (const keyword of ['π', 'F', '牛顿 定律']) {
    search = world.put(NoteSearchController, new NoteSearchController({ searchKeyword: keyword })) as typeof search;
    await vi.waitFor(() => expect(titles()).toEqual([keyword === 'π' ? '圆周率' : '牛顿 第二定律']));
  }
  search.clearSearch();
  // The keyword tapped last is another one by now, so repeatSearch itself has to see that π must
  // be searched for as a whole.
  await search.repeatSearch('π');
  expect(titles()).toEqual(['圆周率']);
  await search.performSearch('圆周率\u3000第二定律');
  expect(titles().sort()).toEqual(['圆周率', '牛顿 第二定律']);
});

test('notes that hold all words come first, however many newer ones hold one of them', async () => {
  // Holds 光合作用 only through its synonym, and in the content, which still counts as holding the
  // word.
  await save({ title: '叶子', content: '生物靠 photosynthesis 生长' });
  await save({ title: '生物 光合作用' });
  for (let number = 1; number <= 60; number++) await save({ title: `生物 ${number}` });
  for (const sortBy of ['relevance', 'date', 'title'] as const) {
    search.setSortBy(sortBy);
    await search.performSearch('光合作用 生物');
    expect(titles().slice(0, 2).sort()).toEqual(['叶子', '生物 光合作用']);
    expect([search.completeResults, search.searchResults.length]).toEqual([2, 50]);
  }
  await search.performSearch('叶子');
  // A search started by the last change of order may still be running. It takes up the new text at
  // its end, so the result is waited for. With a single word all results count as complete.
  await vi.waitFor(() => expect([search.completeResults, search.searchResults.length]).toEqual([1, 1]));
});

test('by date the newest of all matches come first, or the oldest', async () => {
  const dated = (title: string, day: number) => save({ title, content: '圆', updateTime: new Date(2026, 0, day) });
  // Days beyond 31 run on into February, so day 55 is the newest. Five of the 55 matches find no
  // place among the 50, which is why another order needs a new search and not just a new sorting.
  for (let day = 1; day <= 55; day++) await dated(day % 5 === 0 ? `${day}` : `圆 ${day}`, day);
  await search.performSearch('圆');
  expect(titles()).toHaveLength(50);
  search.setSortBy('date');
  await vi.waitFor(() => expect(titles().slice(0, 2)).toEqual(['55', '圆 54']));
  search.toggleSortDirection();
  await vi.waitFor(() => expect(titles().slice(0, 5)).toEqual(['圆 1', '圆 2', '圆 3', '圆 4', '5']));
});

test('results follow the notes, in their places', async () => {
  const [first, second, third] = [
    await save({ title: '圆 1' }),
    await save({ title: '圆 2' }),
    await save({ title: '圆 3' }),
  ];
  await search.performSearch('圆');
  const order = titles();
  await notes.updateNotePinned(first, true);
  await notes.updateNote(second, (note) => note.copyWith({ title: '方', isFavorite: true }));
  // Neither the pin nor a title that no longer matches moves or removes a note: only a new search
  // would judge it again.
  await vi.waitFor(() => expect(titles()).toEqual(order.map((title) => (title === '圆 2' ? '方' : title))));
  expect(search.searchResults.find(({ id }) => id === first)!.isPinned).toBe(true);
  await notes.deleteNotes([first, third]);
  await vi.waitFor(() => expect(titles()).toEqual(['方']));
  await notes.deleteNote(second);
  await vi.waitFor(() => expect(search.noResults).toBe(true));
});

test('a word list that does not come holds up no search', async () => {
  await save({ title: '圆' });
  // This promise never settles, so the search can end only by going on without the synonyms.
  vi.spyOn(world.find(SynonymService), 'expandKeywords').mockReturnValue(new Promise(() => {}));
  await search.performSearch('圆');
  expect(titles()).toEqual(['圆']);
});

test('a failed search says so and does not claim that nothing was found', async () => {
  await search.performSearch('没有');
  expect(search.noResults).toBe(true);
  vi.spyOn(notes, 'searchNotes').mockRejectedValueOnce(new Error('磁盘'));
  await search.performSearch('圆');
  // The error is turned into an empty answer, so performSearch does not reject; hasFailed keeps
  // that answer from passing for no results.
  expect([search.noResults, search.isSearching]).toEqual([false, false]);
  expect(navigator.snackbars.at(-1)!.message).toBe('搜索失败: 磁盘');
});

test('keeps ten searches, the last one first, and recovers from a damaged list', async () => {
  const { history } = search;
  for (let number = 0; number < 12; number++) history.add(`${number}`);
  history.add('5');
  history.remove('7');
  // Twelve searches leave 11 down to 2. Adding 5 again moves it to the front, and without 7 nine
  // remain. A new controller reads them, so they must have been stored.
  expect(open().history.queries).toEqual(['5', '11', '10', '9', '8', '6', '4', '3', '2']);
  // The first cannot be parsed, the second can but is no list.
  for (const damaged of ['{', '{"a":1}']) {
    world.find(Preferences).setString('note_search_history', damaged);
    expect(open().history.queries).toEqual([]);
  }
});

test('suggests the keywords that most notes have', async () => {
  for (const keywords of [['圆'], ['圆', '方'], ['圆', '方', '角']]) await save({ keywords });
  // Opened again after saving, as the first controller may have read the keywords before these
  // notes existed.
  search = open();
  await vi.waitFor(() => expect(search.recommendedTerms).toEqual(['圆', '方', '角']));
});

test('a score counts each place of each term', () => {
  const tags = [new TagModel({ name: '生物', category: TagCategory.subject })];
  const fields = { title: '光合作用', content: '光合与作用', keywords: ['光合作用'] };
  const note = newNote({ ...fields, tags, isFavorite: true });
  expect(calculateRelevanceScore(note, ['光合', '作用'])).toBe(43);
  expect(calculateRelevanceScore(note, ['生物'])).toBe(6);
  // The word insert belongs to the stored form and not to the text a reader sees.
  const document = { content: '[{"insert":"圆\\n"}]', format: NoteFormat.richText };
  expect(calculateRelevanceScore(newNote(document), ['insert', '圆'])).toBe(3);
  const early = newNote({ title: 'a', updateTime: new Date(2026, 0, 1) });
  expect(sortFoundNotes([early, note], { sortBy: 'date', isAscending: true, terms: [] })).toEqual([early, note]);
});
