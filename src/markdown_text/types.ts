import type { LiteralContent } from './literals';
import type { MarkdownOperation } from './markup_format';
import type { TextScan } from './text_scan';

/** A selection or another stretch of a text in UTF-16 units, the end excluded. */
export interface TextRange {
  readonly start: number;
  readonly end: number;
}

/** What a text is cut into: plain text, or a stretch that a component claimed. */
export type MarkdownSpan = string | ComponentSpan;

export interface ComponentSpan {
  /** The fixed name of the component; the class names of a production build are shortened. */
  readonly name: string;
  readonly source: string;
  /** Where the stretch starts, counted from the start of its paragraph. */
  readonly offset: number;
  /** How many levels a block is indented. */
  readonly level: number;
  readonly content: SpanContent;
}

/** A text of its own inside a paragraph: a list item, a label, a table cell. */
export interface NestedText {
  readonly text: string;
  readonly spans: readonly MarkdownSpan[];
}

/** "Index" stands low, as in H₂O, and "power" high. */
export type TextLook = 'bold' | 'italic' | 'strike' | 'underline' | 'highlight' | 'index' | 'power';

/** An annotation around a passage of the note. */
export interface MarkContent {
  readonly kind: 'mark';
  readonly operation: MarkdownOperation;
  /** Empty when the mark names none. */
  readonly id: string;
  readonly passage: string;
  /** The passage with what may stand in a line. */
  readonly spans: readonly MarkdownSpan[];
  /** The place of a question mark among those of its paragraph, from 1; 0 for all others. */
  readonly number: number;
}

/** What is to be drawn for a claimed stretch. Plain data: it is made and tested without a page. */
export type SpanContent =
  /** `lead` is the length of the sign before the words. */
  | { readonly kind: 'styled'; readonly look: TextLook; readonly lead: number; readonly spans: readonly MarkdownSpan[] }
  | { readonly kind: 'gap' }
  | { readonly kind: 'blank'; readonly text: string }
  | { readonly kind: 'character'; readonly text: string }
  | { readonly kind: 'highlight'; readonly text: string }
  | { readonly kind: 'link'; readonly text: string }
  | { readonly kind: 'image'; readonly address: string; readonly width?: number; readonly height?: number }
  | { readonly kind: 'source'; readonly number: string }
  | { readonly kind: 'code'; readonly language: string; readonly code: string; readonly isClosed: boolean }
  | { readonly kind: 'heading'; readonly level: number; readonly spans: readonly MarkdownSpan[] }
  | { readonly kind: 'rule' }
  | { readonly kind: 'choice'; readonly isRound: boolean; readonly isChosen: boolean; readonly label: NestedText }
  | { readonly kind: 'listItem'; readonly number: string | null; readonly item: NestedText }
  | { readonly kind: 'table'; readonly hasHeader: boolean; readonly rows: readonly (readonly (NestedText | null)[])[] }
  | { readonly kind: 'indented'; readonly spans: readonly MarkdownSpan[] }
  | { readonly kind: 'quote'; readonly spans: readonly MarkdownSpan[] }
  | LiteralContent
  | MarkContent;

/** The constructs that a view knows. Of those that begin at one place the first in the list wins. */
export interface ComponentLists {
  readonly components: readonly MarkdownComponent[];
  /** Those of a text inside a construct. */
  readonly inlineComponents: readonly MarkdownComponent[];
}

/** One construct of the language. It holds no state; one object serves all views. */
export interface MarkdownComponent {
  readonly name: string;
  /** Whether the construct may begin at the start of a line, with whatever character. */
  readonly isBlock: boolean;
  /** The characters with which the construct may begin elsewhere. */
  readonly openings: string;
  /** Reads the construct that begins exactly at `at`; null when there is none. */
  read(scan: TextScan, at: number, nesting: Nesting): Found | null;
}

export interface Found {
  readonly end: number;
  readonly content: SpanContent;
}

/** Cuts the texts inside a construct. Offsets count from the start of the construct. */
export interface Nesting {
  inline(text: string): MarkdownSpan[];
  blocks(text: string): MarkdownSpan[];
  /** A text of its own. */
  nested(text: string, list: keyof ComponentLists): NestedText;
  /** Counts the question marks of the paragraph, from 1. */
  countQuestion(): number;
}
