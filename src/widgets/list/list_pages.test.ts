/*
 * Runs ListPages against a store kept in memory, where a Subject tells of the writes and plain
 * functions answer the reads. A test changes the stored records, announces that through the
 * Subject or leaves it out, and compares what the list then holds. Which reads took place matters
 * as much as the records, as do the selection and pages that shift while they are read.
 */
import { observable, runInAction } from 'mobx';
import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import type { WrittenIds } from '@/data/base_db_service';
import { ListPages } from './list_pages';
import { ListSelection } from './list_selection';

interface Word {
  readonly id: number;
  readonly text: string;
}

test('a covered list reads nothing, and once it is seen only what was written meanwhile', async () => {
  const stored = new Map<number, Word>([1, 2, 3].map((id) => [id, { id, text: `${id}` }]));
  const written = new Subject<WrittenIds>();
  const readIds = vi.fn(async () => [...stored.keys()]);
  const readRecords = vi.fn(async (ids: readonly number[]) => ids.flatMap((id) => stored.get(id) ?? []));
  const list = new ListPages<Word>({ pageLength: 10, failure: '', written, readIds, readRecords });
  const page = observable({ isOnTop: true });
  const unfollow = list.follow();
  const leave = list.catchUpWhile(() => page.isOnTop);
  const write = (id: number, text: string) => {
    stored.set(id, { id, text });
    written.next([id]);
  };
  const cover = (isCovered: boolean) =>
    runInAction(() => {
      page.isOnTop = !isCovered;
    });
  const texts = () => list.records.map(({ text }) => text).join(' ');

  await list.load('restart');
  const [first] = list.records;
  // Only id 2 becomes outdated, so 1 and 3 are taken over and `readRecords` is asked for [2]
  // alone.
  write(2, 'two');
  await vi.waitFor(() => expect(texts()).toBe('1 two 3'));

  cover(true);
  write(3, 'three');
  write(4, 'four');
  stored.delete(2);
  written.next([2]);
  // While the page is covered the reaction's value stays null, so none of these three writes
  // starts a read.
  expect(list.isLoading).toBe(false);
  cover(false);
  await vi.waitFor(() => expect(texts()).toBe('1 three four'));
  // The very same object, because id 1 was never written and so was not read again.
  expect(list.records[0]).toBe(first);
  expect(readRecords.mock.calls).toEqual([[[1, 2, 3]], [[2]], [[3, 4]]]);

  // Uncovering runs the reaction again, but `shownChanges` has caught up with `changes`, so no
  // fourth read follows.
  cover(true);
  cover(false);
  leave();
  // The list still follows the store here and counts the write, but nothing reacts to it after
  // `leave`.
  write(1, 'one');
  unfollow();
  expect(written.observed).toBe(false);
  expect(list.isLoading).toBe(false);
  expect(readIds).toHaveBeenCalledTimes(3);
});

test('a new record pushes no other one out of the list, nor out of what is selected', async () => {
  const stored = [5, 4, 3, 2, 1].map((id) => ({ id, text: `${id}` }));
  const written = new Subject<WrittenIds>();
  const inRange = ({ offset, limit }: { offset: number; limit: number }) => stored.slice(offset, offset + limit);
  const common = { pageLength: 3, failure: '', written };
  const lists = [
    new ListPages<Word>({ ...common, read: async (range) => inRange(range) }),
    new ListPages<Word>({
      ...common,
      // The ids alone decide the order; the records are looked up by id afterwards.
      readIds: async (range) => inRange(range).map(({ id }) => id),
      readRecords: async (ids) => stored.filter(({ id }) => ids.includes(id)),
    }),
  ];
  for (const list of lists) {
    list.follow();
    await list.load('restart');
    const selection = new ListSelection(() => list.records);
    selection.follow();
    selection.selectAll();
    for (const id of [6, 7]) {
      stored.unshift({ id, text: '' });
      // Null outdates every record, so none is taken over. With three loaded, six places are read,
      // and what follows the last record already shown is cut off: 6, 5, 4, 3 remain.
      written.next(null);
      await list.catchUp();
    }
    expect(list.records.map(({ id }) => id)).toEqual([7, 6, 5, 4, 3]);
    // A record that left the list even once would have lost its selection for good.
    expect(selection.ids).toEqual([5, 4, 3]);
    await list.load('more');
    expect(list.records.map(({ id }) => id)).toEqual([7, 6, 5, 4, 3, 2, 1]);
    // Both lists read the same array, so 6 and 7 must go before the second one starts.
    stored.splice(0, 2);
  }
});

test.each([
  { news: 'before the page has come', isTold: true },
  { news: 'later', isTold: false },
])(
  'a page whose places a new record has moved shows nothing twice when the store tells of it $news',
  async ({ isTold }) => {
    const stored = [5, 4, 3, 2, 1].map((id) => ({ id, text: `${id}` }));
    const written = new Subject<WrittenIds>();
    let meanwhile = () => {};
    const list = new ListPages<Word>({
      pageLength: 2,
      failure: '',
      written,
      read: async ({ offset, limit }) => {
        meanwhile();
        return stored.slice(offset, offset + limit);
      },
    });
    list.follow();
    await list.load('restart');
    meanwhile = () => {
      // Cleared first, so that the repeated read doesn't insert 6 again.
      meanwhile = () => {};
      // Places 2 and 3 now hold 4 and 3 instead of 3 and 2. Record 4 is already loaded, which
      // gives the move away even untold, and the list reads four places from the top.
      stored.unshift({ id: 6, text: '6' });
      if (isTold) written.next([6]);
    };
    await list.load('more');
    expect(list.records.map(({ id }) => id)).toEqual([6, 5, 4, 3]);
    await list.load('more');
    expect(list.records.map(({ id }) => id)).toEqual([6, 5, 4, 3, 2, 1]);
  },
);
