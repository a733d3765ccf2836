import Embed from 'quill/blots/embed.js';
import Quill, { type Range } from 'quill/core.js';
import Uploader from 'quill/modules/uploader.js';
import Delta from 'quill-delta';
import { readData } from '../paste/pasted_data';
import { documentIndexAt } from './document_places';

/** Takes the place of the editor's module for dropped files, which lets no text be dragged. */
export class DraggedText extends Uploader {
  /** What is being dragged out of this document. */
  #dragged: Range | null = null;

  constructor(quill: Quill, options: ConstructorParameters<typeof Uploader>[1]) {
    super(quill, options);
    const { root } = quill;
    // The editor itself refuses every drag that begins in it.
    root.addEventListener('dragstart', (event) => this.#start(event), { capture: true });
    root.addEventListener('dragend', () => this.#takeDragged());
    // By itself the browser drops nothing on a formula.
    root.addEventListener('dragover', (event) => {
      if (quill.isEnabled() && Quill.find(event.target as Node, true) instanceof Embed) event.preventDefault();
    });
    root.addEventListener('drop', (event) => this.#drop(event), { capture: true });
    root.addEventListener('beforeinput', (event) => {
      // The text has been dropped elsewhere on the page.
      if (event.inputType !== 'deleteByDrag') return;
      event.preventDefault();
      const dragged = this.#takeDragged();
      if (dragged) quill.deleteText(dragged, 'user');
    });
  }

  #start(event: DragEvent): void {
    const range = this.quill.getSelection();
    if (!range?.length) return;
    event.stopImmediatePropagation();
    this.#dragged = range;
    // Other fields get the formulas as text. What the browser has made of them is of no use to anybody.
    event.dataTransfer!.clearData();
    event.dataTransfer!.setData('text/plain', this.quill.clipboard.onCopy(range, false).text);
  }

  /** Each drag moves its text once. Its end isn't announced when the dragged element has gone with the move. */
  #takeDragged(): Range | null {
    const dragged = this.#dragged;
    this.#dragged = null;
    return dragged;
  }

  #drop(event: DragEvent): void {
    event.preventDefault();
    event.stopImmediatePropagation();
    const { quill } = this;
    const dragged = this.#takeDragged();
    if (!quill.isEnabled()) return;
    const index = documentIndexAt(quill, event.clientX, event.clientY);
    quill.focus();
    if (dragged) {
      this.#move(dragged, index, event.ctrlKey);
      return;
    }
    const data = readData(event.dataTransfer!);
    quill.setSelection(index, 0, 'silent');
    if (data) quill.clipboard.onPaste({ index, length: 0 }, data);
  }

  /** Nothing of the document is lost on the way, and it is one step to undo. */
  #move({ index, length }: Range, target: number, isCopied: boolean): void {
    if (target >= index && target <= index + length) return;
    const { quill } = this;
    const isBefore = target < index;
    const inserted = new Delta().retain(target).concat(quill.getContents(index, length));
    const removed = new Delta().retain(isBefore ? index + length : index).delete(length);
    quill.history.cutoff();
    quill.updateContents(isCopied ? inserted : inserted.compose(removed), 'user');
    quill.history.cutoff();
    quill.setSelection(isCopied || isBefore ? target : target - length, length, 'user');
  }
}
