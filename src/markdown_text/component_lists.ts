/*
 * Builds the component lists that tell the cutter what a view understands. Each set has
 * `components` for text with blocks and `inlineComponents` for text within a line. The order
 * decides: of the components that may begin at one place, the cutter takes the first that reads
 * something there. The cutter also caches opening characters by list object, so these lists are
 * built once here and must not be changed later.
 */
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
  UnOrderedList,
} from './block_components';
import { HtmlTable, HtmlTag } from './html_tags';
import {
  ATagMd,
  CharacterMd,
  CodeTagMd,
  HighlightTextMd,
  ImageMd,
  InlineCodeMd,
  LatexMath,
  NewLines,
  SourceTag,
} from './inline_components';
import {
  AssociationMarkupComponent,
  FlashcardMarkupComponent,
  HighlightMarkupComponent,
  IdeaMarkupComponent,
  QuestionMarkupComponent,
} from './markup_components';
import { TableMd } from './table_component';
import { BlankMd, HighlightedText, textStyles } from './text_styles';
import type { ComponentLists, MarkdownComponent } from './types';

const lineBlocks = [HTag, UnOrderedList, OrderedList, RadioButtonMd, CheckBoxMd, HrLine];
/**
 * Several of these may begin with `<`, so the general HtmlTag comes last. BlankMd precedes the
 * text styles: `____` is a blank, `_乙_` is italic.
 */
const styles = [InlineCodeMd, CodeTagMd, BlankMd, ...textStyles, HtmlTable, HtmlTag];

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
    CharacterMd,
    IndentMd,
  ],
  inlineComponents: [
    ImageMd,
    ATagMd,
    TableMd,
    ...styles,
    LatexMathMultiLine,
    LatexMath,
    HighlightedText,
    SourceTag,
    CharacterMd,
  ],
};

/**
 * Formulas precede CharacterMd, as both may begin with a backslash. The highlights keep the
 * caller's order, which settles who tries `==` first.
 */
const tail = (highlights: MarkdownComponent[]) => [
  LatexMathMultiLine,
  LatexMath,
  ...highlights,
  SourceTag,
  CharacterMd,
];
/**
 * IndentMd comes last, so it gets an indented line only after the other blocks have refused it.
 */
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

/**
 * Placed before the base components, so that `==idea|||5|||idea-1==` is tried as a mark before
 * HighlightedText sees its `==`.
 */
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
