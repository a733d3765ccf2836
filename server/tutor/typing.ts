import { setTimeout as sleep } from 'node:timers/promises';

/** A text in small pieces with short pauses, as a model writes it. */
export async function* typed(text: string, pause: number, signal: AbortSignal): AsyncGenerator<string> {
  const characters = [...text];
  for (let start = 0, size = 1; start < characters.length; start += size, size = (size % 5) + 1) {
    if (pause > 0) await sleep(pause, undefined, { signal });
    yield characters.slice(start, start + size).join('');
  }
}
