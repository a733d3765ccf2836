/*
 * Models a chat message with its attachments, and turns both into plain maps and back.
 * `ChatMessage.fromJson` hands each attachment map to `Attachment.fromJson`, where the "type" key
 * picks the subclass; the `toJson` of each concrete class writes that key, so the two sides must
 * agree. A picked file gets its class from its MIME type, which comes from the file or else from
 * its name. New attachments or storage details make a copy, but a message's text grows in place
 * through `append`.
 */
import mime from 'mime/lite';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readMember, readText, type ValueMap } from './map_values';
import { Uint8ListConverter } from './uint8_list_converter';

/** Who wrote a message. */
export enum MessageOrigin {
  /**
   * These values are what gets stored, and `readMember` refuses others, so changing one makes
   * older messages unreadable.
   */
  user = 'user',
  system = 'system',
  llm = 'llm',
}

const unknownType = 'application/octet-stream';

/** The leading slash keeps a name without extension from being taken for one. */
const typeByName = (name: string) => mime.getType(`/${name}`) ?? unknownType;

/**
 * MIME types ignore case. The type itself is kept as it was written.
 */
const isImageType = (mimeType: string) => mimeType.toLowerCase().startsWith('image/');

const bytesOf = async (file: File) => new Uint8Array(await file.arrayBuffer());

interface AttachmentFields {
  name: string;
  /** Empty until the chat history stores the message. */
  messageId?: string;
  id?: string | null;
  /** The file that holds the bytes once they have left the database. */
  storedFilename?: string | null;
  fileStored?: boolean;
}

export abstract class Attachment {
  readonly name: string;
  readonly messageId: string;
  readonly id: string | null;
  readonly storedFilename: string | null;
  readonly fileStored: boolean;

  /**
   * Missing values become '', null or false here, so a record read back from its map equals the
   * one that was written.
   */
  constructor(fields: AttachmentFields) {
    this.name = fields.name;
    this.messageId = fields.messageId ?? '';
    this.id = fields.id ?? null;
    this.storedFilename = fields.storedFilename ?? null;
    this.fileStored = fields.fileStored ?? false;
  }

  /** Reads a map of any kind. An unknown "type" is taken, and written into the map, as "file". */
  static fromJson(map: Record<string, unknown>): Attachment {
    // The flag may be `true`, as `toJson` writes it, or the number 1; anything else counts as
    // false.
    const fields = {
      name: readText(map, 'name'),
      messageId: optional(map, 'messageId', readText) ?? '',
      id: optional(map, 'id', readText),
      storedFilename: optional(map, 'storedFilename', readText),
      fileStored: map.fileStored === true || map.fileStored === 1,
    };
    // Links leave before the MIME type and the bytes are read, since their maps have neither. Text
    // that is no absolute URL makes `new URL` throw.
    if (map.type === 'link') return new LinkAttachment({ ...fields, url: new URL(readText(map, 'url')) });
    const file = { ...fields, mimeType: readText(map, 'mimeType'), data: Uint8ListConverter.fromJson(map.data) };
    if (map.type === 'image') return new ImageFileAttachment(file);
    // A "video" keeps its bytes and MIME type as a plain file. The map is changed as well, so
    // reading it again logs nothing.
    if (map.type !== 'file') {
      log(`未知附件类型: ${map.type}, 尝试作为文件处理`);
      map.type = 'file';
    }
    return new FileAttachment(file);
  }

  abstract toJson(): Record<string, unknown>;

  /**
   * Leaves "type" out, so that each kind adds its own; without that key `fromJson` could not tell
   * a link or an image.
   */
  protected fieldsToJson() {
    return {
      name: this.name,
      messageId: this.messageId,
      id: this.id,
      storedFilename: this.storedFilename,
      fileStored: this.fileStored,
    };
  }
}

interface FileAttachmentFields extends AttachmentFields {
  mimeType: string;
  data: Uint8Array;
}

export class FileAttachment extends Attachment {
  readonly mimeType: string;
  readonly data: Uint8Array;

  constructor(fields: FileAttachmentFields) {
    super(fields);
    this.mimeType = fields.mimeType;
    this.data = fields.data;
  }

  /** An image becomes an `ImageFileAttachment`, whatever case its type is written in. */
  static async fromFile(file: File): Promise<FileAttachment> {
    // A file whose type the browser can't tell has '' there, hence `||` and not `??`.
    return FileAttachment.fileOrImage(await bytesOf(file), file.type || typeByName(file.name), file.name);
  }

  /**
   * The type alone decides: "Image/PNG" gives an image, "application/pdf" a plain file. The
   * constructors don't check the type, so go through here when the kind isn't known beforehand.
   */
  static fileOrImage(data: Uint8Array, mimeType: string, name: string): FileAttachment {
    const fields = { data, mimeType, name };
    return isImageType(mimeType) ? new ImageFileAttachment(fields) : new FileAttachment(fields);
  }

  copyWithStorageInfo(storedFilename: string): FileAttachment {
    // The spread brings the id, the message and the bytes along. The new values must follow it, or
    // the old ones would win.
    return new FileAttachment({ ...this, storedFilename, fileStored: true });
  }

  override toJson(): Record<string, unknown> {
    // The array itself goes in, neither copied nor encoded, so a change to the map's bytes reaches
    // the attachment, too.
    return { ...this.fieldsToJson(), mimeType: this.mimeType, data: this.data, type: 'file' };
  }
}

export class ImageFileAttachment extends FileAttachment {
  /** Refuses what is no image before reading it. */
  static override async fromFile(file: File): Promise<ImageFileAttachment> {
    const mimeType = file.type || typeByName(file.name);
    if (!isImageType(mimeType)) throw new Error(`Not an image: ${mimeType}`);
    return new ImageFileAttachment({ data: await bytesOf(file), mimeType, name: file.name });
  }

  override copyWithStorageInfo(storedFilename: string): ImageFileAttachment {
    // The inherited method would return a plain file, which `toJson` would then write as "file".
    return new ImageFileAttachment({ ...this, storedFilename, fileStored: true });
  }

  override toJson(): Record<string, unknown> {
    // "type" must follow the spread, which brings "file" with it.
    return { ...super.toJson(), type: 'image' };
  }
}

export class LinkAttachment extends Attachment {
  readonly url: URL;
  /** Always told from the address, never stored. */
  readonly mimeType: string;

  constructor(fields: AttachmentFields & { url: URL }) {
    super(fields);
    this.url = fields.url;
    // The path has no query or fragment: an address ending in "/p/b.jpg?x=1" gives image/jpeg. A
    // path without a known extension gives the unknown type.
    this.mimeType = typeByName(fields.url.pathname);
  }

  override toJson(): Record<string, unknown> {
    return { ...this.fieldsToJson(), url: this.url.href, type: 'link' };
  }
}

interface ChatMessageFields {
  id: string;
  updated: number;
  origin: MessageOrigin;
  text: string | null;
  attachments: readonly Attachment[];
}

export class ChatMessage {
  readonly id: string;
  /** Milliseconds since the epoch at which the message was made. */
  readonly updated: number;
  readonly origin: MessageOrigin;
  /** None for an answer that has received nothing yet. */
  text: string | null;
  readonly attachments: readonly Attachment[];

  constructor(fields: ChatMessageFields) {
    this.id = fields.id;
    this.updated = fields.updated;
    this.origin = fields.origin;
    this.text = fields.text;
    this.attachments = fields.attachments;
  }

  static user(text: string, attachments: readonly Attachment[]): ChatMessage {
    return ChatMessage.#create(MessageOrigin.user, text, attachments);
  }

  /** The empty answer that streamed text is appended to. */
  static llm(): ChatMessage {
    // Null, unlike '', says that nothing has come yet; the first `append` turns it into text.
    return ChatMessage.#create(MessageOrigin.llm, null);
  }

  static system(text: string): ChatMessage {
    return ChatMessage.#create(MessageOrigin.system, text);
  }

  /**
   * Stricter than the reading of attachments: an unknown origin throws, while an unknown
   * attachment type is read as a file. Missing attachments give an empty list.
   * `Attachment.fromJson` is passed on without its class, so it must not use `this`.
   */
  static fromJson(map: ValueMap): ChatMessage {
    return new ChatMessage({
      id: readText(map, 'id'),
      updated: readInteger(map, 'updated'),
      origin: readMember(MessageOrigin, map, 'origin'),
      text: optional(map, 'text', readText),
      attachments: ((map.attachments ?? []) as Record<string, unknown>[]).map(Attachment.fromJson),
    });
  }

  append(chunk: string): string {
    // From null, the chunks "a" and "b" give "a" and then "ab". The message itself changes, so
    // whoever holds it sees the new text.
    this.text = (this.text ?? '') + chunk;
    return this.text;
  }

  copyWith(attachments: readonly Attachment[]): ChatMessage {
    // Id and time stay, so this is the same message with other attachments. The text is taken as
    // it stands now: chunks appended to the old object later don't reach the copy.
    return new ChatMessage({ ...this, attachments });
  }

  toJson() {
    return {
      text: this.text,
      id: this.id,
      updated: this.updated,
      origin: this.origin,
      attachments: this.attachments.map((attachment) => attachment.toJson()),
    };
  }

  /** The message's own row; attachments have theirs. */
  toDbJson() {
    // `fromJson` can read such a row, but the message then has no attachments; `copyWith` can add
    // them.
    return { id: this.id, origin: this.origin, text: this.text, updated: this.updated };
  }

  static #create(origin: MessageOrigin, text: string | null, attachments: readonly Attachment[] = []): ChatMessage {
    return new ChatMessage({ id: crypto.randomUUID(), updated: clock.now().getTime(), origin, text, attachments });
  }
}
