/**
 * Gives a function that does what it is given, and nothing while that is still going on: of several taps only the first
 * counts, until all that it began has ended. A tap that does nothing answers `undefined`.
 */
export function firstTap(): <T>(work: () => Promise<T>) => Promise<T | undefined> {
  let isBusy = false;
  return async (work) => {
    if (isBusy) return undefined;
    isBusy = true;
    try {
      return await work();
    } finally {
      isBusy = false;
    }
  };
}
