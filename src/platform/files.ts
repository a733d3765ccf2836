import { workerFailure } from '@/base/log';
import type { StoredFile } from './filled_file';

/**
 * Files of the application. Paths begin with "documents/" (kept) or "temporary/" (may be emptied at a start) and
 * use "/" between folders; missing folders are made on writing.
 */
export abstract class AppFiles {
  /** Puts the complete file in place, or leaves what was there. */
  abstract write(path: string, bytes: Uint8Array): Promise<void>;
  /** Throws when the file does not exist. */
  abstract read(path: string): Promise<Uint8Array>;
  abstract exists(path: string): Promise<boolean>;
  /** Deleting what does not exist is no error. A folder goes with all that it holds. */
  abstract delete(path: string): Promise<void>;
  abstract list(folder: string): Promise<string[]>;
  /** The file as a Blob that reads its bytes only when asked; views make their picture address from it. */
  abstract blob(path: string): Promise<Blob>;

  /** Writes a new file under a name of its own and gives its path. */
  async writeTemporary(bytes: Uint8Array, extension: string): Promise<string> {
    const path = `temporary/${crypto.randomUUID()}.${extension}`;
    await this.write(path, bytes);
    return path;
  }
}

/** The last dot of a file's name and what follows it; empty where there is none. */
export const extensionOf = (name: string): string => name.match(/[^/\\](\.[^./\\]*)$/)?.[1] ?? '';

/** Refuses a path that would leave the two folders, whatever a stored record or a file's own name says. */
function partsOf(path: string): string[] {
  const parts = path.split('/');
  const isInside = parts[0] === 'documents' || parts[0] === 'temporary';
  if (!isInside || parts.some((part) => part === '' || part === '.' || part === '..')) {
    throw new Error(`Not a path of the application: ${path}`);
  }
  return parts;
}

/** Files in the browser's origin-private file system. */
export class BrowserFiles extends AppFiles {
  /** What is being written, which begins in the folder "temporary". The browser may lay a file of its own beside it. */
  readonly #drafts = new Set<string>();

  override async write(path: string, bytes: Uint8Array): Promise<void> {
    const parts = partsOf(path);
    const name = parts.pop()!;
    const folder = await openFolder(parts, true);
    const drafts = await openFolder(['temporary'], true);
    const id = crypto.randomUUID();
    this.#drafts.add(id);
    try {
      const draft = (await drafts.getFileHandle(`${id}.part`, { create: true })) as StoredFile;
      if ('createWritable' in draft) await fillHere(draft, bytes);
      else await fillInWorker(draft, bytes);
      await draft.move(folder, name);
    } catch (error) {
      // A draft that the browser still holds goes with the other temporary files.
      await drafts.removeEntry(`${id}.part`).catch(() => {});
      throw error;
    } finally {
      this.#drafts.delete(id);
    }
  }

  override async read(path: string): Promise<Uint8Array> {
    return new Uint8Array(await (await this.blob(path)).arrayBuffer());
  }

  override async exists(path: string): Promise<boolean> {
    const parts = partsOf(path);
    return (await unlessMissing(openFile(parts))) !== null;
  }

  override async delete(path: string): Promise<void> {
    if (path === 'temporary') {
      // No browser lets anything be written there while the folder goes as a whole.
      const names = (await this.list(path)).filter((name) => !this.#drafts.has(name.split('.', 1)[0]!));
      await Promise.all(names.map((name) => this.delete(`${path}/${name}`)));
      return;
    }
    const parts = partsOf(path);
    const name = parts.pop()!;
    const folder = await unlessMissing(openFolder(parts));
    if (folder) await unlessMissing(folder.removeEntry(name, { recursive: true }));
  }

  override async list(folder: string): Promise<string[]> {
    const handle = await unlessMissing(openFolder(partsOf(folder)));
    const names: string[] = [];
    if (handle) for await (const name of handle.keys()) names.push(name);
    return names;
  }

  override async blob(path: string): Promise<Blob> {
    const file = await unlessMissing(openFile(partsOf(path)));
    if (!file) throw new Error(`File not found: ${path}`);
    return file.getFile();
  }
}

async function fillHere(file: FileSystemFileHandle, bytes: Uint8Array): Promise<void> {
  const writer = await file.createWritable();
  try {
    await writer.write(bytes as Uint8Array<ArrayBuffer>);
    await writer.close();
  } catch (error) {
    await writer.abort().catch(() => {});
    throw error;
  }
}

/** Safari before 26 writes files nowhere else. */
async function fillInWorker({ name }: FileSystemFileHandle, bytes: Uint8Array): Promise<void> {
  const worker = new Worker(new URL('./file_worker.ts', import.meta.url), { type: 'module' });
  try {
    const failure = await new Promise<string | null>((resolve, reject) => {
      worker.onmessage = (event: MessageEvent<string | null>) => resolve(event.data);
      worker.onerror = (event) => reject(workerFailure(event));
      worker.postMessage({ name, bytes });
    });
    if (failure !== null) throw new Error(failure);
  } finally {
    worker.terminate();
  }
}

async function openFolder(parts: readonly string[], create = false): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const part of parts) folder = await folder.getDirectoryHandle(part, { create });
  return folder;
}

async function openFile(parts: readonly string[]): Promise<FileSystemFileHandle> {
  const folder = await openFolder(parts.slice(0, -1));
  return folder.getFileHandle(parts.at(-1)!);
}

async function unlessMissing<T>(opening: Promise<T>): Promise<T | null> {
  try {
    return await opening;
  } catch (error) {
    const isMissing = error instanceof DOMException && ['NotFoundError', 'TypeMismatchError'].includes(error.name);
    if (isMissing) return null;
    throw error;
  }
}

export class MemoryFiles extends AppFiles {
  readonly contents = new Map<string, Uint8Array>();

  override async write(path: string, bytes: Uint8Array): Promise<void> {
    this.contents.set(partsOf(path).join('/'), bytes.slice());
  }
  override async read(path: string): Promise<Uint8Array> {
    const bytes = this.contents.get(path);
    if (!bytes) throw new Error(`File not found: ${path}`);
    return bytes.slice();
  }
  override async exists(path: string): Promise<boolean> {
    return this.contents.has(path);
  }
  override async delete(path: string): Promise<void> {
    for (const key of [...this.contents.keys()]) {
      if (key === path || key.startsWith(`${path}/`)) this.contents.delete(key);
    }
  }
  override async list(folder: string): Promise<string[]> {
    const prefix = `${folder}/`;
    const names = [...this.contents.keys()]
      .filter((key) => key.startsWith(prefix))
      .map((key) => key.slice(prefix.length).split('/')[0]!);
    return [...new Set(names)];
  }
  override async blob(path: string): Promise<Blob> {
    return new Blob([(await this.read(path)) as Uint8Array<ArrayBuffer>]);
  }
}
