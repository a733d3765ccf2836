/** The student's list, with what has come into the stored one since and without what has left it. */
export function joinLists<T>(
  own: readonly T[],
  before: readonly T[],
  now: readonly T[],
  keyOf: (entry: T) => unknown,
): T[] {
  const [ownKeys, keysBefore, keysNow] = [own, before, now].map((entries) => new Set(entries.map(keyOf)));
  const stays = own.filter((entry) => keysNow!.has(keyOf(entry)) || !keysBefore!.has(keyOf(entry)));
  return [...stays, ...now.filter((entry) => !ownKeys!.has(keyOf(entry)) && !keysBefore!.has(keyOf(entry)))];
}
