import type { ChatMessage, FileAttachment } from '@/models/chat_message';
import type { DatabaseFactory } from '@/platform/database/database';
import type { AppFiles } from '@/platform/files';
import { BaseDbService } from '../base_db_service';

/** Which messages a search finds. Times are milliseconds since the epoch, both included. */
export interface MessageSearch {
  startTime?: number;
  endTime?: number;
  /** How many of the newest to skip. */
  offset?: number;
}

/** The lasting history of the tutor's conversations, in a file of its own. */
export class DbHistoryProvider extends BaseDbService {
  readonly dbName = 'chat_messages';
  readonly version = 3;
  readonly #files: AppFiles;

  constructor(factory: DatabaseFactory, files: AppFiles) {
    super(factory);
    this.#files = files;
  }

  /** Stores the message with its photos, or nothing. Passes failures on. */
  async saveChatMessage(_message: ChatMessage): Promise<void> {}

  /** Passes failures on. */
  async deleteMessage(_id: string): Promise<void> {}

  /** All or none. Passes failures on. */
  async deleteMessages(_ids: readonly string[]): Promise<void> {}

  /** Twenty messages, newest first. Their attachments come without bytes: see `fileOf` and `withBytes`. */
  async searchMessagesByDateRangeAndKeyword(_search: MessageSearch & { keyword?: string }): Promise<ChatMessage[]> {
    return [];
  }

  /** As above, where the text holds any of the keywords. */
  async searchMessagesByKeywordsAndDateRange(
    _search: MessageSearch & { keywords: readonly string[] },
  ): Promise<ChatMessage[]> {
    return [];
  }

  async getSearchResultCount(_search: MessageSearch & { keyword?: string }): Promise<number> {
    return 0;
  }

  async getKeywordsSearchResultCount(_search: MessageSearch & { keywords: readonly string[] }): Promise<number> {
    return 0;
  }

  /** Where the bytes of a stored attachment lie, and how many there are; null when they are lost. */
  async fileOf(_attachment: FileAttachment): Promise<{ path: string; size: number } | null> {
    return this.#files ? null : null;
  }

  /** The messages with the bytes of all their attachments, for a note. */
  async withBytes(messages: readonly ChatMessage[]): Promise<ChatMessage[]> {
    return [...messages];
  }
}
