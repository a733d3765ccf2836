/*
 * Checks that a selection made in one reading of a note still marks the same words after the text
 * around them has changed. readSelection turns offsets in the shown text into a passage with its
 * range in the paragraph, and markedText writes the mark into the newer text. Further cases cover
 * styled neighbours and the removal of question marks by unmarkedText.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { annotatedLists } from './component_lists';
import { MarkdownOperation } from './markup_format';
import { parseMarkdown, placedParagraphs } from './parsed_markdown';
import { markedText, unmarkedText } from './passage_mark';
import { readSpans, sizeOf } from './read_spans';
import { notes } from './school_notes';
import { readSelection } from './selected_text';

const { question } = MarkdownOperation;
const textOf = ({ text }: { text: string }) => text;

test('a mark stands where the words were selected, whatever was written around them meanwhile', () => {
  const random = randomNumbers(11);
  const below = (end: number) => Math.floor(random() * end);
  const texts = Object.values(notes);
  let count = 0;
  for (let round = 0; round < 600; round++) {
    const note = texts[below(texts.length)]!;
    const parsed = parseMarkdown(note, annotatedLists);
    const { paragraph, start } = placedParagraphs(parsed)[below(parsed.paragraphs.length)]!;
    const { number, source, spans } = paragraph;
    const size = readSpans(spans).reduce((sum, piece) => sum + sizeOf(piece), 0);
    const offset = below(size);
    const selected = readSelection(
      parsed,
      { paragraph: number, offset },
      { paragraph: number, offset: offset + 1 + below(4) },
    );
    // Rounds without a passage, or whose words take no mark even in the unchanged note, say
    // nothing about changes and are skipped.
    if (!selected?.passage || markedText(note, selected, question, '77') === null) continue;
    const { text, range } = selected.passage;
    // The range counts from the start of the paragraph, so that start is added to get the place in
    // the note.
    const [before, behind] = [note.slice(0, start + range.start), note.slice(start + range.start)];
    // Another question in the same paragraph, where that begins with words.
    const isMarked = /^[一-龥]/.test(source) && range.start > 0;
    const now = isMarked ? `${before.slice(0, start)}q^5^${before.slice(start)}` : before;
    // The same words now stand twice in front of the note, so neither the old position nor the
    // first match leads to the right place.
    const added = `${text}，${text}。\n\n`;
    const marked = markedText(added + now + behind, selected, question, '77');
    expect(marked, `${text} in ${source}`).toBe(`${added}${now}q^77^${behind}`);
    count++;
  }
  expect(count).toBeGreaterThan(300);
});

test('in a sentence that was torn apart, the nearest equal words are marked', () => {
  // Offsets 5 to 7 are the second 速率. The added 。 moves it to 6, one away from its old place,
  // while the first one at 1 is four away.
  const parsed = parseMarkdown('甲速率=乙速率', annotatedLists);
  const selected = readSelection(parsed, { paragraph: 0, offset: 5 }, { paragraph: 0, offset: 7 })!;
  expect(markedText('甲速率。=乙速率', selected, question, '7')).toBe('甲速率。=乙q^7^速率');
});

test('words beside a mark look as they did before', () => {
  const shown = (text: string) =>
    readSpans(parseMarkdown(text, annotatedLists).paragraphs[0]!.spans).map(textOf).join('');
  const styled = ['*斜*', '_斜_', '**粗**', '~~删~~', '==亮==', '<u>下</u>', '*is*', '_{n+1}', '^{3}', '2*3*'];
  for (const words of styled) {
    for (const [before, behind] of [
      [words, ''],
      ['', words],
      ['', `是${words}`],
    ]) {
      for (const passage of ['甲乙', 'ab', '(1)']) {
        const text = `前，${before}${passage}${behind}，后`;
        for (const operation of Object.values(MarkdownOperation)) {
          // The two characters of 前， come first: behind *斜* the passage 甲乙 runs from 5 to 7.
          const range = { start: 2 + before!.length, end: 2 + before!.length + passage.length };
          const marked = markedText(
            text,
            { text: passage, passage: { text: passage, paragraph: 0, range } },
            operation,
            '5',
          );
          // A refusal passes, as both sides are then null. A style broken by a written mark would
          // show its signs in the text.
          expect(marked && shown(marked)).toBe(marked && shown(text));
        }
      }
    }
  }
});

// The same signs stay in code, in a formula and in a table row, but go from a quotation.
test.each([
  ['甲q^2^乙', '甲乙'],
  ['`F=kq^2^`，$kq^2^$，甲q^2^乙', '`F=kq^2^`，$kq^2^$，甲乙'],
  ['`F=kq^2^`', '`F=kq^2^`'],
  ['> 甲\n> q^2^乙\n\n| q^2^ |', '> 甲\n> 乙\n\n| q^2^ |'],
])('of %j only the mark of a question is taken out', (markdown, rest) => {
  expect(unmarkedText(markdown, question, '2')).toBe(rest);
});
