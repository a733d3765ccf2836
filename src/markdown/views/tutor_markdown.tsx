import { type ClipboardEvent, type CSSProperties, memo, type Ref, useMemo, useRef } from 'react';
import { defaultLists } from '@/markdown_text/component_lists';
import { markWords } from '@/markdown_text/marked_words';
import { type ParsedMarkdown, type ParsedParagraph, parseMarkdown } from '@/markdown_text/parsed_markdown';
import { readSelection } from '@/markdown_text/selected_text';
import { rememberMarkdown } from '@/widgets/copied_markdown';
import { isMoreSelected, readPlaces } from '../marks/view_places';
import styles from './markdown.module.css';
import { paragraphId, renderSpans } from './span_views';
import type { TutorMarkdownConfig } from './tutor_markdown_config';

const defaultConfig: TutorMarkdownConfig = { ...defaultLists, selectable: true };

/** A text of more paragraphs is laid out only where it is seen. */
const screenful = 40;

interface TutorMarkdownProps {
  text: string;
  config?: TutorMarkdownConfig;
  /** The base style of all text; everything inside inherits it. */
  style?: CSSProperties;
  className?: string;
  ref?: Ref<HTMLDivElement>;
  /** The text is still arriving. */
  isGrowing?: boolean;
  /** The words of a search, to be marked. Keep the list: every paragraph renders again with a new one. */
  words?: readonly string[];
}

/** Shows a Markdown text. While the text grows at its end, only the last paragraph renders again. */
export function TutorMarkdown(props: TutorMarkdownProps) {
  const { text, config = defaultConfig, style, className, ref, isGrowing, words } = props;
  const before = useRef<ParsedMarkdown | null>(null);
  const parsed = useMemo(() => {
    before.current = parseMarkdown(text, config, { before: before.current, isGrowing });
    return before.current;
  }, [text, config, isGrowing]);
  const paragraphs = useMemo(
    () =>
      words?.length
        ? parsed.paragraphs.map((paragraph) => ({ ...paragraph, spans: markWords(paragraph.spans, words) }))
        : parsed.paragraphs,
    [parsed, words],
  );
  /** Of a formula, the browser would copy the pieces that were drawn, and of a list no numbers. */
  const copy = (event: ClipboardEvent) => {
    const selection = document.getSelection();
    const places = readPlaces(event.currentTarget, selection);
    const selected = places && readSelection(parsed, places.start, places.end);
    // Of several answers, only the browser copies all.
    if (!selected || isMoreSelected(event.currentTarget, selection!)) return;
    rememberMarkdown(selected.text);
    event.clipboardData.setData('text/plain', selected.text);
    event.preventDefault();
  };
  const looks = [styles.markdown, config.selectable && styles.selectable, paragraphs.length > screenful && styles.long];
  return (
    <div
      ref={ref}
      translate="no"
      className={[...looks, className].filter(Boolean).join(' ')}
      style={style}
      onCopy={copy}
    >
      {inGroups(withQuestions(paragraphs)).map((paragraphs, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a group has nothing but its place
        <ParagraphGroup key={index} paragraphs={paragraphs} config={config} />
      ))}
    </div>
  );
}

interface CountedParagraph {
  paragraph: ParsedParagraph;
  /** Question marks in the paragraphs before; 0 for a paragraph without any. */
  earlierQuestions: number;
}

function withQuestions(paragraphs: readonly ParsedParagraph[]): CountedParagraph[] {
  let questions = 0;
  return paragraphs.map((paragraph) => {
    const earlierQuestions = paragraph.questionCount > 0 ? questions : 0;
    questions += paragraph.questionCount;
    return { paragraph, earlierQuestions };
  });
}

const groupSize = 16;

const inGroups = <Item,>(items: readonly Item[]): Item[][] =>
  Array.from({ length: Math.ceil(items.length / groupSize) }, (_, group) =>
    items.slice(group * groupSize, (group + 1) * groupSize),
  );

interface ParagraphGroupProps {
  paragraphs: readonly CountedParagraph[];
  config: TutorMarkdownConfig;
}

/** Of a long text that grows, React goes through the paragraphs of the last group only. */
const ParagraphGroup = memo(
  ({ paragraphs, config }: ParagraphGroupProps) =>
    paragraphs.map(
      ({ paragraph, earlierQuestions }) =>
        paragraph.source !== '' && (
          <Paragraph key={paragraph.number} paragraph={paragraph} config={config} earlierQuestions={earlierQuestions} />
        ),
    ),
  (before, after) =>
    before.config === after.config &&
    before.paragraphs.length === after.paragraphs.length &&
    before.paragraphs.every(({ paragraph, earlierQuestions }, index) => {
      const same = after.paragraphs[index]!;
      return paragraph === same.paragraph && earlierQuestions === same.earlierQuestions;
    }),
);

interface ParagraphProps extends CountedParagraph {
  config: TutorMarkdownConfig;
}

const Paragraph = memo(({ paragraph, config, earlierQuestions }: ParagraphProps) => (
  <div className={styles.paragraph} data-md-id={paragraphId(paragraph.number)}>
    {renderSpans(paragraph.spans, { config, earlierQuestions })}
  </div>
));
