/**
 * Gives `run` in a form that hundreds may call at once: it runs one at a time, and all who call during a run share the
 * next one, which begins after their calls.
 */
export function sharedRuns(run: () => Promise<void>): () => Promise<void> {
  let last: Promise<void> = Promise.resolve();
  let next: Promise<void> | null = null;
  const begin = () => {
    next = null;
    return run();
  };
  return () => {
    next ??= last = last.then(begin, begin);
    return next;
  };
}
