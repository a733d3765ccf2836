/*
 * Keeps a marked text and the controller's Markdown in step, in both directions. What is typed
 * passes through change into the MarkedText and on to the controller; Markdown that comes from
 * elsewhere is noticed in follow and read into a new MarkedText. The last Markdown known to both
 * sides tells the two cases apart.
 */
import { autorun } from 'mobx';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MarkedText, type QuestionPassages } from '@/markdown_text/marked_text';
import { readQuestion } from '@/modules/supplement/questions/asked_question';
import type { NoteDetailController } from './note_detail_controller';

/** The Markdown that is being edited, apart from the signs of its marks. */
export class EditedContent {
  marked: MarkedText;
  readonly #controller: NoteDetailController;
  #markdown: string;
  #passages: QuestionPassages = new Map();

  constructor(controller: NoteDetailController) {
    this.#controller = controller;
    this.#markdown = controller.editedContent;
    this.marked = new MarkedText(this.#markdown);
    if (/q\^\d+\^/.test(this.#markdown)) void this.#readPassages(controller.note!.id!);
  }

  /** Tells the text now and whenever it changes, until the answer is called. */
  follow(show: (text: string) => void): () => void {
    return autorun(() => {
      const { editedContent } = this.#controller;
      if (editedContent !== this.#markdown) this.#read(editedContent);
      show(this.marked.text);
    });
  }

  change(text: string, cursor: number): void {
    this.marked.change(text, cursor);
    // Set before the controller is told, because follow compares it with the controller's content:
    // a difference would replace the MarkedText that has just taken the change.
    this.#markdown = this.marked.markdown;
    this.#controller.updateContent(this.#markdown);
  }

  #read(markdown: string): void {
    this.#markdown = markdown;
    this.marked = new MarkedText(markdown, this.#passages);
  }

  /**
   * The passages arrive after the first text is built, so the Markdown of that moment, with what
   * was typed meanwhile, is read again with them.
   */
  async #readPassages(noteId: number): Promise<void> {
    const questions = await registry.find(NoteSupplementProvider).getNoteQuestions(noteId);
    this.#passages = new Map(questions.map(({ id, question }) => [String(id), readQuestion(question).passage]));
    this.#read(this.#markdown);
  }
}
