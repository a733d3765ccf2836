/*
 * Turns the parsed spans of a paragraph into React nodes. renderSpans keeps strings as text and
 * hands every other span to renderSpan, which picks a view by its kind and comes back to
 * renderSpans for nested content, with the same context all the way down. Builders from the config
 * go first, and the default views stand in where one is absent. The offset of a span is its React
 * key, and data-embed marks what the selection code counts as one character.
 */
import type { ReactNode } from 'react';
import type { ComponentSpan, MarkdownSpan, NestedText } from '@/markdown_text/types';
import { Formula } from '@/widgets/katex/formula';
import { ChoiceView, HeadingView, ListItemView, TableView } from './block_views';
import { CodeField } from './code_field';
import styles from './markdown.module.css';
import { NetworkImage } from './network_image';
import type { TutorMarkdownConfig } from './tutor_markdown_config';

/** What the spans of one paragraph share. */
export interface SpanContext {
  readonly config: TutorMarkdownConfig;
  /** Question marks in the paragraphs before. */
  readonly earlierQuestions: number;
}

export const paragraphId = (paragraph: number) => `md_paragraph_${paragraph}`;
/**
 * Reads the number back from the end of the id: "md_paragraph_12" gives 12. An element without
 * such an id makes this throw.
 */
export const paragraphNumber = (element: Element) => Number(/\d+$/.exec(element.getAttribute('data-md-id')!)![0]);

/** Cells up to this length are not broken into lines. */
const shortCell = 8;

/**
 * Two signs at most, so "）。" stays with its formula while the rest of a longer run may still wrap.
 */
const closingPunctuation = /^[\p{Pe}\p{Pf}，。、；：！？,.;:!?%]{1,2}/u;

/** Plain text stays text, so that a paragraph has no more elements than constructs. */
export function renderSpans(spans: readonly MarkdownSpan[], context: SpanContext): ReactNode[] {
  const views: ReactNode[] = [];
  // How much of the next string already stands beside the formula before it. For a formula
  // followed by "，则" the comma goes into the unbroken span, taken becomes 1, and the string itself
  // is added as "则". Without this count the comma would show twice.
  let taken = 0;
  spans.forEach((span, index) => {
    if (typeof span === 'string') {
      views.push(taken > 0 ? span.slice(taken) : span);
      taken = 0;
      return;
    }
    const view = renderSpan(span, context, index === 0);
    const next = spans[index + 1];
    const punctuation = typeof next === 'string' && isInlineFormula(span) ? closingPunctuation.exec(next)?.[0] : null;
    taken = punctuation?.length ?? 0;
    views.push(
      punctuation ? (
        <span key={span.offset} className={styles.unbroken}>
          {view}
          {punctuation}
        </span>
      ) : (
        view
      ),
    );
  });
  return views;
}

/** Blanks up to this length stay in one line. */
const longestUnbroken = 20;

/** The underscores give the stroke its length; only the blank's number shows. */
const blank = (text: string): ReactNode => {
  // "__12__" is split at 12 into two runs of underscores with a bold 12 between them. A blank
  // without digits is returned as it is.
  const number = /\d+/.exec(text)?.[0];
  return number
    ? text.split(number).flatMap((run, index) => (index > 0 ? [<b key={number}>{number}</b>, run] : [run]))
    : text;
};

const isInlineFormula = ({ content }: ComponentSpan) => content.kind === 'formula' && content.isInline;

const renderNested = (text: NestedText, context: SpanContext): ReactNode => (
  <div className={styles.nested}>{renderSpans(text.spans, context)}</div>
);

/**
 * isFirst refers to the list of spans at hand, so a heading that opens a quote counts as first
 * there, wherever the quote stands. Only headings use it.
 */
function renderSpan({ content, level, offset: key }: ComponentSpan, context: SpanContext, isFirst: boolean): ReactNode {
  const { config } = context;
  const text = (className: string | undefined, children: ReactNode) => (
    <span key={key} className={className}>
      {children}
    </span>
  );
  // What is embedded counts as one character of a selection, which takes it whole.
  const embedded = (className: string | undefined, children: ReactNode) => (
    <span key={key} data-embed="" className={className}>
      {children}
    </span>
  );
  // The empty string is enough to mark an embedded block, since only the presence of the attribute
  // is tested; undefined leaves it out. Level 2 is indented by 40 pixels.
  const block = (children: ReactNode, embed?: '') => (
    <div
      key={key}
      data-embed={embed}
      className={styles.block}
      style={level > 0 ? { paddingLeft: 20 * level } : undefined}
    >
      {children}
    </div>
  );
  switch (content.kind) {
    case 'styled': {
      const words = renderSpans(content.spans, context);
      if (content.look === 'highlight' && config.highlightBuilder)
        return text(undefined, config.highlightBuilder(words));
      return text(styles[content.look], words);
    }
    case 'gap':
      return text(styles.gap, '\n\n');
    case 'blank':
      return text(
        content.text.length > longestUnbroken ? styles.blank : `${styles.blank} ${styles.unbroken}`,
        blank(content.text),
      );
    case 'character':
      return text(undefined, content.text);
    case 'inlineCode':
      return text(styles.inlineCode, content.code);
    case 'highlight':
      if (config.highlightBuilder) return text(undefined, config.highlightBuilder(content.text));
      return text(styles.highlight, content.text);
    case 'link':
      return text(styles.link, content.text);
    case 'source':
      return embedded(styles.source, content.number);
    case 'image':
      return embedded(undefined, config.imageBuilder?.(content.address) ?? <NetworkImage {...content} />);
    case 'formula': {
      const { tex, isInline } = content;
      // A builder that returns null or undefined also leads to the default Formula, which shows
      // the bare TeX if it can't draw it.
      const formula = config.latexBuilder?.(tex, isInline) ?? <Formula {...content} fallback={() => tex} />;
      return isInline ? embedded(undefined, formula) : block(formula, '');
    }
    case 'code':
      return block(
        config.codeBuilder?.(content.language, content.code, content.isClosed) ?? (
          <CodeField language={content.language} code={content.code} />
        ),
      );
    case 'heading':
      return block(
        <HeadingView {...{ level: content.level, isFirst }}>{renderSpans(content.spans, context)}</HeadingView>,
      );
    case 'rule':
      return block(<div className={styles.rule} />);
    case 'choice':
      return block(<ChoiceView {...content}>{renderNested(content.label, context)}</ChoiceView>);
    case 'listItem':
      return block(<ListItemView number={content.number}>{renderNested(content.item, context)}</ListItemView>);
    case 'table': {
      // A null cell stays null: TableView hides a row from screen readers only if all its cells
      // are null. Eight characters still count as short, nine don't.
      const rows = content.rows.map((cells) =>
        cells.map((cell) => cell && { isShort: cell.text.length <= shortCell, view: renderNested(cell, context) }),
      );
      return block(<TableView hasHeader={content.hasHeader} rows={rows} />);
    }
    case 'indented':
      return block(renderSpans(content.spans, context));
    case 'quote':
      return block(<div className={styles.quote}>{renderSpans(content.spans, context)}</div>);
    case 'mark': {
      const passage = renderSpans(content.spans, context);
      // A question's number counts within its paragraph: number 2 after three earlier questions is
      // passed on as 5. The 0 of other marks stays 0, because the sum is skipped for it.
      return text(
        undefined,
        config.markBuilder?.(content, passage, content.number && context.earlierQuestions + content.number) ?? passage,
      );
    }
  }
}
