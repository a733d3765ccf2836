/** The type definitions of a page know neither these, nor that files can be moved, over an existing one too. */
export interface StoredFile extends FileSystemFileHandle {
  createSyncAccessHandle(): Promise<FileAccess>;
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
}

export interface FileAccess {
  read(buffer: Uint8Array, options: { at: number }): number;
  write(buffer: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  flush(): void;
  getSize(): number;
  close(): void;
}

/** Works in every browser, but only in a worker. One that ends in the middle leaves a part of the bytes. */
export async function fillFile(file: FileSystemFileHandle, bytes: Uint8Array): Promise<void> {
  const access = await (file as StoredFile).createSyncAccessHandle();
  try {
    access.truncate(0);
    if (access.write(bytes, { at: 0 }) < bytes.length) throw new DOMException('', 'QuotaExceededError');
    access.flush();
  } finally {
    access.close();
  }
}
