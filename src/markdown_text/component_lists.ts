import {
  BlockQuote,
  CheckBoxMd,
  CodeBlockMd,
  CustomBlockQuote,
  HrLine,
  HTag,
  IndentMd,
  LatexMathMultiLine,
  OrderedList,
  RadioButtonMd,
  TableMd,
  UnOrderedList,
} from './block_components';
import {
  ATagMd,
  BoldMd,
  HighlightedText,
  HighlightTextMd,
  ImageMd,
  ItalicMd,
  LatexMath,
  NewLines,
  SourceTag,
  StrikeMd,
} from './inline_components';
import {
  AssociationMarkupComponent,
  FlashcardMarkupComponent,
  HighlightMarkupComponent,
  IdeaMarkupComponent,
  QuestionMarkupComponent,
} from './markup_components';
import type { ComponentLists, MarkdownComponent } from './types';

const lineBlocks = [HTag, UnOrderedList, OrderedList, RadioButtonMd, CheckBoxMd, HrLine];
const styles = [StrikeMd, BoldMd, ItalicMd];

/** What a view understands that names no lists of its own. */
export const defaultLists: ComponentLists = {
  components: [
    CodeBlockMd,
    NewLines,
    BlockQuote,
    ImageMd,
    ATagMd,
    TableMd,
    ...lineBlocks,
    ...styles,
    LatexMath,
    LatexMathMultiLine,
    HighlightedText,
    SourceTag,
    IndentMd,
  ],
  inlineComponents: [ImageMd, ATagMd, TableMd, ...styles, LatexMathMultiLine, LatexMath, HighlightedText, SourceTag],
};

const tail = (highlights: MarkdownComponent[]) => [LatexMathMultiLine, LatexMath, ...highlights, SourceTag];
const baseBlocks = (highlights: MarkdownComponent[]) => [
  CodeBlockMd,
  NewLines,
  CustomBlockQuote,
  ImageMd,
  ATagMd,
  TableMd,
  ...lineBlocks,
  ...styles,
  ...tail(highlights),
  IndentMd,
];
const baseInline = (highlights: MarkdownComponent[]) => [ImageMd, ATagMd, ...styles, ...tail(highlights)];

/** Supplements. */
export const baseLists: ComponentLists = {
  components: baseBlocks([HighlightedText]),
  inlineComponents: baseInline([HighlightedText]),
};

/** Answers and cards also show the words that a search found. */
export const answerLists: ComponentLists = {
  components: baseBlocks([HighlightTextMd, HighlightedText]),
  inlineComponents: baseInline([HighlightTextMd, HighlightedText]),
};

const marks = [
  HighlightMarkupComponent,
  IdeaMarkupComponent,
  QuestionMarkupComponent,
  FlashcardMarkupComponent,
  AssociationMarkupComponent,
];

/** A note with its annotations. */
export const annotatedLists: ComponentLists = {
  components: [...marks, ...baseLists.components],
  inlineComponents: [...marks, ...baseLists.inlineComponents],
};

/** The same in reading mode, which shows tables as text. */
export const readingLists: ComponentLists = {
  components: annotatedLists.components.filter((component) => component !== TableMd),
  inlineComponents: annotatedLists.inlineComponents,
};
