import type Quill from 'quill/core.js';
import type Clipboard from 'quill/modules/clipboard.js';
import { matchNewline, matchText } from 'quill/modules/clipboard.js';
import Delta, { type AttributeMap, type Op } from 'quill-delta';
import { ListNumbers } from '@/models/list_numbers';
import type { DocumentLine } from './document_lines';
import { writeLines } from './markdown_to_delta';
import { bullet } from './pasted_html';

type Matcher = (typeof Clipboard.DEFAULTS.matchers)[number];

/** Where the editor would read pasted HTML otherwise than its page showed it. */
export const pasteMatchers: Matcher[] = [
  [Node.TEXT_NODE, keepBlanks],
  ['td, th', joinCell],
  ['li, tr', signLine],
];

/** Chats and code editors write line breaks and indents as they are, and only style them. */
function keepBlanks(...[node, delta, scroll]: Parameters<Matcher[1]>): Delta {
  const style = node.parentElement!.closest('[style*="white-space"]')?.getAttribute('style') ?? '';
  const look = /white-space(?:-collapse)?: *((?:pre|break)[\w-]*)/.exec(style)?.[1];
  if (!look) return /[\u2003\u3000]/.test(node.textContent!) ? keepWideBlanks(node as Text, scroll) : delta;
  const text = node.textContent!.replaceAll('\u00A0', ' ');
  const keepsOnlyBreaks = look === 'pre-line' || look === 'preserve-breaks';
  return matchNewline(node, new Delta().insert(keepsOnlyBreaks ? text.replace(/ *\n */g, '\n') : text), scroll);
}

/** Gaps to fill in and indents are made of blanks as wide as a sign. The editor would take them for superfluous ones. */
function keepWideBlanks(node: Text, scroll: Parameters<Matcher[1]>[2]): Delta {
  const wide = '\uFDD0';
  node.data = node.data.replace(/[\u2003\u3000]/g, wide);
  const text = matchText(node as Node as HTMLElement, new Delta(), scroll).ops[0]?.insert as string;
  return matchNewline(node, new Delta().insert(text.replaceAll(wide, '\u3000')), scroll);
}

/** The sign belongs to the first line, as far as that is no item of an inner list. */
function signLine(node: Node, delta: Delta): Delta {
  const { sign } = (node as HTMLElement).dataset;
  if (sign === undefined) return delta;
  const lines = new Delta();
  delta.eachLine(({ ops }, attributes, index) => {
    for (const op of ops) lines.push(op);
    lines.insert('\n', 'sign' in attributes ? attributes : { ...attributes, sign: index === 0 ? sign : null });
  });
  return lines;
}

/** A row becomes a line, as in the tables of answers. */
function joinCell(node: Node, delta: Delta): Delta {
  if (node.parentElement!.dataset.sign === undefined) return delta;
  const cell = new Delta().insert('| ');
  delta.eachLine(({ ops }, { sign }) => {
    if (sign) cell.insert(`${sign} `);
    for (const op of ops) cell.push(op);
    if (ops.length > 0) cell.insert(' ');
  });
  return node.nextSibling ? cell : cell.insert('|');
}

/** Gives lists the editor's numbers where these are the same, and otherwise their own, as text. */
export function readPastedLines(pasted: Delta, quill: Quill): Delta {
  if (!pasted.ops.some(({ attributes }) => attributes && 'sign' in attributes)) return pasted;
  const { index } = quill.selection.savedRange;
  const [line, offset] = quill.getLine(index);
  const format = line!.formats();
  const written = writeLines(readLines(pasted), numbersAbove(quill, index));
  // What the student has written in this line stays as it is.
  const before = offset > 0 ? new Delta().insert('\n', format) : new Delta();
  return before.concat(format.list ? indentText(written) : written);
}

function readLines(pasted: Delta): DocumentLine[] {
  const lines: DocumentLine[] = [];
  let isInQuestion = false;
  pasted.eachLine(({ ops }, attributes) => {
    const line = readLine(ops, attributes);
    lines.push(line);
    if (line.depth > 0) return;
    const sign = String(attributes.sign ?? '');
    // Options stand below their question, and so don't end its list.
    if (isInQuestion && /^[A-Z(（①-⑳]/i.test(sign)) line.depth = 1;
    else isInQuestion = /^\d/.test(sign);
  });
  return lines;
}

function readLine(content: Op[], { sign, list, indent, ...format }: AttributeMap): DocumentLine {
  const depth = Number(indent ?? 0);
  if (sign === undefined) return { content, format: list ? { ...format, list } : format, depth };
  if (sign === null) return { content, format, depth: depth + 1 };
  if (sign === bullet) return { content, format: { ...format, list: 'bullet' }, depth };
  // Further in, the editor counts with letters.
  if (depth === 0 && /^\d+\.$/.test(String(sign))) {
    return { content, format: { ...format, list: 'ordered' }, depth, number: Number.parseInt(String(sign), 10) };
  }
  const text = String(sign).replace(/[!-~]$/, '$& ');
  return { content: text ? [{ insert: text }, ...content] : content, format, depth };
}

function numbersAbove(quill: Quill, index: number): ListNumbers {
  const numbers = new ListNumbers();
  for (const line of quill.getLines(0, index)) {
    const { indent = 0, ...format } = line.formats();
    numbers.pass(format, Number(indent));
  }
  return numbers;
}

/** Text at the margin would end the list in which it is pasted, and the next item would be the first again. */
function indentText(written: Delta): Delta {
  const indented = new Delta();
  written.eachLine(({ ops }, attributes) => {
    for (const op of ops) indented.push(op);
    indented.insert('\n', attributes.list ? attributes : { ...attributes, indent: Number(attributes.indent ?? 0) + 1 });
  });
  return indented;
}
