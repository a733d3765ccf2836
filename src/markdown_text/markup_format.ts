/** The kinds of marks that a note's Markdown may hold. The order is fixed. */
export enum MarkdownOperation {
  highlight = 'highlight',
  idea = 'idea',
  flashcard = 'flashcard',
  question = 'question',
  association = 'association',
}

export const operationDisplayNames: Readonly<Record<MarkdownOperation, string>> = {
  highlight: '高亮标记',
  idea: '想法标记',
  flashcard: '闪卡标记',
  question: '问题标记',
  association: '关联标记',
};

/**
 * What the views recognise. Group 1 is the passage and group 2 the id, if any; highlight and question marks begin with
 * their id, so there the two are reversed.
 */
export const markupPatterns: Readonly<Record<MarkdownOperation, RegExp>> = {
  highlight: /hp\^h-(\d+)\^(.*?)hs\^h-\1\^/s,
  idea: /==idea\|\|\|([^|=]+?)(?:\|\|\|([^=]+?))?==/,
  flashcard: /==flashcard\|\|\|([^|=]+?)(?:\|\|\|([^=]+?))?==/,
  question: /q\^(\d+)\^([^\n]+)/m,
  association: /==association\|\|\|([^|=]+?)(?:\|\|\|([^=]+?))?==/,
};

/** One mark: what stands before its passage and what stands behind it. */
export interface Markup {
  readonly operation: MarkdownOperation;
  readonly id: string;
  readonly prefix: string;
  readonly suffix: string;
}

export function createMarkup(operation: MarkdownOperation, id: string): Markup {
  switch (operation) {
    case MarkdownOperation.highlight:
      return { operation, id, prefix: `hp^h-${id}^`, suffix: `hs^h-${id}^` };
    case MarkdownOperation.question: {
      const number = id.replaceAll('question-', '');
      return { operation, id: number, prefix: `q^${number}^`, suffix: '' };
    }
    default:
      return { operation, id, prefix: `==${operation}|||`, suffix: `|||${id}==` };
  }
}

/** How the mark names the stored question or idea that it leads to. */
export const markIdOf = (operation: MarkdownOperation.question | MarkdownOperation.idea, id: number): string =>
  operation === MarkdownOperation.idea ? `idea-${id}` : String(id);

/** Takes the first mark of this kind and id out of the text and leaves its passage; null when there is none. */
export function removeMarkup(text: string, { operation, prefix, suffix }: Markup, from = 0): string | null {
  // Ids are compared, never made part of a pattern: they come from the note and may hold anything.
  const unwrap = (start: number, end: number) =>
    text.slice(0, start) + text.slice(start + prefix.length, end) + text.slice(end + suffix.length);

  if (operation === MarkdownOperation.highlight) {
    const start = text.indexOf(prefix, from);
    const end = start < 0 ? -1 : text.indexOf(suffix, start + prefix.length);
    return end < 0 ? null : unwrap(start, end);
  }
  for (let start = text.indexOf(prefix, from); start >= 0; start = text.indexOf(prefix, start + 1)) {
    const passage = start + prefix.length;
    const end = passage + lengthOfPassage(text, passage, operation);
    if (end > passage && text.startsWith(suffix, end)) return unwrap(start, end);
  }
  return null;
}

function lengthOfPassage(text: string, start: number, operation: MarkdownOperation): number {
  const passage = operation === MarkdownOperation.question ? /[^\n]*/y : /[^|=]*/y;
  passage.lastIndex = start;
  return passage.exec(text)?.[0].length ?? 0;
}

const signs = /h[ps]\^h-\d+\^|q\^\d+\^|==(?:idea|flashcard|association)\|\|\|([^|=]+)(?:\|\|\|[^=]+)?==/g;

/** The text as it was before it was marked. */
export const withoutMarks = (text: string) => text.replace(signs, (_, passage = '') => passage);
