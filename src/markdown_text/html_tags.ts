import { numberOfItem } from './html_lists';
import type { TextScan } from './text_scan';
import type { MarkdownComponent, NestedText } from './types';

/**
 * Models write some things in HTML. A tag that a text merely speaks of has no end tag, and is shown as it stands.
 */
const attributes = String.raw`(?:\s[^<>\n]*)?`;

const tableStart = new RegExp(`<table${attributes}>`, 'iy');
const tableEnd = /<\/table>/gi;
const rowStart = new RegExp(`<tr${attributes}>`, 'i');
const cell = new RegExp(`<t([hd])${attributes}>((?:(?!</?t[hdr]\\b|</t(?:head|body|able)).)*)`, 'gis');

export const HtmlTable: MarkdownComponent = {
  name: 'HtmlTable',
  isBlock: false,
  openings: '<',
  read(scan, at, nesting) {
    if (!scan.at(tableStart, at)) return null;
    const closing = scan.next(tableEnd, at);
    if (!closing) return null;
    const end = closing.index + closing[0].length;
    const [, ...sources] = scan.text.slice(at, end).split(rowStart);
    const rows = sources.map((source) =>
      Array.from(source.matchAll(cell), ([, , text]): NestedText | null =>
        text!.trim() === '' ? null : nesting.nested(text!.trim(), 'inlineComponents'),
      ),
    );
    const filled = rows.filter((cells) => cells.some(Boolean));
    const hasHeader = /<th[\s>]/i.test(sources[0] ?? '');
    return filled.length > 0 ? { end, content: { kind: 'table', hasHeader, rows: filled } } : null;
  },
};

const blocks = 'p|pre|div|section|article|figure|blockquote|ul|ol|li|dl|dt|dd|table|tr';
const others = 'thead|tbody|td|th|span|font|center|small|big|a|label|h[1-6]|summary|mark|ins|code';
const tag = new RegExp(`<(?:(?<block>${blocks})|${others})${attributes}>(?<rest>\\n?)`, 'iy');
const endTag = new RegExp(`</(?:(?<block>${blocks})|(?<cell>t[hd])|${others})>(?<rest>\\n?)`, 'iy');
/** Such a tag has begun a line already. */
const behindBlock = new RegExp(`(?<=<(?:/?(?:${blocks})${attributes}|br *\\/?)>)`, 'iy');
const anyEndTag = new RegExp(`</(?:${blocks}|${others})>`, 'gi');

/** Tags that only arrange a text are not shown, but begin and end its lines. */
export const HtmlTag: MarkdownComponent = {
  name: 'HtmlTag',
  isBlock: false,
  openings: '<',
  read(scan, at) {
    const { text } = scan;
    if (isExplained(scan, text[at + 1] === '/' ? text.lastIndexOf('<', at - 1) : at)) return null;
    const opening = scan.at(tag, at);
    const found = opening ?? scan.at(endTag, at);
    if (!found) return null;
    const end = at + found[0].length;
    const { block, cell, rest } = found.groups!;
    const isLineStart = at === 0 || text[at - 1] === '\n';
    // Alone in its line, it takes the line away with it.
    if (rest && isLineStart) return { end, content: { kind: 'character', text: '' } };
    const isFollowed = end < text.length && !rest && !text.startsWith('</', end);
    if (opening) {
      // It may end only below a blank line.
      const isAlone = isLineStart && end === text.length;
      if (!rest && !isAlone && text[end] !== '<' && !scan.next(anyEndTag, end)) return null;
      const begins = block && !isLineStart && !scan.at(behindBlock, at);
      const number = block?.toLowerCase() === 'li' ? numberOfItem(scan, end - rest!.length) : null;
      const sign = number ? `${number}. ` : block?.toLowerCase() === 'li' ? '• ' : '';
      return { end, content: { kind: 'character', text: (begins ? '\n' : '') + sign + rest } };
    }
    const shown = isFollowed && block ? '\n' : isFollowed && cell ? '　' : rest!;
    return { end, content: { kind: 'character', text: shown } };
  },
};

/** Nothing between the tags, or what only joins their names: "<p>和</p>". */
const emptyPair = /<([a-z][a-z\d]*)(?!\s[^<>]*\b(?:id|name|class)=)(?:\s[^<>\n]*)?>(?: *|[和与及、~]|\.{3}|…+)<\/\1>/iy;

/** Whether words beside a pair of tags speak of it: "用<p></p>表示段落". Tags that arrange a text stand beside others. */
function isExplained(scan: TextScan, at: number): boolean {
  const pair = at < 0 ? null : scan.at(emptyPair, at);
  return pair !== null && Boolean(scan.at(behindWord, at) ?? scan.at(beforeWord, at + pair[0].length));
}

const behindWord = /(?<=[^\s<>] *)/y;
const beforeWord = / *[^\s<>]/y;

/** A cell, an item or bold words that are nothing but a tag name it. */
export const namesTag = (text: string) => /^<(?!br|details)([a-z][a-z\d]*)>(?:<\/\1>)?$/i.test(text);
