/**
 * A stream that stops at once, also while an item is awaited, when the signal fires or its consumer leaves; a plain
 * generator would first wait for the item. It then just ends, without an error. `start` runs at the first item asked
 * for; its signal fires when the stream is over in whatever way, so that nothing it opened stays open.
 */
export function stoppable<T>(start: (signal: AbortSignal) => AsyncIterable<T>, signal?: AbortSignal): AsyncIterable<T> {
  return { [Symbol.asyncIterator]: () => iterate(start, signal) };
}

function iterate<T>(start: (signal: AbortSignal) => AsyncIterable<T>, outer?: AbortSignal): AsyncIterator<T> {
  const end: IteratorResult<T> = { done: true, value: undefined };
  const leaving = new AbortController();
  const signal = outer ? AbortSignal.any([outer, leaving.signal]) : leaving.signal;
  let source: AsyncIterator<T> | null = null;

  function begin(): AsyncIterator<T> {
    const begun = start(signal)[Symbol.asyncIterator]();
    // Lets the source clean up; nobody is there any more to hear of a failure.
    signal.addEventListener('abort', () => void begun.return?.().catch(() => {}), { once: true });
    return begun;
  }

  return {
    next() {
      if (signal.aborted) return Promise.resolve(end);
      source ??= begin();
      const item = source.next();
      return new Promise((resolve, reject) => {
        const stop = () => resolve(end);
        signal.addEventListener('abort', stop, { once: true });
        item
          .then((result) => {
            resolve(result);
            if (result.done) leaving.abort();
          })
          .catch((error) => {
            reject(error);
            leaving.abort();
          })
          .finally(() => signal.removeEventListener('abort', stop));
      });
    },
    return() {
      leaving.abort();
      return Promise.resolve(end);
    },
  };
}
