import { log } from '@/base/log';
import { annotatedLists } from './component_lists';
import { MarkPlaces } from './mark_places';
import { type Markup, removeMarkup } from './markup_format';
import { placeMarkup } from './markup_placement';
import { findFree, findPassage, isMarkedAlready } from './markup_search';
import { type ParsedMarkdown, parseMarkdown, placedParagraphs } from './parsed_markdown';
import { shownUnits, unitName } from './shown_units';
import type { TextRange } from './types';

const appendixSeparator = ' \n\n ';

/**
 * Writes a mark around the selected passage, or around a copy of it at the end of the text when it is not found.
 * Answers null when the mark could not be recognised and removed again, or would hide another mark.
 */
export function writeMarkup(text: string, passage: string, markup: Markup, selection: TextRange): string | null {
  if (!passage) {
    log('警告: 收到空的选中文本');
    return null;
  }
  const parsed = parseMarkdown(text, annotatedLists);
  const places = new MarkPlaces(parsed);
  if (isMarkedAlready(places, passage, selection)) return null;
  const found = findPassage(places, passage, selection) ?? findVariant(places, passage);
  let unmarked = text;
  let start: number;
  let end: number;
  if (found === null) {
    unmarked = text + appendixSeparator + passage;
    end = unmarked.length;
    start = end - passage.length;
  } else {
    [start, end] = placeMarkup(text, found, found + passage.length, markup.operation);
    if (!places.isFree(start, end)) return null;
  }
  const marked =
    unmarked.slice(0, start) + markup.prefix + unmarked.slice(start, end) + markup.suffix + unmarked.slice(end);
  if (removeMarkup(marked, markup) !== unmarked || !showsOneMore(parsed, marked, markup)) return null;
  if (found === null) log('在文档末尾添加了备注');
  return marked;
}

/** Whether the views show the new mark, and everything that they showed before. */
function showsOneMore(before: ParsedMarkdown, marked: string, { operation, id }: Markup): boolean {
  const units = shownUnits(parseMarkdown(marked, annotatedLists, { before }));
  const added = units.lastIndexOf(unitName(operation, id));
  return added >= 0 && units.toSpliced(added, 1).join('\n') === shownUnits(before).join('\n');
}

/** The passage as it stands where the source escapes its emphasis signs, or has none. */
function findVariant(places: MarkPlaces, passage: string): number | null {
  const escaped = passage.replaceAll('_', '\\_').replaceAll('*', '\\*');
  const bare = passage.replace(/[_*]/g, '');
  for (const variant of [escaped, bare]) {
    const at = variant ? findFree(places, variant) : null;
    if (at !== null && places.isFree(at, at + passage.length)) return at;
  }
  return null;
}

/** Whether the passage stands in a table, where marks that hold bars have no place. */
export function standsInTable(text: string, passage: string, { start }: TextRange): boolean {
  for (const { paragraph, start: offset } of placedParagraphs(parseMarkdown(text, annotatedLists))) {
    for (const span of paragraph.spans) {
      if (typeof span === 'string' || span.content.kind !== 'table') continue;
      const place = start - offset - span.offset;
      if (start < 0 ? span.source.includes(passage) : place >= 0 && place < span.source.length) return true;
    }
  }
  return false;
}
