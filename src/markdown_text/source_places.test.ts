/*
 * Runs each school note through `sourceOfPlace` and back through `placeOfSource`, walking the read
 * pieces while counting offsets as a selection does.
 */
import { expect, test } from 'vitest';
import { baseLists } from './component_lists';
import { parseMarkdown } from './parsed_markdown';
import { readSpans, sizeOf } from './read_spans';
import { notes } from './school_notes';
import { placeOfSource, sourceOfPlace } from './source_places';

test.each(Object.entries(notes))(
  'every character that the note on %s shows is found in its Markdown, and back',
  (_, note) => {
    const parsed = parseMarkdown(note, baseLists);
    let count = 0;
    for (const { number, spans } of parsed.paragraphs) {
      let offset = 0;
      for (const piece of readSpans(spans)) {
        // Between two stretches, the place belongs to the end of the first.
        for (let index = 1; piece.kind === 'text' && index < piece.text.length; index++) {
          const place = { paragraph: number, offset: offset + index };
          const source = sourceOfPlace(parsed, place);
          // The place lies before this character, so the source offset must point at it in the
          // whole note.
          expect(note[source], `after ${piece.text.slice(0, index)}`).toBe(piece.text[index]);
          expect(placeOfSource(parsed, source)).toEqual(place);
          count++;
        }
        // Pieces that are not checked move the offset as well, a formula by one and a break by
        // none.
        offset += sizeOf(piece);
      }
    }
    // Fails if the loops hardly checked anything.
    expect(count).toBeGreaterThan(50);
  },
);
