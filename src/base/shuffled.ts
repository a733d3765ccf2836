/** The items in an order of chance. */
export function shuffled<T>(list: readonly T[]): T[] {
  const result = [...list];
  for (let end = result.length - 1; end > 0; end--) {
    const other = Math.floor(Math.random() * (end + 1));
    [result[end], result[other]] = [result[other]!, result[end]!];
  }
  return result;
}
