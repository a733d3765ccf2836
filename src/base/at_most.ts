import { Patience } from './patience';

/** Waits for the work, but at most so many milliseconds: then `otherwise` stands for its answer. The work goes on. */
export async function atMost<T, U>(milliseconds: number, work: Promise<T>, otherwise: U): Promise<T | U> {
  let patience: Patience | undefined;
  const end = new Promise<U>((resolve) => {
    patience = new Patience(milliseconds, () => resolve(otherwise));
  });
  try {
    return await Promise.race([work, end]);
  } finally {
    patience?.end();
  }
}
