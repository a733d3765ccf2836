import Embed from 'quill/blots/embed.js';
import Quill, { type Range } from 'quill/core.js';
import { AlignClass } from 'quill/formats/align.js';
import { BackgroundStyle } from 'quill/formats/background.js';
import Blockquote from 'quill/formats/blockquote.js';
import Bold from 'quill/formats/bold.js';
import CodeBlock, { Code } from 'quill/formats/code.js';
import { ColorStyle } from 'quill/formats/color.js';
import Header from 'quill/formats/header.js';
import Indent from 'quill/formats/indent.js';
import Italic from 'quill/formats/italic.js';
import List from 'quill/formats/list.js';
import Script from 'quill/formats/script.js';
import { SizeClass } from 'quill/formats/size.js';
import Strike from 'quill/formats/strike.js';
import Underline from 'quill/formats/underline.js';
import Clipboard from 'quill/modules/clipboard.js';
import Delta, { type Op } from 'quill-delta';
import { type RichText, type RichTextOperation, readRichText, richTextToModelText } from '@/models/rich_text';
import { DividerEmbed, LaTexFormulaEmbed, LaTexInlineFormulaEmbed, UnknownEmbed } from './embeds';
import { ExternalLink } from './external_link';
import { guideInput } from './native_input';
import { preparePastedHtml } from './pasted_html';
import { pasteMatchers, readPastedLines } from './pasted_text';

/** The editor's own code lines drop every embed. */
class CodeLine extends CodeBlock {
  static override allowedChildren = [...CodeBlock.allowedChildren, Embed];
}

/** Copies formulas as their source; the editor's own text leaves them out. */
class RichTextClipboard extends Clipboard {
  override onCopy(range: Range, isCut: boolean) {
    return { ...super.onCopy(range, isCut), text: richTextToModelText(readDocument(this.quill, range)) };
  }

  /** One step to undo, however soon after another. */
  override onPaste(...pasted: Parameters<Clipboard['onPaste']>): void {
    this.quill.history.cutoff();
    super.onPaste(...pasted);
    this.quill.history.cutoff();
  }

  protected override normalizeHTML(page: Document): void {
    preparePastedHtml(page);
    super.normalizeHTML(page);
  }

  /** Black on white is how the page looked that a text comes from; in the dark theme it could not be read. */
  protected override convertHTML(html: string): Delta {
    const { ops } = readPastedLines(super.convertHTML(html), this.quill);
    return new Delta(
      ops.map(({ attributes = {}, ...op }) => {
        const kept = Object.entries(attributes).filter(
          ([name, value]) => !((name === 'color' || name === 'background') && isColorless(String(value))),
        );
        return kept.length > 0 ? { ...op, attributes: Object.fromEntries(kept) } : op;
      }),
    );
  }
}

function isColorless(color: string): boolean {
  const parts = color.startsWith('#') ? color.match(/[\da-f]{2}/gi)?.map((part) => Number.parseInt(part, 16)) : null;
  const [red, green, blue] = parts ?? color.match(/\d+/g)?.map(Number) ?? [];
  if (red === undefined || green === undefined || blue === undefined) return /^(black|white|windowtext)$/i.test(color);
  return Math.max(red, green, blue) - Math.min(red, green, blue) < 16;
}

Quill.register({
  'formats/align': AlignClass,
  'formats/background': BackgroundStyle,
  'formats/blockquote': Blockquote,
  'formats/bold': Bold,
  'formats/code': Code,
  'formats/code-block': CodeLine,
  'formats/color': ColorStyle,
  'formats/divider': DividerEmbed,
  'formats/header': Header,
  'formats/indent': Indent,
  'formats/italic': Italic,
  'formats/latex': LaTexFormulaEmbed,
  'formats/latex-inline': LaTexInlineFormulaEmbed,
  'formats/link': ExternalLink,
  'formats/list': List,
  'formats/script': Script,
  'formats/size': SizeClass,
  'formats/strike': Strike,
  'formats/underline': Underline,
  'formats/unknown': UnknownEmbed,
});
Quill.register('modules/clipboard', RichTextClipboard, true);

export function createQuill(host: HTMLElement, placeholder: string): Quill {
  // Documents hold no pictures, so there is nothing to do with dropped or pasted files.
  const quill = new Quill(host, {
    placeholder,
    modules: { clipboard: { matchers: pasteMatchers }, uploader: { mimetypes: [] } },
  });
  // Tab leads to the next control, as everywhere: a text that kept it would let nobody out who has only a keyboard.
  delete quill.keyboard.bindings.Tab;
  guideInput(quill);
  return quill;
}

/** Shows another document, with nothing to undo. A text that is no document is shown as it stands. */
export function loadDocument(quill: Quill, content: RichText): void {
  quill.setContents(toDelta(content), 'silent');
  quill.history.clear();
}

/** Puts another document in the place of this one, which can be undone. */
export function replaceDocument(quill: Quill, content: RichText): void {
  quill.setContents(toDelta(content), 'api');
}

/** The document, or a stretch of it, as it is stored. */
export function readDocument(quill: Quill, range?: Range): RichTextOperation[] {
  const { ops } = range ? quill.getContents(range.index, range.length) : quill.getContents();
  return ops.map(({ insert, attributes }) => {
    if (typeof insert === 'object' && 'unknown' in insert) return JSON.parse(String(insert.unknown));
    return attributes ? { insert, attributes } : { insert };
  });
}

function toDelta(content: RichText): Delta {
  return new Delta(operationsOf(content).map(wrapUnknown));
}

function operationsOf(content: RichText): readonly RichTextOperation[] {
  if (typeof content !== 'string') return content;
  try {
    return readRichText(content);
  } catch {
    return [{ insert: `${content}\n` }];
  }
}

const embedKinds = ['latex', 'latex-inline', 'divider'];

function wrapUnknown(operation: RichTextOperation): Op {
  if (typeof operation.insert === 'string') return operation as Op;
  const [kind, value] = Object.entries(operation.insert)[0]!;
  const isKnown = embedKinds.includes(kind) && typeof value === 'string';
  return isKnown ? (operation as Op) : { insert: { unknown: JSON.stringify(operation) } };
}
