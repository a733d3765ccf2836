/*
 * Fills a file in the folder "temporary" from a worker; the page must have made it first, since
 * neither lookup here creates anything.
 */
import { fillFile } from './filled_file';

/** Answers with null, or with what went wrong. */
self.onmessage = async ({ data: { name, bytes } }: MessageEvent<{ name: string; bytes: Uint8Array }>) => {
  try {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('temporary');
    await fillFile(await folder.getFileHandle(name), bytes);
    self.postMessage(null);
  } catch (failure) {
    self.postMessage(String(failure));
  }
};
