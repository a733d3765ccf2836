/*
 * Reads the signs of marks in a note into components. Each `read` tries one place and gives null,
 * or the mark's end with its content, whose passage is cut into spans again by `mark`. Highlights
 * find their end by id and the bracketed kinds by pattern, while a question has no closing sign,
 * so its end is worked out from what follows it.
 */
import { LatexMathMultiLine } from './block_components';
import { cutParagraph } from './cut_paragraph';
import { HighlightEnds } from './highlight_ends';
import { ATagMd, CharacterMd, ImageMd, InlineCodeMd, LatexMath, SourceTag } from './inline_components';
import { MarkdownOperation, markupPatterns, withoutMarks } from './markup_format';
import type { TextScan } from './text_scan';
import { BlankMd, HighlightedText, textStyles } from './text_styles';
import type { ComponentLists, MarkContent, MarkdownComponent, Nesting } from './types';

const passageComponents = [
  ImageMd,
  ATagMd,
  InlineCodeMd,
  BlankMd,
  ...textStyles,
  LatexMathMultiLine,
  LatexMath,
  HighlightedText,
  SourceTag,
  CharacterMd,
];
/**
 * None of the mark components below is in this list, so they are not read again inside a passage.
 */
const passageLists: ComponentLists = { components: passageComponents, inlineComponents: passageComponents };

const mark = (operation: MarkdownOperation, passage: string, id = '', number = 0): MarkContent => ({
  kind: 'mark',
  operation,
  id,
  passage,
  spans: cutParagraph(passage, passageLists).spans,
  number,
});

const highlightPrefix = /hp\^h-(\d+)\^/y;

export const HighlightMarkupComponent: MarkdownComponent = {
  name: 'HighlightMarkupComponent',
  isBlock: false,
  openings: 'h',
  read(scan, at) {
    const prefix = scan.at(highlightPrefix, at);
    if (!prefix) return null;
    const id = prefix[1]!;
    const start = at + prefix[0].length;
    const end = HighlightEnds.of(scan).next(id, start);
    // Without a closing sign, or with nothing before it, the signs are no mark. In
    // `hp^h-3^abhs^h-3^` the passage runs from 7 to 9 and the mark ends at 16.
    if (end === null || end === start) return null;
    return {
      end: end + `hs^h-${id}^`.length,
      content: mark(MarkdownOperation.highlight, scan.text.slice(start, end), id),
    };
  },
};

function bracketed(name: string, operation: MarkdownOperation): MarkdownComponent {
  const pattern = new RegExp(markupPatterns[operation], 'y');
  return {
    name,
    isBlock: false,
    openings: '=',
    read(scan, at) {
      const found = scan.at(pattern, at);
      // The id is optional: `==idea|||ab==` leaves group 2 undefined, which `mark` turns into an
      // empty id.
      return found && { end: at + found[0].length, content: mark(operation, found[1]!, found[2]) };
    },
  };
}

export const IdeaMarkupComponent = bracketed('IdeaMarkupComponent', MarkdownOperation.idea);
export const FlashcardMarkupComponent = bracketed('FlashcardMarkupComponent', MarkdownOperation.flashcard);
export const AssociationMarkupComponent = bracketed('AssociationMarkupComponent', MarkdownOperation.association);

const questionPrefix = /q\^(\d+)\^(?!\n|$)/y;
/**
 * The `$` matches at the end of the text at the latest, so a search with this pattern finds
 * something from any start.
 */
const questionEnd = /(?:hp\^h-|q\^)\d+\^|==(?:idea|flashcard|association)\|\|\||\n|$/g;

/**
 * Only the end of a style is wanted from such a read, so it builds no inner spans and takes no
 * question number.
 */
const shallow: Nesting = {
  inline: () => [],
  blocks: () => [],
  nested: (text) => ({ text, spans: [] }),
  countQuestion: () => 0,
};

/** The next mark, or the words in bold or italics in which it stands: these are not torn apart. */
function endOfPassage(scan: TextScan, start: number): number {
  const end = scan.next(questionEnd, start)!.index;
  let read = start;
  for (const { index } of scan.text.slice(start, end).matchAll(/[*_~<]/g)) {
    const at = start + index;
    // Signs inside a style that was already read open nothing of their own.
    if (at < read) continue;
    const styled = textStyles.map((style) => style.read(scan, at, shallow)).find((found) => found !== null);
    // In `q^1^a **b q^2^ c**` the next mark begins at 10, but the bold words from 6 run past it,
    // so the passage ends at 6.
    if (styled && styled.end > end) return at;
    read = styled?.end ?? read;
  }
  return end;
}

/** The rest of the line belongs to the question, as far as no other mark begins. */
export const QuestionMarkupComponent: MarkdownComponent = {
  name: 'QuestionMarkupComponent',
  isBlock: false,
  openings: 'q',
  read(scan, at, nesting) {
    const prefix = scan.at(questionPrefix, at);
    if (!prefix) return null;
    const start = at + prefix[0].length;
    const end = endOfPassage(scan, start);
    // The number is taken only once the prefix has matched, so a failed read uses none up.
    const content = mark(MarkdownOperation.question, scan.text.slice(start, end), prefix[1], nesting.countQuestion());
    // Of two questions about the same words, the first has nothing of its own.
    const passage = content.passage || withoutMarks(scan.text.slice(end, end + 100)).split('\n')[0]!;
    // In `q^1^q^2^abc` the first question gets `abc` as its passage, but its end stays at 4 and
    // its spans stay empty, so the second question is still read.
    return { end, content: { ...content, passage } };
  },
};
