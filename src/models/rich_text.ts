import { formulaBehind, lower, raise } from '@/markdown_text/formula_text';
import { ListNumbers } from './list_numbers';

/** One operation of a stored document: a text, or an embedded object under the name of its kind. */
export interface RichTextOperation {
  readonly insert: string | Readonly<Record<string, unknown>>;
  readonly attributes?: Readonly<Record<string, unknown>>;
}

/** A document as it is stored, JSON text of its operations, or already read. */
export type RichText = string | readonly RichTextOperation[];

/** Throws when the text is not a document. */
export function readRichText(text: string): RichTextOperation[] {
  const operations: unknown = JSON.parse(text);
  if (!Array.isArray(operations) || !operations.every(isInsert)) throw new TypeError('Not a rich-text document');
  return operations;
}

/** The text as the editor counts it: every embedded object is one character, U+FFFC. */
export function richTextToPlain(document: RichText): string {
  return joinText(document, () => '\uFFFC');
}

/**
 * The text for the model, with formulas between dollar signs, and with its headings, lists, program text, struck-out and
 * underlined words as Markdown writes them: an exercise asks for what is underlined.
 */
export function richTextToModelText(document: RichText): string {
  const numbers = new ListNumbers();
  let text = '';
  let line = '';
  let isInCode = false;
  const fence = (willBeInCode: boolean) => {
    if (willBeInCode !== isInCode) text += '```\n';
    isInCode = willBeInCode;
  };
  let looks: readonly WrittenLook[] = [];
  const change = (next: readonly WrittenLook[]) => {
    const kept = looks.findIndex((look, index) => look !== next[index]);
    const ended = kept < 0 ? [] : looks.slice(kept).reverse();
    for (const look of ended) line = endLook(line, look);
    for (const { start } of next.slice(looks.length - ended.length)) line += start;
    looks = next;
  };
  for (const { insert, attributes = {} } of operationsOf(document)) {
    if (typeof insert !== 'string') {
      change(looksOf(attributes));
      line += embedSource(...Object.entries(insert)[0]!);
      continue;
    }
    for (const [index, piece] of insert.split('\n').entries()) {
      if (index > 0) {
        change([]);
        fence(Boolean(attributes['code-block']));
        text += `${lineSign(attributes, numbers)}${line}\n`;
        line = '';
      }
      if (piece === '') continue;
      change(looksOf(piece.trim() && !gap.test(piece) ? attributes : { strike: attributes.strike }));
      line += modelPiece(piece, attributes);
    }
  }
  change([]);
  fence(false);
  return text + line;
}

interface WrittenLook {
  readonly start: string;
  readonly end: string;
}

const strike: WrittenLook = { start: '~~', end: '~~' };
const underline: WrittenLook = { start: '<u>', end: '</u>' };

const looksOf = (attributes: Readonly<Record<string, unknown>>): readonly WrittenLook[] => [
  ...(attributes.strike ? [strike] : []),
  ...(attributes.underline ? [underline] : []),
];

/** The signs stand right beside the words, and are left out where there are none. */
function endLook(line: string, { start, end }: WrittenLook): string {
  const words = line.trimEnd();
  const blanks = line.slice(words.length);
  return words.endsWith(start) ? words.slice(0, -start.length) + blanks : words + end + blanks;
}

/** What a student reads, formulas included, as far as text can show them. */
export const richTextToReadableText = (document: RichText): string =>
  joinText(withScripts(document), (kind, value, before) =>
    kind.startsWith('latex') ? formulaBehind(before, formulaSource(value)) : ' ',
  );

/** The words alone, for a title: every embedded object is U+FFFC. */
export const richTextToWords = (document: RichText): string => joinText(withScripts(document), () => '\uFFFC');

function withScripts(document: RichText): RichTextOperation[] {
  return operationsOf(document).map(({ insert, attributes }, index, all) => {
    if (typeof insert !== 'string') return { insert };
    if (attributes?.script === 'super') return { insert: raise(insert) };
    const next = all[index + 1]?.insert;
    if (typeof next !== 'string' || !/^\d/.test(next)) return { insert };
    // An index stands as in "CO2", so that a search finds it, except where it would change a number: "log₂8".
    if (attributes?.script) return { insert: lower(insert) };
    // Struck out before its correction, a number would become part of it.
    return { insert: attributes?.strike && /\d$/.test(insert) ? `${insert} ` : insert };
  });
}

/** Underlined blanks, with the number of the question if there is one. */
const gap = /^[^\S\n]{2,}$|^[^\S\n]+(\d{1,3})[^\S\n]+$/;

/** Read like other text, 10 to the power of 3 would be 103, and an underlined gap no gap. */
function modelPiece(text: string, { script, underline }: Readonly<Record<string, unknown>>): string {
  const blanks = underline ? gap.exec(text) : null;
  if (blanks) return `__${blanks[1] ?? ''}__`;
  if (!script || text.trim() === '') return text;
  const moved = script === 'super' ? raise(text) : lower(text);
  // Where there are no such characters, Markdown has its own signs.
  return /^[\^_]/.test(moved) && !/[\s{}]/.test(text) ? `${script === 'super' ? '^' : '_'}{${text}}` : moved;
}

function embedSource(kind: string, value: unknown): string {
  if (kind === 'latex-inline') return `$${formulaSource(value)}$`;
  if (kind === 'latex') return `$$${formulaSource(value)}$$`;
  return kind === 'divider' ? '\n---\n' : '';
}

function lineSign(format: Readonly<Record<string, unknown>>, numbers: ListNumbers): string {
  const depth = Number(format.indent ?? 0);
  const number = numbers.next(depth);
  numbers.pass(format, depth);
  if (format.header) return `${'#'.repeat(Number(format.header))} `;
  if (format.blockquote) return '> ';
  if (!format.list) return '';
  const signs: Record<string, string> = { ordered: `${number}.`, checked: '- [x]', unchecked: '- [ ]' };
  return `${'   '.repeat(depth)}${signs[String(format.list)] ?? '-'} `;
}

/** A formula is stored as its source, in older documents as JSON text with the member "formula". */
export function formulaSource(value: unknown): string {
  const text = String(value);
  if (!text.startsWith('{')) return text;
  try {
    const formula = (JSON.parse(text) as { formula?: unknown }).formula;
    return typeof formula === 'string' ? formula : text;
  } catch {
    return text;
  }
}

const operationsOf = (document: RichText) => (typeof document === 'string' ? readRichText(document) : document);

type EmbedToText = (kind: string, value: unknown, before: string) => string;

function joinText(document: RichText, embedToText: EmbedToText): string {
  return operationsOf(document)
    .map(({ insert }, index, all) => {
      if (typeof insert === 'string') return insert;
      const before = all[index - 1]?.insert;
      return embedToText(...Object.entries(insert)[0]!, typeof before === 'string' ? before : '');
    })
    .join('');
}

function isInsert(operation: { insert?: unknown } | null): boolean {
  const insert = operation?.insert;
  return (
    typeof insert === 'string' || (typeof insert === 'object' && insert !== null && Object.keys(insert).length > 0)
  );
}
