import { cutText } from '@/base/text';
import { Draft } from '@/core/drafts';
import type { SelectedText } from '@/markdown_text/selected_text';
import { markdownToDelta } from '@/models/documents/markdown_to_delta';
import type { RichTextOperation } from '@/models/rich_text';
import { type DraftedDocument, documentJoins } from '@/widgets/rich_text/quill_note_editor';

interface DraftedIdea extends DraftedDocument {
  /** What the idea is about. */
  selected: SelectedText | null;
}

const namesOf = (noteId: number) => `note/${noteId}/new-idea/` as const;
export const newIdeaName = (noteId: number, { text }: SelectedText) =>
  `${namesOf(noteId)}${cutText(text, 40)}` as const;

/** A new idea about a part of a note, which is kept together with what it is about. */
export class NewIdeaDraft extends Draft<DraftedIdea> {
  readonly selected: SelectedText;

  constructor(noteId: number, selected: SelectedText) {
    super(
      newIdeaName(noteId, selected),
      { document: JSON.stringify([{ insert: '\n' }]), selected: null },
      documentJoins,
    );
    this.selected = selected;
  }

  /** Those that were begun about other parts of the note and not saved. */
  static others(noteId: number, than: SelectedText): NewIdeaDraft[] {
    return Draft.offered(namesOf(noteId)).flatMap((name) => {
      if (name === newIdeaName(noteId, than)) return [];
      const { selected } = Draft.left<DraftedIdea>(name);
      return selected ? [new NewIdeaDraft(noteId, selected)] : [];
    });
  }

  override keep(read: () => DraftedDocument): void {
    super.keep(() => {
      const { document } = read();
      return document === this.stored.document ? this.stored : { document, selected: this.selected };
    });
  }
}

/** Where no mark can lead from the note to the idea, the idea begins with the words that it is about. */
export const quotedBefore = ({ text }: SelectedText, document: readonly RichTextOperation[]) => [
  ...markdownToDelta(text.replace(/^/gm, '> ')).ops,
  ...document,
];
