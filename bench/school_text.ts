import { readdirSync, readFileSync } from 'node:fs';

const folder = new URL('../src/markdown_text/school_notes/', import.meta.url);
const notes = readdirSync(folder).map((name) => readFileSync(new URL(name, folder), 'utf8'));

/** School notes of all subjects, one after the other. */
export function schoolText(length: number): string {
  const once = notes.join('\n\n');
  return `${once}\n\n`.repeat(Math.ceil(length / once.length)).slice(0, length);
}
