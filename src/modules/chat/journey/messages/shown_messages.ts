import type { ChatMessage } from '@/models/chat_message';

/** What the list shows and asks for: the controller of the learning journey has it all. Everything is observable. */
export interface ShownMessages {
  /** Another array after every change. */
  readonly searchResults: readonly ChatMessage[];
  /** Whether these are the messages that were asked for last; until then the ones before stay on the screen. */
  readonly isCurrent: boolean;
  readonly isSearching: boolean;
  readonly hasMore: boolean;
  /** Why the messages can't be read. The list tells it and offers to try again. */
  readonly failure: string | null;
  /** Grows with every list that is to be read from its top. */
  readonly listBeginnings: number;
  readonly searchKeyword: string;
  /** The words to be marked. */
  readonly expandedKeywords: readonly string[];
  readonly selectionMode: boolean;
  readonly selectedMessageIds: ReadonlySet<string>;
  performSearch(options: { loadMore: true }): Promise<void>;
  retry(): Promise<void>;
  /** The first that is picked begins the selection mode. */
  handleSearchMessageSelected(id: string, selected: boolean): void;
}

/** What a message's menu does; picking it is up to the list. */
export interface MessageActions {
  onCopyText: (text: string) => void;
  /** The student has agreed to it. */
  onDeleteMessage: (message: ChatMessage) => void;
  onAddToNote: (message: ChatMessage) => void;
}
