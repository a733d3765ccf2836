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

beforeEach(async () => {
  const world = await testWorld({ stores: true, now: new Date(2027, 0, 1), expectedErrors: /disk full/ });
  files = world.find(MemoryFiles);
  store = world.find(NoteProvider);
  service = new NoteAttachmentService(store);
});

function saveWith(...attachments: Partial<NoteAttachmentFields>[]): Promise<number | null> {
  const directAttachments = attachments.map(
    (fields) => new NoteAttachmentModel({ noteId: 0, name: 'photo.jpg', mimeType: 'image/jpeg', ...fields }),
  );
  return service.saveNoteWithAttachments(newNote({ directAttachments }));
}

test('two photos of one name and one moment are two files, read only when shown', async () => {
  const id = await saveWith({ data: new Uint8Array([1]) }, { data: new Uint8Array([2]) });
  const { directAttachments } = (await store.getNote(id!))!;
  expect(directAttachments).toMatchObject([
    { noteId: id, fileStored: true, data: null },
    { noteId: id, fileStored: true, data: null },
  ]);
  const paths = directAttachments.map((attachment) => attachment.getFullFilePath());
  expect(paths[0]).toMatch(/^documents\/note_attachments\/note_1\/[0-9a-f]{32}\.jpg$/);
  expect([...files.contents]).toEqual([
    [paths[0], new Uint8Array([1])],
    [paths[1], new Uint8Array([2])],
  ]);
  expect(await store.attachmentStorage.getAttachmentFile(directAttachments[0]!.storedPath!)).toBeInstanceOf(Blob);
  await store.deleteNote(id!);
  expect(files.contents.size).toBe(0);
});

test('a picked file is copied; what is no file leaves a row without one; a failed copy is reported', async () => {
  await files.write('temporary/a', new Uint8Array([7]));
  const id = await saveWith(
    { originalRef: 'temporary/a', name: 'scan' },
    { originalRef: 'temporary/gone' },
    { originalRef: '2f1c-message' },
  );
  const rows = await store.getNoteDirectAttachments(id!);
  expect(rows.map((row) => [row.fileStored, row.storedPath !== null])).toEqual([
    [true, true],
    [false, false],
    [false, false],
  ]);
  expect(rows[0]!.storedPath).toMatch(/^note_1\/[0-9a-f]{32}$/);

  files.write = async () => {
    throw new Error('disk full');
  };
  expect(await saveWith({ originalRef: 'temporary/a' })).toBeNull();
  expect(await store.getNoteDirectAttachments(2)).toEqual([]);
});
