/** In milliseconds. The next page takes the place of this one as soon as its first byte is there. */
const longestEnd = 5000;

let lastEnd = -Infinity;
if (typeof window !== 'undefined') {
  const remember = () => {
    lastEnd = performance.now();
  };
  window.addEventListener('beforeunload', remember);
  // An iPhone tells only of this.
  window.addEventListener('pagehide', remember);
}

/**
 * Firefox and Safari break off all requests of a page that is being left or loaded anew, while its scripts still run. That
 * is no failure to be told or stored, so whoever met one waits here first: it ends with the page, or the page has stayed.
 */
export async function pageStays(): Promise<void> {
  if (performance.now() - lastEnd < longestEnd) await new Promise((resolve) => setTimeout(resolve, longestEnd));
}
