/*
 * Checks the way from a parsed note through its read pieces to a selection, and marks written back
 * into notes. The first test turns sample words into view places and compares the selected text
 * and the range of its passage. The other two run over whole school notes, where text pieces must
 * match their source and written marks must be parsed again.
 */
import { expect, test } from 'vitest';
import { annotatedLists } from './component_lists';
import { createMarkup, MarkdownOperation } from './markup_format';
import { writeMarkup } from './markup_writer';
import { parseMarkdown } from './parsed_markdown';
import { readSpans, sizeOf } from './read_spans';
import { notes } from './school_notes';
import { readSelection, type ViewPlace } from './selected_text';
import type { MarkContent, MarkdownSpan, TextRange } from './types';

const parse = (text: string) => parseMarkdown(text, annotatedLists);

// A null in the fourth column means no selection at all, in the last one that no passage can take
// a mark. Of equally long passages the later wins: from 球 to 反 the stretches 自己 and 发光 both have
// two characters, and 发光 is expected.
test.each([
  // Markdown, first and last selected text, what is selected, where a mark would go
  ['设 x，则 x 为实数', '则 x', '为', '则 x 为', '设 x，|则 x 为|实数'],
  ['设 $x$，则 $x^2$ 为实数', '，则', ' 为', '，则 $x^2$ 为', '设 $x$|，则| $x^2$ 为实数'],
  ['$x$', '￼', '￼', '$x$', null],
  ['月球~~自己**发光**~~反射', '球', '反', '球~~自己发光~~反', '月球~~自己**|发光|**~~反射'],
  ['设**数列** $$y$$ 的', '设', '的', '设数列 $$y$$ 的', '设**|数列|** $$y$$ 的'],
  ['甲==idea|||乙丙|||idea-7==丁戊己', '丙', '戊', '丙丁戊', '甲==idea|||乙丙|||idea-7==|丁戊|己'],
  ['hp^h-7^甲乙$x$hs^h-7^丙', '乙', '￼', '乙$x$', null],
  ['- 甲\n- 乙\n13. 丙1丁', '乙', '1', '乙\n13. 丙1', '- 甲\n- 乙\n13. |丙1|丁'],
  ['1. 甲乙\n2. 丙\n\n3. 丁', '甲乙', '丁', '1. 甲乙\n2. 丙\n\n3. 丁', '1. |甲乙|\n2. 丙'],
  ['1. 甲乙\n2. 丙', '甲乙', '乙', '甲乙', '1. |甲乙|\n2. 丙'],
  ['> 甲乙\n> > 丙丁戊', '乙', '丁', '乙\n丙丁', '> 甲乙\n> > |丙丁|戊'],
  ['## 标题\n见[链接](http://a.cn)。', '题', '链', '题\n见链', '## 标题\n|见|[链接](http://a.cn)。'],
  ['| 甲 | 1 |\n|---|---|\n| 1 | 22 |', '甲', '22', '甲\t1\n1\t22', '| 甲 | 1 |\n|---|---|\n| 1 | |22| |'],
  [
    '| | 甲 | 乙 |\n|---|---|---|\n| 丙 | | 22 |',
    '甲',
    '22',
    '\t甲\t乙\n丙\t\t22',
    '| | 甲 | 乙 |\n|---|---|---|\n| 丙 | | |22| |',
  ],
  ['```js\nlet js;\n```', 'js', 'js', 'js', null],
  ['  甲乙\n\n\n\n丙丁戊', '乙', '丁', '乙\n\n\n\n丙丁', '|丙丁|戊'],
  ['甲 \n乙', ' ', '\n', null, null],
])('%j from %j to %j', (markdown, first, last, text, expected) => {
  const parsed = parse(markdown);
  // Rebuilt with as many characters as `sizeOf` counts, so that an index in this string is a valid
  // view offset: a formula takes one, a break none.
  const shown = parsed.paragraphs.map(({ spans }) =>
    readSpans(spans)
      .map((piece) => (piece.kind === 'embedded' ? '￼' : piece.text.slice(0, sizeOf(piece))))
      .join(''),
  );
  const placeOf = (wanted: string, distance: number): ViewPlace => {
    // The first occurrence is taken, so sample words must not appear earlier by chance.
    const paragraph = shown.findIndex((line) => line.includes(wanted));
    return { paragraph, offset: shown[paragraph]!.indexOf(wanted) + distance };
  };
  // The end lies behind its words: 丙 to 戊 in 甲乙丙丁戊己 gives offsets 2 and 5.
  const selected = readSelection(parsed, placeOf(first, 0), placeOf(last, last.length));
  expect(selected?.text ?? null).toBe(text);
  const passage = selected?.passage ?? null;
  const marked = passage && withBars(parsed.paragraphs[passage.paragraph]!.source, passage.range);
  expect(marked).toBe(expected);
});

const withBars = (source: string, { start, end }: TextRange) =>
  `${source.slice(0, start)}|${source.slice(start, end)}|${source.slice(end)}`;

test('everything that school notes show is known by its place in the source', () => {
  for (const text of Object.values(notes)) {
    for (const { source, spans } of parse(text).paragraphs) {
      for (const piece of readSpans(spans)) {
        if (piece.kind === 'text') expect(source.slice(piece.start, piece.end)).toBe(piece.text);
      }
    }
  }
});

test('marks written into school notes are shown, with their passage and id', () => {
  let written = 0;
  for (const [subject, note] of Object.entries(notes)) {
    for (const [number, operation] of Object.values(MarkdownOperation).entries()) {
      for (let from = 0; from < note.length; from += 97) {
        const passage = note.slice(from, from + 6);
        const marked = writeMarkup(note, passage, createMarkup(operation, `${number}0`), {
          start: from,
          end: from + 6,
        });
        if (marked === null) continue;
        written++;
        const marks = parse(marked).paragraphs.flatMap(({ spans }) => marksIn(spans));
        // Arrays must agree in length here too, so exactly one mark may be found.
        expect(marks, `${subject} ${from}`).toMatchObject([{ operation, id: `${number}0` }]);
      }
    }
  }
  // Places that take no mark are skipped; without this, skipping them all would pass.
  expect(written).toBeGreaterThan(200);
});

/** Marks at any depth. */
function marksIn(value: readonly MarkdownSpan[] | object): MarkContent[] {
  // A mark ends the descent; one inside it would not be counted.
  if ('kind' in value && value.kind === 'mark') return [value as MarkContent];
  return Object.values(value).flatMap((inner) => (inner && typeof inner === 'object' ? marksIn(inner) : []));
}
