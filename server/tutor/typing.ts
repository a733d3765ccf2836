import { setTimeout as sleep } from 'node:timers/promises';

/** Longer answers come in larger pieces: nobody waits minutes for the last word. */
const mostPieces = 1000;

/** A text in small pieces with short pauses, as a model writes it. */
export async function* typed(text: string, pause: number, signal: AbortSignal): AsyncGenerator<string> {
  const growth = Math.ceil(text.length / mostPieces / 3);
  for (let start = 0, size = 1, end = 0; start < text.length; start = end, size = (size % 5) + 1) {
    if (pause > 0) await sleep(pause, undefined, { signal });
    end = start + size * growth;
    // No character is halved.
    if (/[\uD800-\uDBFF]/.test(text[end - 1] ?? '')) end++;
    yield text.slice(start, end);
  }
}
