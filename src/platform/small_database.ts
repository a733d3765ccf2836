import { type DBSchema, type IDBPDatabase, openDB } from 'idb';

interface Schema extends DBSchema {
  preferences: { key: string; value: string };
  /** Scripts can use them, but not read them. */
  keys: { key: string; value: CryptoKey };
}

/** The one thing that `localStorage` holds: see `BrowserPreferences`. */
export const handOver = 'preferences';

type SmallDatabase = IDBPDatabase<Schema>;

let opening: Promise<SmallDatabase> | null = null;

/**
 * The browser's own database, with the preferences and the key of the secrets. Unlike `localStorage`, which reaches the
 * disk up to half a minute late, it can be told to write at once.
 */
export async function smallDatabase(): Promise<SmallDatabase> {
  if (opening) return opening;
  const forget = () => {
    opening = null;
  };
  opening = openDB<Schema>('secrets', 2, {
    upgrade(database, earlierVersion) {
      if (earlierVersion < 1) database.createObjectStore('keys');
      const preferences = database.createObjectStore('preferences');
      // Where earlier versions kept them.
      for (const [key, value] of Object.entries<string>(localStorage)) void preferences.put(value, key);
    },
    // A later version in another tab waits for this one to let go.
    blocking: (_current, _blocked, event) => {
      forget();
      (event.target as IDBDatabase).close();
    },
    // The system may close it at any time.
    terminated: forget,
  });
  // What earlier versions kept in `localStorage`, tokens among it, is stored here now and must not stay there in the clear.
  opening.then(clearOldStorage, forget);
  return opening;
}

function clearOldStorage(): void {
  for (const key of Object.keys(localStorage)) if (key !== handOver) localStorage.removeItem(key);
}

/** Done when all of it lies on the disk; a failure leaves everything there as it was. */
export async function writeDurably<Name extends 'preferences' | 'keys'>(
  name: Name,
  changes: ReadonlyMap<string, Schema[Name]['value'] | null>,
): Promise<void> {
  const transaction = (await smallDatabase()).transaction(name, 'readwrite', { durability: 'strict' });
  const requests = [...changes].map(([key, value]) =>
    value === null ? transaction.store.delete(key) : transaction.store.put(value, key),
  );
  // Otherwise a page that closes now would take the changes along.
  transaction.commit();
  await Promise.all([...requests, transaction.done]);
}
