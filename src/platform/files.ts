/**
 * Files of the application. Paths begin with "documents/" (kept) or "temporary/" (may be emptied at a start) and
 * use "/" between folders; missing folders are made on writing.
 */
export abstract class AppFiles {
  abstract write(path: string, bytes: Uint8Array): Promise<void>;
  /** Throws when the file does not exist. */
  abstract read(path: string): Promise<Uint8Array>;
  abstract exists(path: string): Promise<boolean>;
  /** Deleting what does not exist is no error. A folder goes with all that it holds. */
  abstract delete(path: string): Promise<void>;
  abstract list(folder: string): Promise<string[]>;
  /** The file as a Blob that reads its bytes only when asked; views make their picture address from it. */
  abstract blob(path: string): Promise<Blob>;
}

export class MemoryFiles extends AppFiles {
  readonly contents = new Map<string, Uint8Array>();

  override async write(path: string, bytes: Uint8Array): Promise<void> {
    this.contents.set(path, bytes.slice());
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
