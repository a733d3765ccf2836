/*
 * Saves notes with attachments through the service into a store whose files lie in memory, then
 * compares the stored rows with those files. Every test begins with stores of its own from
 * `beforeEach`. `saveWith` returns the note's id and leaves the number of failed attachments in
 * `lost`, which therefore speaks only of the latest save.
 */
import { beforeEach, expect, test } from 'vitest';
import { type NoteAttachmentFields, NoteAttachmentModel } from '@/models/note_attachment_model';
import { MemoryFiles } from '@/platform/files';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteAttachmentService } from './note_attachment_service';
import { NoteProvider } from './note_provider';

let files: MemoryFiles;
let store: NoteProvider;
let service: NoteAttachmentService;
let lost: number;

beforeEach(async () => {
  const world = await testWorld({ stores: true, now: new Date(2027, 0, 1), expectedErrors: /disk full/ });
  files = world.find(MemoryFiles);
  store = world.find(NoteProvider);
  service = new NoteAttachmentService(store);
});

async function saveWith(...attachments: Partial<NoteAttachmentFields>[]): Promise<number> {
  // The 0 is not what gets stored: the service copies each attachment with the id that the saved
  // note was given.
  const directAttachments = attachments.map(
    (fields) => new NoteAttachmentModel({ noteId: 0, name: 'photo.jpg', mimeType: 'image/jpeg', ...fields }),
  );
  const { noteId, failures } = await service.saveNoteWithAttachments(newNote({ directAttachments }));
  lost = failures.length;
  return noteId;
}

test('two photos of one name and one moment are two files, read only when shown', async () => {
  const id = await saveWith({ data: new Uint8Array([1]) }, { data: new Uint8Array([2]) });
  const { directAttachments } = (await store.getNote(id))!;
  expect(directAttachments).toMatchObject([
    { noteId: id, fileStored: true, data: null },
    { noteId: id, fileStored: true, data: null },
  ]);
  // Both names hash the same bare name, so only the millisecond tells them apart; the storage
  // moves on by at least one for each new path.
  const paths = directAttachments.map((attachment) => attachment.getFullFilePath());
  expect(paths[0]).toMatch(/^documents\/note_attachments\/note_1\/[0-9a-f]{32}\.jpg$/);
  expect([...files.contents]).toEqual([
    [paths[0], new Uint8Array([1])],
    [paths[1], new Uint8Array([2])],
  ]);
  expect(await store.attachmentStorage.getAttachmentFile(directAttachments[0]!.storedPath!)).toBeInstanceOf(Blob);
  await store.deleteNote(id);
  expect(files.contents.size).toBe(0);
});

test('a picked file is copied; what is no file leaves a row without one; what does not fit costs no more than itself', async () => {
  await files.write('temporary/a', new Uint8Array([7]));
  const id = await saveWith(
    { originalRef: 'temporary/a', name: 'scan' },
    { originalRef: 'temporary/gone' },
    { originalRef: '2f1c-message' },
  );
  // The second source has the form of a path but no file behind it, the third not even the form.
  // Both give null for the stored path, which counts as no failure.
  const rows = await store.getNoteDirectAttachments(id);
  expect(rows.map((row) => [row.fileStored, row.storedPath !== null])).toEqual([
    [true, true],
    [false, false],
    [false, false],
  ]);
  expect(rows[0]!.storedPath).toMatch(/^note_1\/[0-9a-f]{32}$/);

  const { write } = files;
  // Two bytes fail, one byte passes. Bytes are written before their row, so the failed attachment
  // leaves no row behind.
  files.write = async (path, bytes) => {
    if (bytes.length > 1) throw new Error('disk full');
    await write.call(files, path, bytes);
  };
  const kept = await saveWith({ data: new Uint8Array(2) }, { data: new Uint8Array(1) });
  expect(lost).toBe(1);
  expect(await store.getNoteDirectAttachments(kept)).toHaveLength(1);
});
