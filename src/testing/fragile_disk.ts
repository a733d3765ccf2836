import '@/platform/database/database_worker';
import type { FileAccess, StoredFile } from '@/platform/filled_file';

/** A database worker whose phone any message on the channel "power" switches off: of each file only what was flushed is left. */
const flushed = new Map<FileAccess, Uint8Array>();
const prototype = FileSystemFileHandle.prototype as StoredFile;
const open = prototype.createSyncAccessHandle;

prototype.createSyncAccessHandle = async function () {
  const file = await open.apply(this);
  const [write, truncate, flush] = [file.write.bind(file), file.truncate.bind(file), file.flush.bind(file)];
  const remember = () => {
    if (flushed.has(file)) return;
    const bytes = new Uint8Array(file.getSize());
    file.read(bytes, { at: 0 });
    flushed.set(file, bytes);
  };
  return Object.assign(file, {
    write(bytes: Uint8Array, options: { at: number }) {
      remember();
      return write(bytes, options);
    },
    truncate(size: number) {
      remember();
      truncate(size);
    },
    flush() {
      flush();
      flushed.delete(file);
    },
  });
};

const power = new BroadcastChannel('power');
power.onmessage = () => {
  for (const [file, bytes] of [...flushed]) {
    file.truncate(0);
    file.write(bytes, { at: 0 });
  }
  power.postMessage('off');
};
