import type { Table } from './table';

/**
 * Indexes that the schema's versions never had, and without which a student with thousands of notes waits for whole
 * tables to be read: the lists in their order, and what belongs to one note, card or tag. They change no result, so
 * they are made in any file that lacks them, whatever its version. One that changes takes a new name: what is no longer
 * named here goes.
 */
export const lookupIndexes: readonly Required<Pick<Table, 'name' | 'indexes'>>[] = [
  {
    name: 'Note',
    indexes: [
      { name: 'lookup_note_update_time', column: 'is_draft, is_pinned, update_time' },
      { name: 'lookup_note_create_time', column: 'is_draft, is_pinned, create_time' },
      // Holds what a search reads first, so that it doesn't go through the texts of all notes for their titles.
      { name: 'lookup_note_labels', column: 'is_draft, update_time, title, keywords' },
    ],
  },
  { name: 'NoteTag', indexes: [{ name: 'lookup_note_tag_tag', column: 'tag_id, note_id' }] },
  { name: 'NoteAttachmentRef', indexes: [{ name: 'lookup_attachment_ref_note', column: 'note_id' }] },
  { name: 'NoteAttachment', indexes: [{ name: 'lookup_attachment_note', column: 'noteId' }] },
  {
    name: 'Flashcard',
    indexes: [
      { name: 'lookup_flashcard_note', column: 'note_id' },
      { name: 'lookup_flashcard_subject', column: 'subject_tag_id' },
      { name: 'lookup_flashcard_library', column: 'type, subject_tag_id, update_time DESC' },
      { name: 'lookup_flashcard_mistake', column: 'is_in_mistake_book, update_time DESC' },
      { name: 'lookup_flashcard_create_time', column: 'create_time' },
      { name: 'lookup_flashcard_mistake_date', column: 'is_in_mistake_book, last_mistake_date' },
    ],
  },
  {
    name: 'FlashcardMemoryHealth',
    indexes: [{ name: 'lookup_flashcard_health_next', column: 'next_review_time' }],
  },
  { name: 'MistakeBook', indexes: [{ name: 'lookup_mistake_flashcard', column: 'flashcard_id' }] },
  {
    name: 'FlashcardAnalysis',
    indexes: [
      { name: 'lookup_analysis_flashcard', column: 'flashcard_id' },
      { name: 'lookup_analysis_note', column: 'note_id' },
    ],
  },
  { name: 'Question', indexes: [{ name: 'lookup_question_newest', column: 'note_id, create_time' }] },
  { name: 'Inspiration', indexes: [{ name: 'lookup_inspiration_newest', column: 'note_id, update_time' }] },
  { name: 'ImageContent', indexes: [{ name: 'lookup_image_content_note', column: 'note_id' }] },
];
