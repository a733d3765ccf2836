/** Longer than any phone's screen, like the screenshot of a scrolled page: made small as a whole, nobody can read it. */
export function isLongPicture(width: number, height: number): boolean {
  return Math.max(width, height) > 2.5 * Math.min(width, height);
}
