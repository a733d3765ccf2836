import { makeObservable, observableRef, runInAction } from 'mobx';
import { navigator } from '@/core/navigator';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import type { SelectedText } from '@/markdown_text/selected_text';
import { copyPassage } from './copy_passage';
import { followSelection } from './follow_selection';
import { findScreen, IdeaScreens, PassageFlashcards, PassageQuestions } from './note_screens';

type OfferedOperation = MarkdownOperation.question | MarkdownOperation.flashcard | MarkdownOperation.idea;

/** What is selected in the text of a note, and what can be done with it. */
export class CustomTextSelectionControls {
  /** Null from the moment in which the selection changes until the new one has settled. */
  selected: SelectedText | null = null;
  readonly #read: () => SelectedText | null;

  /** `read` gives what is selected in the note's text right now. */
  constructor(
    readonly noteId: number,
    read: () => SelectedText | null,
  ) {
    this.#read = read;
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

  async perform(operation: OfferedOperation): Promise<void> {
    const selected = this.#take();
    if (!selected) return;
    if (operation === MarkdownOperation.question) {
      await findScreen(PassageQuestions)?.ask(this.noteId, selected);
    } else if (operation === MarkdownOperation.idea) {
      await findScreen(IdeaScreens)?.write(this.noteId, selected);
    } else if (this.noteId > 0) {
      await findScreen(PassageFlashcards)?.make(this.noteId, selected.text);
    } else {
      navigator.snackbar('提示', '请先保存笔记，然后再创建题卡', { position: 'bottom', duration: 2000 });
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
