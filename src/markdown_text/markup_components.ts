import { LatexMathMultiLine } from './block_components';
import { generate } from './generate';
import { HighlightEnds } from './highlight_ends';
import { LatexMath } from './inline_components';
import { MarkdownOperation, markupPatterns } from './markup_format';
import type { ComponentLists, MarkContent, MarkdownComponent } from './types';

const formulas: ComponentLists = { components: [LatexMathMultiLine, LatexMath], inlineComponents: [] };

const mark = (operation: MarkdownOperation, passage: string, id = '', number = 0): MarkContent => ({
  kind: 'mark',
  operation,
  id,
  passage,
  spans: generate(passage, formulas),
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
      return found && { end: at + found[0].length, content: mark(operation, found[1]!, found[2]) };
    },
  };
}

export const IdeaMarkupComponent = bracketed('IdeaMarkupComponent', MarkdownOperation.idea);
export const FlashcardMarkupComponent = bracketed('FlashcardMarkupComponent', MarkdownOperation.flashcard);
export const AssociationMarkupComponent = bracketed('AssociationMarkupComponent', MarkdownOperation.association);

const question = new RegExp(markupPatterns.question, 'y');

/** The rest of the line belongs to the question. */
export const QuestionMarkupComponent: MarkdownComponent = {
  name: 'QuestionMarkupComponent',
  isBlock: false,
  openings: 'q',
  read(scan, at, nesting) {
    const found = scan.at(question, at);
    if (!found) return null;
    const content = mark(MarkdownOperation.question, found[2]!, found[1], nesting.countQuestion());
    return { end: at + found[0].length, content };
  },
};
