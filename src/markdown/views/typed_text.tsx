import { memo, useMemo } from 'react';
import { defaultLists } from '@/markdown_text/component_lists';
import { markWords } from '@/markdown_text/marked_words';
import { cutTypedText } from '@/markdown_text/typed_text';
import { renderBuilders } from './render_builders';
import { renderSpans, type SpanContext } from './span_views';

interface TypedTextProps {
  text: string;
  /** The words of a search, to be marked. */
  words?: readonly string[];
}

/** What a student has typed, sign by sign, with the formulas and tables that they have pasted. */
export const TypedText = memo(({ text, words }: TypedTextProps) => {
  const spans = useMemo(() => {
    const cut = cutTypedText(text);
    return words?.length ? markWords(cut, words) : cut;
  }, [text, words]);
  return <span style={{ whiteSpace: 'pre-wrap' }}>{renderSpans(spans, context)}</span>;
});

const context: SpanContext = {
  config: { ...defaultLists, ...renderBuilders, highlightBuilder: (words) => <mark>{words}</mark> },
  earlierQuestions: 0,
};
