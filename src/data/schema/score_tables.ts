/*
 * Describes, as plain data, a table for exam scores and one for target scores, both tied to a
 * subject tag. The upgrade step for files below version 12 hands the list to `createTables`, which
 * sends both tables ahead of their indexes.
 */
import type { Table } from './table';

/**
 * `createTables` skips a table that exists, so a column changed here reaches an older file only
 * through a further upgrade step. Deleting a tag takes its rows along only while SQLite enforces
 * foreign keys. `updated_at` gets its default on insertion alone.
 */
export const scoreTables: readonly Table[] = [
  {
    name: 'Score',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      subject_tag_id INTEGER NOT NULL,
      score REAL NOT NULL,
      full_score REAL NOT NULL DEFAULT 100.0,
      exam_date TEXT NOT NULL,
      exam_type INTEGER NOT NULL DEFAULT 0,
      remark TEXT,
      created_at TEXT DEFAULT CURRENT_TIMESTAMP,
      updated_at TEXT DEFAULT CURRENT_TIMESTAMP,
      FOREIGN KEY (subject_tag_id) REFERENCES Tag(id) ON DELETE CASCADE`,
    indexes: [
      { name: 'idx_score_subject_tag_id', column: 'subject_tag_id' },
      { name: 'idx_score_exam_date', column: 'exam_date' },
      { name: 'idx_score_exam_type', column: 'exam_type' },
      { name: 'idx_score_created_at', column: 'created_at' },
    ],
  },
  {
    name: 'ScoreTarget',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      subject_tag_id INTEGER NOT NULL,
      target_score REAL NOT NULL,
      full_score REAL NOT NULL DEFAULT 100.0,
      target_date TEXT NOT NULL,
      exam_type INTEGER NOT NULL DEFAULT 0,
      remark TEXT,
      is_completed INTEGER NOT NULL DEFAULT 0,
      completed_at TEXT,
      created_at TEXT DEFAULT CURRENT_TIMESTAMP,
      updated_at TEXT DEFAULT CURRENT_TIMESTAMP,
      FOREIGN KEY (subject_tag_id) REFERENCES Tag(id) ON DELETE CASCADE`,
    indexes: [
      { name: 'idx_score_target_subject_tag_id', column: 'subject_tag_id' },
      { name: 'idx_score_target_target_date', column: 'target_date' },
      { name: 'idx_score_target_exam_type', column: 'exam_type' },
      { name: 'idx_score_target_is_completed', column: 'is_completed' },
      { name: 'idx_score_target_created_at', column: 'created_at' },
    ],
  },
];
