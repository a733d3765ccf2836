import type { SqlValue } from './database';

export interface StoredRow {
  id: number;
  /** In the order in which the table was made; shorter than the table when columns came later. */
  values: SqlValue[];
}

interface Page {
  isLeaf: boolean;
  /** Where its cells begin in the file. */
  cells: number[];
  /** The pages below it. */
  children: number[];
}

const headerLength = 100;
const magic = 'SQLite format 3\0';
const tableInterior = 5;
const tableLeaf = 13;

/**
 * Reads rows out of an SQLite file that SQLite refuses. A page of garbage costs what stands on it: rows of other pages
 * are found even where the way to them is lost. A row comes whole or not at all.
 */
export class DamagedFile {
  /** What the file still tells of its tables. */
  readonly tables = new Map<string, { root: number; definition: string }>();
  readonly #read = new Set<number>();
  /** Pages that hold nothing but what was deleted. */
  readonly #free = new Set<number>();
  readonly #view: DataView;
  readonly #pageSize: number;
  readonly #text = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });

  /** The page size is for a file whose own header is lost. */
  constructor(
    private readonly _bytes: Uint8Array,
    usualPageSize: number,
  ) {
    this.#view = new DataView(_bytes.buffer, _bytes.byteOffset, _bytes.byteLength);
    const ownPageSize = this.#readPageSize();
    this.#pageSize = ownPageSize ?? usualPageSize;
    if (ownPageSize) {
      for (let list = this.#view.getUint32(32); !this.#free.has(list) && this.#hasPage(list); ) {
        this.#free.add(list);
        list = this.#readFreePages(list);
      }
    } else {
      for (let number = 1; this.#hasPage(number); number++) this.#readFreePages(number);
    }
    const note = ({ values: [type, name, , root, definition] }: StoredRow) => {
      const isTable = type === 'table' && typeof name === 'string' && typeof definition === 'string';
      if (isTable && !this.tables.has(name)) this.tables.set(name, { root: Number(root), definition });
      return ['table', 'index', 'trigger', 'view'].includes(String(type));
    };
    if (!this.readTable(1, note)) this.readLostPages((rows) => rows.map(note).some(Boolean));
  }

  /** Answers whether no page of the table is missing. */
  readTable(root: number, take: (row: StoredRow) => void): boolean {
    const page = this.#read.has(root) ? null : this.#page(root);
    if (!page) return false;
    this.#read.add(root);
    for (const cell of page.isLeaf ? page.cells : []) {
      const row = this.#row(cell);
      if (row) take(row);
    }
    return page.children.map((child) => this.readTable(child, take)).every(Boolean);
  }

  /**
   * The rows of pages to which no way leads, page by page. Makes sense when all tables have been read; `take` says whether
   * it knows them.
   */
  readLostPages(take: (rows: StoredRow[]) => boolean): void {
    for (let number = 1; this.#hasPage(number); number++) {
      const page = this.#read.has(number) || this.#free.has(number) ? null : this.#page(number);
      if (!page?.isLeaf) continue;
      const rows = page.cells.flatMap((cell) => this.#row(cell) ?? []);
      if (take(rows)) this.#read.add(number);
    }
  }

  /** Null when the header is lost. */
  #readPageSize(): number | null {
    if (this._bytes.length < headerLength) return null;
    if (String.fromCharCode(...this._bytes.subarray(0, magic.length)) !== magic) return null;
    const size = this.#view.getUint16(16);
    // The largest doesn't fit into its two bytes.
    if (size === 1) return 65_536;
    return size >= 512 && (size & (size - 1)) === 0 ? size : null;
  }

  /** Free pages are listed on some of their own. Gives the page with the next list. */
  #readFreePages(list: number): number {
    const start = (list - 1) * this.#pageSize;
    const count = this.#view.getUint32(start + 4);
    if (count <= this.#pageSize / 4 - 2) {
      const pages = Array.from({ length: count }, (_, index) => this.#view.getUint32(start + 8 + 4 * index));
      if (pages.every((page) => this.#hasPage(page))) for (const page of [list, ...pages]) this.#free.add(page);
    }
    return this.#view.getUint32(start);
  }

  #hasPage(number: number): boolean {
    return number >= 1 && number * this.#pageSize <= this._bytes.length;
  }

  /** Null for what is no page of a table. */
  #page(number: number): Page | null {
    if (!this.#hasPage(number)) return null;
    const start = (number - 1) * this.#pageSize;
    // The first page begins with the header of the file.
    const header = number === 1 ? start + headerLength : start;
    const type = this.#view.getUint8(header);
    if (type !== tableInterior && type !== tableLeaf) return null;
    const pointers = header + (type === tableLeaf ? 8 : 12);
    const count = this.#view.getUint16(header + 3);
    const end = pointers + 2 * count;
    // No cell is shorter than the number of a page.
    const last = start + this.#pageSize - 4;
    if (end > last) return null;
    const offsets = Array.from({ length: count }, (_, index) => this.#view.getUint16(pointers + 2 * index));
    const cells = offsets.map((offset) => start + offset).filter((cell) => cell >= end && cell <= last);
    if (cells.length < count) return null;
    if (type === tableLeaf) return { isLeaf: true, cells, children: [] };
    const children = [...cells, header + 8].map((place) => this.#view.getUint32(place));
    return { isLeaf: false, cells, children };
  }

  #row(cell: number): StoredRow | null {
    try {
      const reader = new Reader(this._bytes, cell);
      const length = reader.number();
      const id = reader.number();
      return { id, values: this.#values(this.#payload(reader.at, length)) };
    } catch {
      return null;
    }
  }

  /** A long row goes on in a chain of further pages. */
  #payload(start: number, length: number): Uint8Array {
    const most = this.#pageSize - 35;
    if (length <= most) return this.#slice(start, length);
    if (length > this._bytes.length) throw unreadable();
    const least = Math.floor(((this.#pageSize - 12) * 32) / 255) - 23;
    const fitting = least + ((length - least) % (this.#pageSize - 4));
    const payload = new Uint8Array(length);
    let filled = fitting <= most ? fitting : least;
    payload.set(this.#slice(start, filled));
    let next = this.#view.getUint32(start + filled);
    while (filled < length) {
      if (!this.#hasPage(next)) throw unreadable();
      const page = (next - 1) * this.#pageSize;
      const part = this.#slice(page + 4, Math.min(this.#pageSize - 4, length - filled));
      payload.set(part, filled);
      filled += part.length;
      next = this.#view.getUint32(page);
    }
    if (next !== 0) throw unreadable();
    return payload;
  }

  #slice(start: number, length: number): Uint8Array {
    if (start + length > this._bytes.length) throw unreadable();
    return this._bytes.subarray(start, start + length);
  }

  /** A row begins with the kind of each value, and the values fill it exactly: garbage hardly ever does. */
  #values(payload: Uint8Array): SqlValue[] {
    const reader = new Reader(payload, 0);
    const start = reader.number();
    const kinds: number[] = [];
    while (reader.at < start) kinds.push(reader.number());
    const sizes = kinds.map((kind) => (kind >= 12 ? Math.floor((kind - 12) / 2) : fixedSizes[kind]!));
    if (reader.at !== start || sizes.reduce((sum, size) => sum + size, start) !== payload.length) throw unreadable();
    let at = start;
    return kinds.map((kind, index) => {
      const value = payload.subarray(at, at + sizes[index]!);
      at += value.length;
      return this.#value(kind, value);
    });
  }

  #value(kind: number, bytes: Uint8Array): SqlValue {
    if (kind >= 12) return kind % 2 === 0 ? bytes.slice() : this.#text.decode(bytes);
    if (kind === 0) return null;
    if (kind >= 8) return kind - 8;
    const view = new DataView(bytes.buffer, bytes.byteOffset);
    if (kind === 7) return view.getFloat64(0);
    return bytes.subarray(1).reduce((value, byte) => value * 256 + byte, view.getInt8(0));
  }
}

/** Of the kinds 0 to 9: null, whole numbers, a fraction, and the numbers 0 and 1 themselves. Others don't exist. */
const fixedSizes = [0, 1, 2, 3, 4, 6, 8, 8, 0, 0, Number.NaN, Number.NaN];

const unreadable = () => new Error('unreadable');

class Reader {
  constructor(
    private readonly _bytes: Uint8Array,
    public at: number,
  ) {}

  /** SQLite's numbers of one to nine bytes. */
  number(): number {
    let value = 0;
    for (let length = 1; length < 9; length++) {
      const byte = this.#next();
      value = value * 128 + (byte & 127);
      if (byte < 128) return value;
    }
    return value * 256 + this.#next();
  }

  #next(): number {
    const byte = this._bytes[this.at++];
    if (byte === undefined) throw unreadable();
    return byte;
  }
}
