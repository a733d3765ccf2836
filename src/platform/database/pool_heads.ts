import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { type FileAccess, fillFile, type StoredFile } from '../filled_file';

type OpenFile = (this: FileSystemFileHandle, ...options: unknown[]) => Promise<FileAccess>;

const pathLength = 512;
const digestStart = pathLength + 4;
const headLength = digestStart + 8;
/** Where SQLite's own contents begin. */
const contentsStart = 4096;

const hasDigest = 0x80;
const isDatabase = 0x100;
const isJournal = 0x800;

const copyName = 'databases.names';
const nextCopyName = `.${copyName}`;

/**
 * SQLite's file pool writes the name of each database into the head of its file, and empties a file whose head it can't
 * read. So each file is looked at in the moment in which the pool opens it, and a damaged head is written anew. The names
 * for that lie in a file of their own.
 */
export class PoolHeads {
  readonly #files = new Map<string, FileAccess>();
  #copied: string | null = null;
  readonly #inOrder = inOrder();

  /** From now on, in this worker. The pool itself offers no way to step in. */
  constructor() {
    const prototype = FileSystemFileHandle.prototype as unknown as { createSyncAccessHandle: OpenFile };
    const open = prototype.createSyncAccessHandle;
    const heads = this;
    prototype.createSyncAccessHandle = async function (...options) {
      const file = await open.apply(this, options);
      // Ours, and one with which the pool tries out whether it can work at all.
      if (this.name.startsWith('.')) return file;
      await heads.#mend(this.name, file);
      heads.#files.set(this.name, file);
      return file;
    };
  }

  /** Keeps the present names for a start that finds a head damaged. */
  copyNames(): Promise<void> {
    return this.#inOrder(() => this.#copyNames());
  }

  async #copyNames(): Promise<void> {
    try {
      const names = [...this.#files].flatMap(([name, file]) => {
        const path = pathIn(readHead(file));
        return path ? [[name, path]] : [];
      });
      const text = JSON.stringify(Object.fromEntries(names.sort()));
      this.#copied ??= await readCopy();
      if (text === this.#copied) return;
      const root = await navigator.storage.getDirectory();
      const next = (await root.getFileHandle(nextCopyName, { create: true })) as StoredFile;
      await fillFile(next, new TextEncoder().encode(text));
      await next.move(root, copyName);
      this.#copied = text;
    } catch (error) {
      log('⚠️ 保存数据库文件名副本失败: ', error);
    }
  }

  async #mend(name: string, file: FileAccess): Promise<void> {
    if (file.getSize() <= contentsStart) return;
    const head = readHead(file);
    if (isSound(head) && pathIn(head)) return;
    const path = (await readNames())[name];
    // The pool may empty what was deleted, and what was never completed.
    if (!path && isSound(head)) return;
    log(`⚠️ 数据库文件头损坏，已修复: ${path}`);
    // Nobody knows whose it is, but it is kept.
    file.write(writeHead(path ?? `/lost/${name}`), { at: 0 });
    file.flush();
  }
}

async function readCopy(): Promise<string> {
  const root = await navigator.storage.getDirectory();
  const file = await root.getFileHandle(copyName, { create: true });
  return (await file.getFile()).text();
}

async function readNames(): Promise<Record<string, string>> {
  try {
    return JSON.parse((await readCopy()) || '{}');
  } catch (error) {
    log('⚠️ 读取数据库文件名副本失败: ', error);
    return {};
  }
}

function readHead(file: FileAccess): Uint8Array {
  const head = new Uint8Array(headLength);
  file.read(head, { at: 0 });
  return head;
}

const pathIn = (head: Uint8Array) => new TextDecoder().decode(head.subarray(0, head.indexOf(0)));

function writeHead(path: string): Uint8Array {
  const head = new Uint8Array(headLength);
  new TextEncoder().encodeInto(path, head);
  const kind = path.endsWith('-journal') ? isJournal : isDatabase;
  new DataView(head.buffer).setUint32(pathLength, kind | hasDigest);
  head.set(digestOf(head), digestStart);
  return head;
}

const isSound = (head: Uint8Array) => digestOf(head).every((byte, index) => byte === head[digestStart + index]);

/** As the pool computes it. */
function digestOf(head: Uint8Array): Uint8Array {
  let [first, second] = [0xdeadbeef, 0x41c6ce57];
  for (const byte of head.subarray(0, digestStart)) {
    first = Math.imul(first ^ byte, 0x9e3779b1);
    second = Math.imul(second ^ byte, 104_729);
  }
  const isUsed = new DataView(head.buffer).getUint32(pathLength) & hasDigest;
  return new Uint8Array((isUsed ? Uint32Array.of(first, second) : new Uint32Array(2)).buffer);
}
