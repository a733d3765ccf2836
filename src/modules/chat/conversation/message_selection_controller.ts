import { makeAutoObservable } from 'mobx';
import type { ChatMessage } from '@/models/chat_message';

/** Which messages of the chat the student has picked. */
export class MessageSelectionController {
  selectionMode = false;
  readonly selectedMessageIds = new Set<string>();

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  toggleSelectionMode(): void {
    this.selectionMode = !this.selectionMode;
    if (!this.selectionMode) this.selectedMessageIds.clear();
  }

  /** Without its last message the selection mode ends. */
  toggleMessageSelection({ id }: ChatMessage): void {
    if (!this.selectedMessageIds.delete(id)) this.selectedMessageIds.add(id);
    if (this.selectedMessageIds.size === 0) this.toggleSelectionMode();
  }

  isSelected({ id }: ChatMessage): boolean {
    return this.selectedMessageIds.has(id);
  }

  enterSelectionModeWithMessage({ id }: ChatMessage): void {
    this.selectionMode = true;
    this.selectedMessageIds.add(id);
  }
}
