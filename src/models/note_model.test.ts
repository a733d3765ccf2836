/*
 * Checks how notes and tags are read from stored rows, what is written back, and which values are
 * refused or replaced by a default. Most note cases vary one shared row, so a failure points to
 * the field that was changed.
 */
import { expect, test } from 'vitest';
import { NoteFormat, NoteModel } from './note_model';
import { TagCategory, TagModel } from './tag_model';

const time = new Date(2027, 0, 2, 3, 4, 5, 6);
const row = {
  id: 7,
  title: '导数',
  content: 'x',
  summary: null,
  keywords: null,
  create_time: '2027-01-02T03:04:05.006123',
  update_time: '2027-01-02T03:04:05.006',
  source_message_id: null,
  format: 'NoteFormat.markdown',
  is_archived: 0,
  is_favorite: 1,
  is_pinned: null,
  is_draft: null,
};

// Microseconds are lost on reading, since a `Date` holds milliseconds: .006123 is written back as
// .006. Flags that were null come back as 0, and the backslash and quote in a keyword are escaped
// as JSON.
test('a row becomes a note and goes back as it was written', () => {
  const note = NoteModel.fromMap(row);
  expect(note).toMatchObject({ id: 7, keywords: [], createTime: time, isFavorite: true, isPinned: false });
  expect(note.format).toBe(NoteFormat.markdown);
  expect(note.copyWith({ keywords: ['函数', '\\frac"'] }).toMap()).toEqual({
    ...row,
    keywords: '["函数","\\\\frac\\""]',
    create_time: row.update_time,
    is_pinned: 0,
    is_draft: 0,
  });
});

// A name without its prefix, or one that is unknown, falls back to plain text instead of throwing.
test.each([
  ['markdown', NoteFormat.plainText],
  ['NoteFormat.other', NoteFormat.plainText],
  ['NoteFormat.richText', NoteFormat.richText],
])('the stored format %s reads as %s', (format, expected) => {
  expect(NoteModel.fromMap({ ...row, format }).format).toBe(expected);
});

// Unlike `is_pinned` and `is_draft`, `is_archived` may not be null.
test.each([{ title: null }, { create_time: 'gestern' }, { is_archived: null }])('a row with %o is refused', (fault) => {
  expect(() => NoteModel.fromMap({ ...row, ...fault })).toThrow();
});

test('a copy keeps what is not given, and only null clears', () => {
  const note = new NoteModel({ title: 'a', content: 'b', summary: 's', createTime: time, updateTime: time });
  expect(note.copyWith({ summary: undefined, isPinned: true })).toMatchObject({ summary: 's', isPinned: true });
  expect(note.copyWith({ summary: null }).summary).toBeNull();
});

// A category is read from the numbers 1 and 2 or a name in any letter case, but not from the text
// '1'. A flag does accept that text, while 2 and 'yes' leave it off.
test('tags read the forms that rows and maps hold', () => {
  const { subject, mastery, custom } = TagCategory;
  const categories = [1, 'Subject', 2, 'MASTERY', 0, 3, '1', null].map(
    (category) => TagModel.fromMap({ name: 'a', category }).category,
  );
  expect(categories).toEqual([subject, subject, mastery, mastery, custom, custom, custom, custom]);
  const flags = [true, 1, 'TRUE', '1', 0, 2, 'yes', null].map(
    (is_system) => TagModel.fromMap({ name: 'a', is_system }).isSystem,
  );
  expect(flags).toEqual([true, true, true, true, false, false, false, false]);
});
