/*
 * Describes the table in which `LocalEventStorage` keeps events before and after they are sent;
 * `synced` goes from 0 to 1.
 */
import type { Table } from './table';

/**
 * The unique `client_event_id` lets `saveEvent` skip an event that is already there. `event_date`
 * is compared as text with what `dayKey` gives, so it needs the same form.
 */
export const statisticsTable: Table = {
  name: 'statistics_events_cache',
  definition: `
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    client_event_id TEXT NOT NULL UNIQUE,
    event_type TEXT NOT NULL,
    user_id TEXT NOT NULL,
    event_date TEXT NOT NULL,
    event_data TEXT NOT NULL,
    created_at TEXT DEFAULT CURRENT_TIMESTAMP,
    synced INTEGER DEFAULT 0,
    FOREIGN KEY (user_id) REFERENCES User(id) ON DELETE CASCADE`,
  indexes: [
    { name: 'idx_statistics_user_id', column: 'user_id' },
    { name: 'idx_client_event_id', column: 'client_event_id', unique: true },
    { name: 'idx_statistics_event_type', column: 'event_type' },
    { name: 'idx_statistics_event_date', column: 'event_date' },
    { name: 'idx_statistics_synced', column: 'synced' },
    { name: 'idx_statistics_created_at', column: 'created_at' },
  ],
};
