/*
 * Keeps the picked messages and the selection mode for the whole chat by passing everything on to
 * one `ListSelection`. Views read the mode and the picks here and change them through the toggles.
 * The selection also ends when the student leaves, for which `onInit` has to run first.
 */
import { makeAutoObservable } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { registry } from '@/core/registry';
import type { ChatMessage } from '@/models/chat_message';
import { ListSelection } from '@/widgets/list/list_selection';
import { ChatConversation } from './chat_conversation';

const messagesOfChat = (): readonly ChatMessage[] => registry.find(ChatConversation).messages;

/** Which messages of the chat the student has picked. */
export class MessageSelectionController {
  static readonly lives = 'always';
  readonly #selection: ListSelection<ChatMessage>;
  readonly #cleanups = new Cleanups();

  constructor(messages = messagesOfChat) {
    this.#selection = new ListSelection(messages);
    // Bound methods can be handed over as event handlers, as `LlmChatView` does with
    // `toggleSelectionMode`. `isSelected` is left out, so it is neither an action nor bound and
    // must be called on the controller.
    makeAutoObservable(this, { isSelected: false }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.#selection.follow());
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, () => this.#selection.end()));
  }

  onClose(): void {
    this.#cleanups.run();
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
    // Toggling the first message also begins the mode. The check keeps a second call from
    // unpicking it.
    if (!this.isSelected(message)) this.#selection.toggle(message);
  }
}
