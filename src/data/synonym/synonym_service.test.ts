/*
 * Runs the synonym service against the word list that the build script makes, on databases in
 * memory. The list is built once and shared, while each test begins with a factory and an opened
 * service of its own. The first tests look words up, widen keywords and count searches; the later
 * ones make services by hand to see a copy fail, a damaged file replaced and a list arrive late.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DatabaseFactory } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { testWorld } from '@/testing/test_world';
import { buildSynonyms } from '../../../scripts/build_synonyms.mjs';
import { expandInTime } from './expand_in_time';
import { SynonymService } from './synonym_service';

const wordList: Promise<Uint8Array> = buildSynonyms();
let factory: DatabaseFactory;
let service: SynonymService;

beforeEach(async () => {
  // Two tests provoke these errors on purpose, by a rejected reading and by a damaged file.
  await testWorld({ expectedErrors: /offline|not a database/ });
  factory = createMemoryDatabaseFactory();
  service = await new SynonymService(factory, () => wordList).init();
});

test('a word brings its core word and the others of the same meaning', async () => {
  const pythagoras = ['勾股定理', '毕达哥拉斯定理', '商高定理', '勾三股四弦五', 'Pythagorean'];
  expect(await service.getAllRelatedWords('勾股定理')).toEqual(pythagoras);
  // Asked by a synonym, the service puts that word in front and drops its second occurrence; the
  // rest keep their order.
  expect(await service.getAllRelatedWords('商高定理')).toEqual([
    '商高定理',
    ...pythagoras.filter((word) => word !== '商高定理'),
  ]);
  expect(await service.findCoreWord('nacl')).toBe('氯化钠');
  expect(await service.getAllRelatedWords('李白')).toContain('青莲居士');
  expect(await service.getAllRelatedWords('没有的词')).toEqual(['没有的词']);
  expect(await service.getSynonyms('没有的词')).toEqual([]);
});

test('keywords stay in front, and single characters keep others from being widened', async () => {
  // Pairs of keywords and result. Repeated keywords stay repeated, and words that two keywords
  // share are added once. 数 stops the widening of single characters, itself included, but 质数 has
  // two and is still widened; beside 酶 the x is left alone for the same reason.
  const cases: [string[], string[]][] = [
    [[], []],
    [
      ['没有的词', '没有的词'],
      ['没有的词', '没有的词'],
    ],
    [
      ['中垂线', '质数', '素数'],
      ['中垂线', '质数', '素数', '垂直平分线', 'perpendicular bisector', 'prime number'],
    ],
    [
      ['数', '质数'],
      ['数', '质数', '素数', 'prime number'],
    ],
    [
      ['酶', 'enzyme'],
      ['酶', 'enzyme', '生物催化剂'],
    ],
    [
      ['酶', 'x'],
      ['酶', 'x'],
    ],
  ];
  for (const [keywords, expected] of cases) expect(await service.expandKeywords(keywords)).toEqual(expected);
});

test('what is searched more comes first, also after the next start', async () => {
  const before = await service.getSynonyms('史记');
  const last = before.at(-1)!;
  await service.incrementWordFrequency(last);
  // A word without a core returns before any count is changed.
  await service.incrementWordFrequency('没有的词');
  const after = [last, ...before.slice(0, -1)];
  expect(await service.getSynonyms('史记')).toEqual(after);
  service.onClose();
  const reads: string[] = [];
  // The same factory already holds the file, so the reader must not be called again.
  const next = await new SynonymService(factory, async () => {
    reads.push('again');
    return wordList;
  }).init();
  expect(reads).toEqual([]);
  // Counting a core word leaves the counts of its synonyms as they are, so their order must not
  // change.
  await next.incrementWordFrequency('史记');
  expect(await next.getSynonyms('史记')).toEqual(after);
});

test('a copy that fails leaves nothing behind, and the next start tries again', async () => {
  const fresh = createMemoryDatabaseFactory();
  const failing = new SynonymService(fresh, () => Promise.reject(new Error('offline')));
  await expect(failing.init()).rejects.toThrow('offline');
  expect(await fresh.exists('synonyms.db')).toBe(false);
  // The lookup tries to open once more, fails again and falls back to the keyword alone instead of
  // throwing.
  expect(await failing.expandKeywords(['函数'])).toEqual(['函数']);
  const next = await new SynonymService(fresh, () => wordList).init();
  expect(await next.expandKeywords(['函数'])).toEqual(['函数', 'function']);
});

test('a damaged word list is copied anew', async () => {
  const another = createMemoryDatabaseFactory();
  // The file exists, so the first copy is skipped and the damage shows when it is opened or read.
  await another.importBytes('synonyms.db', new Uint8Array(8192).fill(7));
  const repaired = await new SynonymService(another, () => wordList).init();
  expect(await repaired.findCoreWord('nacl')).toBe('氯化钠');
});

test('only the first search waits for a word list that does not come', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let bring = (_: Uint8Array) => {};
  const late = new Promise<Uint8Array>((resolve) => {
    bring = resolve;
  });
  const synonyms = new SynonymService(createMemoryDatabaseFactory(), () => late);
  const first = expandInTime(synonyms, ['函数']);
  // Matches the patience of `expandInTime`, which gets as far as `atMost` without an await.
  vi.advanceTimersByTime(1000);
  expect(await first).toEqual(['函数']);
  // The clock stands still here, so this call would hang if it waited too.
  expect(await expandInTime(synonyms, ['函数'])).toEqual(['函数']);
  bring(await wordList);
  // Joins the opening that the first search began, after which the list no longer counts as
  // missing.
  await synonyms.init();
  expect(await expandInTime(synonyms, ['函数'])).toEqual(['函数', 'function']);
});
