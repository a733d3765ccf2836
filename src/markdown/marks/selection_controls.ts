import { makeObservable, observableRef, runInAction } from 'mobx';
import { navigator } from '@/core/navigator';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import type { Passage, SelectedText } from '@/markdown_text/selected_text';
import { copyPassage } from './copy_passage';
import { followSelection } from './follow_selection';
import { findScreen, IdeaScreens, PassageFlashcards, PassageQuestions } from './note_screens';

type WriteMark = (passage: Passage, operation: MarkdownOperation) => Promise<void>;

/** What is selected in the text of a note, and what can be done with it. */
export class CustomTextSelectionControls {
  /** Null from the moment in which the selection changes until the new one has settled. */
  selected: SelectedText | null = null;
  readonly #read: () => SelectedText | null;
  readonly #writeMark: WriteMark | undefined;

  /** `read` gives what is selected in the note's text right now. */
  constructor(
    readonly noteId: number,
    read: () => SelectedText | null,
    writeMark?: WriteMark,
  ) {
    this.#read = read;
    this.#writeMark = writeMark;
    makeObservable(this, { selected: observableRef });
  }

  /** Follows the selection until the answer is called. */
  follow(): () => void {
    return followSelection(
      () => this.#select(null),
      () => this.#select(this.#read()),
    );
  }

  async copy(): Promise<void> {
    const selected = this.#take();
    if (selected) await copyPassage(selected.text);
  }

  /** Does what a button for this kind of mark does. The toolbar has those for questions, flashcards and ideas. */
  async perform(operation: MarkdownOperation): Promise<void> {
    const selected = this.#take();
    if (!selected) return;
    const { text, passage } = selected;
    if (operation === MarkdownOperation.question) {
      await findScreen(PassageQuestions)?.ask(this.noteId, selected);
    } else if (operation === MarkdownOperation.idea) {
      await findScreen(IdeaScreens)?.write(this.noteId, selected);
    } else if (operation === MarkdownOperation.flashcard) {
      if (this.noteId > 0) await findScreen(PassageFlashcards)?.make(this.noteId, text);
      else tell('请先保存笔记，然后再创建题卡');
    } else if (!passage || !this.#writeMark) {
      tell('选中的内容不能做标记');
    } else {
      await this.#writeMark(passage, operation);
    }
  }

  /** Every action ends the selection, so that none can act on it a second time. */
  #take(): SelectedText | null {
    const { selected } = this;
    document.getSelection()?.removeAllRanges();
    this.#select(null);
    return selected;
  }

  #select(selected: SelectedText | null): void {
    runInAction(() => {
      this.selected = selected;
    });
  }
}

const tell = (message: string) => navigator.snackbar('提示', message, { position: 'bottom', duration: 2000 });
