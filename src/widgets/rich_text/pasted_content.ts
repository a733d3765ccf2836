import type Quill from 'quill/core.js';
import Delta, { type AttributeMap } from 'quill-delta';
import { log } from '@/base/log';
import { findFormulas, isSurelyFormula } from '@/markdown_text/formulas';
import { tablesAsLists } from '@/markdown_text/tables_as_lists';
import { typedToMarkdown } from '@/markdown_text/typed_text';
import { markdownToDelta } from '@/models/documents/markdown_to_delta';
import { ListNumbers } from '@/models/list_numbers';
import { isCopiedMarkdown, isCopiedTyped } from '../copied_markdown';
import { documentOf } from '../paste/document_of_page';
import { type PastedData, tellLostPictures } from '../paste/pasted_data';
import { type PastedPage, readPastedPage } from '../paste/pasted_page';
import { printedSigns, withUsualSigns } from '../paste/printed_signs';

/** What the clipboard holds, as the editor takes it in at its cursor, which has these formats. */
export function readPasted({ html, text = '' }: PastedData, formats: AttributeMap, quill: Quill): Delta {
  // The editor counts the signs that it is given, and leaves out those of Windows afterwards.
  const plain = withUsualSigns(text).replace(/\r\n?/g, '\n');
  if (formats['code-block'] || formats.code) return new Delta().insert(plain, formats);
  const page = html ? readPageSafely(html, text) : null;
  if (page?.hasLostPictures) tellLostPictures();
  if (page && (page.lines.length > 0 || page.hasLostPictures)) {
    const hasItems = page.lines.some(({ sign }) => sign !== undefined);
    return fitIn(documentOf(page.lines, numbersAbove(quill)), quill, hasItems);
  }
  if (isCopiedMarkdown(text)) {
    // Only blanks are an indent in a document.
    const markdown = isCopiedTyped(text) ? typedToMarkdown(plain.replaceAll('\t', '    ')) : plain;
    const written = markdownToDelta(tablesAsLists(markdown), numbersAbove(quill));
    const hasItems = written.ops.some(({ attributes }) => attributes?.list);
    return fitIn(written, quill, hasItems);
  }
  return withFormulas(plain, formats);
}

/** Null for a page that can't be read. Its plain text is there as well. */
function readPageSafely(html: string, text: string): PastedPage | null {
  try {
    return readPastedPage(html, text);
  } catch (error) {
    log('⚠️ 无法读取粘贴的网页内容: ', error);
    return null;
  }
}

/** Whether a text that was typed at once must be taken in like a pasted one. */
export const isPastedText = (text: string): boolean =>
  /[\r\n]/.test(text) || printedSigns.test(text) || isCopiedMarkdown(text) || findPastedFormulas(text).length > 0;

/** Items begin a line of their own; all else continues the one in which the cursor stands. */
function fitIn(written: Delta, quill: Quill, hasItems: boolean): Delta {
  if (!hasItems) return withoutLastBreak(written);
  const [line, offset] = quill.getLine(quill.selection.savedRange.index);
  const format = line!.formats();
  // What the student has written in this line stays as it is.
  const before = offset > 0 ? new Delta().insert('\n', format) : new Delta();
  return withoutLastBreak(before.concat(format.list ? indentText(written) : written));
}

/** The line behind which the text is put has its own. */
export function withoutLastBreak(written: Delta): Delta {
  const { insert, attributes } = written.ops.at(-1) ?? {};
  return typeof insert === 'string' && insert.endsWith('\n') && !attributes
    ? written.slice(0, written.length() - 1)
    : written;
}

const findPastedFormulas = (text: string) => findFormulas(text).filter(isSurelyFormula);

/** Formulas in a text are drawn, as everywhere. */
function withFormulas(text: string, formats: AttributeMap): Delta {
  const written = new Delta();
  let end = 0;
  for (const formula of findPastedFormulas(text)) {
    const tex = formula.tex.trim();
    written.insert(text.slice(end, formula.start), formats);
    written.insert(formula.isInline ? { 'latex-inline': tex } : { latex: tex }, formats);
    end = formula.end;
  }
  return written.insert(text.slice(end), formats);
}

function numbersAbove(quill: Quill): ListNumbers {
  const numbers = new ListNumbers();
  for (const line of quill.getLines(0, quill.selection.savedRange.index)) {
    const { indent = 0, ...format } = line.formats();
    numbers.pass(format, Number(indent));
  }
  return numbers;
}

/** Text at the margin would end the list in which it is pasted, and the next item would be the first again. */
export function indentText(written: Delta): Delta {
  const indented = new Delta();
  written.eachLine(({ ops }, attributes) => {
    for (const op of ops) indented.push(op);
    indented.insert('\n', attributes.list ? attributes : { ...attributes, indent: Number(attributes.indent ?? 0) + 1 });
  });
  return indented;
}
