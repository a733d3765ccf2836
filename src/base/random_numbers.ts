/** Numbers between 0 and 1 as if by chance, but always the same ones for a seed, which is a whole number above 0. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
