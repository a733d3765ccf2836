import { formulaToText, raise } from '@/markdown_text/formula_text';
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

/** The text for the model, with formulas between dollar signs, and with its headings and lists as Markdown writes them. */
export function richTextToModelText(document: RichText): string {
  const numbers = new ListNumbers();
  let text = '';
  let line = '';
  for (const { insert, attributes = {} } of operationsOf(document).map(withPower)) {
    if (typeof insert !== 'string') {
      line += embedSource(...Object.entries(insert)[0]!);
      continue;
    }
    const [first, ...rest] = insert.split('\n');
    line += first;
    for (const start of rest) {
      text += `${lineSign(attributes, numbers)}${line}\n`;
      line = start;
    }
  }
  return text + line;
}

/** What a student reads, formulas included, as far as text can show them. */
export function richTextToReadableText(document: RichText): string {
  return joinText(operationsOf(document).map(withPower), (kind, value) =>
    kind.startsWith('latex') ? formulaToText(formulaSource(value)) : ' ',
  );
}

/** Read like other text, 10 to the power of 3 would be 103. */
const withPower = ({ insert, attributes }: RichTextOperation): RichTextOperation =>
  typeof insert === 'string' && attributes?.script === 'super'
    ? { insert: raise(insert), attributes }
    : { insert, attributes };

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

function joinText(document: RichText, embedToText: (kind: string, value: unknown) => string): string {
  return operationsOf(document)
    .map(({ insert }) => (typeof insert === 'string' ? insert : embedToText(...Object.entries(insert)[0]!)))
    .join('');
}

function isInsert(operation: { insert?: unknown } | null): boolean {
  const insert = operation?.insert;
  return (
    typeof insert === 'string' || (typeof insert === 'object' && insert !== null && Object.keys(insert).length > 0)
  );
}
