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
import Delta, { type AttributeMap, type Op } from 'quill-delta';
import { type RichText, type RichTextOperation, readRichText, richTextToModelText } from '@/models/rich_text';
import { isTooLong, type PastedData, readData } from '../paste/pasted_data';
import { DraggedText } from './dragged_text';
import { DividerEmbed, LaTexFormulaEmbed, LaTexInlineFormulaEmbed, UnknownEmbed } from './embeds';
import { ExternalLink } from './external_link';
import { takeInWhole } from './long_insertions';
import { guideInput } from './native_input';
import { readPasted } from './pasted_content';

/** The editor's own code lines drop every embed. */
class CodeLine extends CodeBlock {
  static override allowedChildren = [...CodeBlock.allowedChildren, Embed];
}

class RichTextClipboard extends Clipboard {
  /**
   * Copies formulas as their source; the editor's own text leaves them out. What tells the model of program text and of
   * lines below words would only be in the way elsewhere.
   */
  override onCopy(range: Range, isCut: boolean) {
    const copied = readDocument(this.quill, range).map((operation) => {
      const { insert, attributes } = operation;
      const isGap = typeof insert === 'string' && /^[ \t]+$/.test(insert);
      return isGap ? operation : { insert, attributes: { ...attributes, underline: false, 'code-block': false } };
    });
    return { ...super.onCopy(range, isCut), text: richTextToModelText(copied) };
  }

  override onCapturePaste(event: ClipboardEvent): void {
    if (event.defaultPrevented || !this.quill.isEnabled()) return;
    event.preventDefault();
    const range = this.quill.getSelection(true);
    const pasted = readData(event.clipboardData!);
    if (range && pasted) this.onPaste(range, pasted);
  }

  /** One step to undo, however soon after another. What can't be taken in replaces nothing. */
  override onPaste({ index, length }: Range, pasted: PastedData): void {
    const { quill } = this;
    const content = this.convert(pasted, quill.getFormat(index));
    if (content.length() === 0 || isTooLong(content.length())) return;
    quill.history.cutoff();
    quill.updateContents(new Delta().retain(index).delete(length).concat(content), 'user');
    quill.history.cutoff();
    quill.setSelection(index + content.length(), 'silent');
    quill.scrollSelectionIntoView();
  }

  override convert(pasted: PastedData, formats: AttributeMap = {}): Delta {
    return readPasted(pasted, formats, this.quill);
  }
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
Quill.register('modules/uploader', DraggedText, true);

export function createQuill(host: HTMLElement, placeholder: string): Quill {
  const quill = new Quill(host, { placeholder });
  // Tab leads to the next control, as everywhere: a text that kept it would let nobody out who has only a keyboard.
  delete quill.keyboard.bindings.Tab;
  guideInput(quill);
  takeInWhole(quill);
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
