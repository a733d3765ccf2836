import type { Table } from './table';

/** The ids of the drafts that were stored last. */
export const storedDraftTable: Table = { name: 'StoredDraft', definition: 'id TEXT PRIMARY KEY' };
