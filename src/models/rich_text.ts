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

/** The text for the model, with formulas between dollar signs and dividers as lines. */
export function richTextToModelText(document: RichText): string {
  return joinText(document, (kind, value) => {
    if (kind === 'latex-inline') return `$${formulaSource(value)}$`;
    if (kind === 'latex') return `$$${formulaSource(value)}$$`;
    return kind === 'divider' ? '\n---\n' : '';
  });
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

function joinText(document: RichText, embedToText: (kind: string, value: unknown) => string): string {
  const operations = typeof document === 'string' ? readRichText(document) : document;
  return operations
    .map(({ insert }) => (typeof insert === 'string' ? insert : embedToText(...Object.entries(insert)[0]!)))
    .join('');
}

function isInsert(operation: { insert?: unknown } | null): boolean {
  const insert = operation?.insert;
  return (
    typeof insert === 'string' || (typeof insert === 'object' && insert !== null && Object.keys(insert).length > 0)
  );
}
