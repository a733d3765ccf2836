import { makeAutoObservable } from 'mobx';
import type { ChatMessage } from '@/models/chat_message';
import { ListSelection } from '@/widgets/list/list_selection';

/** Which messages of the chat the student has picked. */
export class MessageSelectionController {
  readonly #selection: ListSelection<ChatMessage>;
  #end = () => {};

  constructor(messages: () => readonly ChatMessage[]) {
    this.#selection = new ListSelection(messages);
    makeAutoObservable(this, { isSelected: false }, { autoBind: true });
  }

  onInit(): void {
    this.#end = this.#selection.follow();
  }

  onClose(): void {
    this.#end();
  }

  get selectionMode(): boolean {
    return this.#selection.isSelecting;
  }

  get selectedMessages(): readonly ChatMessage[] {
    return this.#selection.records;
  }

  toggleSelectionMode(): void {
    if (this.selectionMode) this.#selection.end();
    else this.#selection.start();
  }

  /** Without its last message the selection mode ends. */
  toggleMessageSelection(message: ChatMessage): void {
    this.#selection.toggle(message);
    if (this.#selection.isEmpty) this.#selection.end();
  }

  isSelected(message: ChatMessage): boolean {
    return this.#selection.has(message);
  }

  enterSelectionModeWithMessage(message: ChatMessage): void {
    if (!this.isSelected(message)) this.#selection.toggle(message);
  }
}
