import type { Table } from '../schema/table';

/** The messages of all conversations with the tutor. `updated` is when one was made. */
export const messageTable: Table = {
  name: 'ChatMessage',
  definition: 'id TEXT PRIMARY KEY, origin TEXT, text TEXT, updated INTEGER',
  indexes: [{ name: 'lookup_message_updated', column: 'updated' }],
};

/**
 * `data` holds all bytes where `fileStored` is 0; otherwise the file `storedFilename` does, and `data` may keep a copy.
 * The index has all that a page reads: in a row, most of it stands behind megabytes of an old photo.
 */
export const attachmentTable: Table = {
  name: 'Attachment',
  definition: `id INTEGER PRIMARY KEY AUTOINCREMENT, messageId TEXT, type TEXT, name TEXT, mimeType TEXT, data BLOB,
    url TEXT, storedFilename TEXT, fileStored INTEGER DEFAULT 0,
    FOREIGN KEY (messageId) REFERENCES ChatMessage (id)`,
  indexes: [
    { name: 'lookup_attachment_message', column: 'messageId, type, name, mimeType, url, storedFilename, fileStored' },
  ],
};

export const chatTables = [messageTable, attachmentTable];
