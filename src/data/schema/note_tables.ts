import type { Table } from './table';

export const noteTables: readonly Table[] = [
  {
    name: 'Note',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      title TEXT NOT NULL,
      content TEXT NOT NULL,
      summary TEXT,
      keywords TEXT,
      create_time TEXT NOT NULL,
      update_time TEXT NOT NULL,
      source_message_id TEXT,
      format TEXT NOT NULL,
      is_archived INTEGER NOT NULL DEFAULT 0,
      is_favorite INTEGER NOT NULL DEFAULT 0,
      is_pinned INTEGER NOT NULL DEFAULT 0,
      is_draft INTEGER NOT NULL DEFAULT 0`,
  },
  {
    name: 'NoteAttachmentRef',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      note_id INTEGER,
      message_id TEXT NOT NULL,
      attachment_index INTEGER NOT NULL,
      create_time TEXT NOT NULL,
      FOREIGN KEY (note_id) REFERENCES Note (id) ON DELETE CASCADE`,
  },
  {
    name: 'NoteAttachment',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      noteId INTEGER NOT NULL,
      name TEXT NOT NULL,
      mimeType TEXT NOT NULL,
      storedPath TEXT,
      fileStored INTEGER NOT NULL DEFAULT 0,
      originalRef TEXT,
      createTime TEXT NOT NULL,
      FOREIGN KEY (noteId) REFERENCES Note (id) ON DELETE CASCADE`,
  },
];

/**
 * What a student reads of each note, without marks and format signs. Searches and cards read it. A text that is still to
 * be made is null: the note's content stands in for it meanwhile. When the rules for plain text change, an upgrade step
 * that sets all of them to null brings them up to date.
 */
export const noteTextTable: Table = {
  name: 'NoteText',
  definition: `
    note_id INTEGER PRIMARY KEY,
    text TEXT`,
  indexes: [{ name: 'idx_note_text_missing', column: 'note_id', where: 'text IS NULL' }],
};

export const tagTables: readonly Table[] = [
  {
    name: 'Tag',
    definition: `
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      name TEXT NOT NULL UNIQUE,
      category INTEGER NOT NULL DEFAULT 0,
      is_system INTEGER NOT NULL DEFAULT 0,
      created_at TEXT,
      updated_at TEXT,
      color TEXT`,
  },
  {
    name: 'NoteTag',
    definition: `
      note_id INTEGER,
      tag_id INTEGER,
      created_at TEXT,
      PRIMARY KEY (note_id, tag_id),
      FOREIGN KEY (note_id) REFERENCES Note (id) ON DELETE CASCADE,
      FOREIGN KEY (tag_id) REFERENCES Tag (id) ON DELETE CASCADE`,
  },
];

export const userTable: Table = {
  name: 'User',
  definition: `
    id TEXT PRIMARY KEY,
    phone TEXT NOT NULL UNIQUE,
    nickname TEXT,
    avatar TEXT,
    created_at TEXT,
    updated_at TEXT,
    last_login_at TEXT,
    is_synced INTEGER NOT NULL DEFAULT 0`,
  indexes: [
    { name: 'idx_user_phone', column: 'phone' },
    { name: 'idx_user_last_login', column: 'last_login_at' },
  ],
};
