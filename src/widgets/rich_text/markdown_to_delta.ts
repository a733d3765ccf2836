/*
 * Turns a markdown answer into an editor document. Formulas are first replaced by numbered marks,
 * marked parses the rest into tokens, and `DeltaWriter` walks these in order and appends to one
 * delta, putting an embed at each mark. A line's format belongs to its line break, so the writer
 * holds the format back until the line ends, and each block ends its own line before the next
 * begins.
 */
import { Marked, type Token, type Tokens } from 'marked';
import Delta, { type AttributeMap } from 'quill-delta';
import { preprocessLatexFormulas, type TakenOut } from './preprocess_latex_formulas';

/**
 * In these hooks `false` passes the text on to marked's own rule, while `undefined` means no
 * match, so the lexer goes on to other kinds of token.
 */
const parser = new Marked({
  gfm: true,
  breaks: true,
  tokenizer: {
    // Documents know no tables: their lines stay readable as text. HTML is text like any other.
    table: () => undefined,
    // A `<br>` therefore stays in the raw text, where `_writeMixed` finds it.
    html: () => undefined,
    tag: () => undefined,
    // "3~5" is a range.
    del: (src) => (src.startsWith('~~') ? false : undefined),
    emStrong(src) {
      // Blanks to fill in, not emphasis.
      const blank = /^_{3,}/.exec(src)?.[0];
      if (blank) return { type: 'text', raw: blank, text: blank } as never;
      // The standard's rule fails where a bold part ends in a Chinese mark and a character follows: "**答：**是".
      const [raw, text] = /^\*\*(?![\s*])([^*\n]*[^\s*])\*\*(?!\*)/.exec(src) ?? [];
      // The inner text is parsed again, so a link within the bold part survives. Other emphasis,
      // such as `*a*` or `***a***`, is left to marked.
      return raw && text ? { type: 'strong', raw, text, tokens: this.lexer.inlineTokens(text) } : false;
    },
  },
});

/** Converts a model's answer into a document. Formulas and rules become embeds. */
export function markdownToDelta(markdown: string): Delta {
  const { text, takenOut } = preprocessLatexFormulas(markdown);
  const writer = new DeltaWriter(takenOut);
  writer.writeBlocks(parser.lexer(text));
  return writer.delta;
}

const entities: Record<string, string> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'", '#39': "'", nbsp: ' ' };

class DeltaWriter {
  readonly delta = new Delta();
  /**
   * Goes onto the next line break, after which `_nextFormat` takes its place.
   */
  private _format: AttributeMap = {};
  /** The format of the lines that follow in the same block. */
  private _nextFormat: AttributeMap = {};
  private _isLineEmpty = true;
  /** The line holds a block formula or a rule, and nothing else may join it. */
  private _isLineFull = false;

  constructor(private readonly _takenOut: readonly TakenOut[]) {}

  writeBlocks(tokens: Token[], depth = 0): void {
    for (const token of joinSteps(tokens) as Tokens.Generic[]) {
      switch (token.type) {
        case 'space':
        case 'checkbox':
        case 'def':
          break;
        case 'list':
          this._writeList(token as Tokens.List, depth);
          break;
        case 'blockquote':
          this._withFormat({ blockquote: true }, { blockquote: true }, () => this.writeBlocks(token.tokens!, depth));
          break;
        case 'code':
          // This goes past the line state, which works because the block before has ended its
          // line. An empty program line adds only its break.
          for (const line of this._restore(token.text).split('\n')) {
            this.delta.insert(line).insert('\n', { 'code-block': true });
          }
          break;
        case 'hr':
          this._writeBlockEmbed({ divider: 'hr' });
          this._endLine();
          break;
        case 'heading':
          this._format = { header: token.depth };
          this._writeInline(token.tokens!, {});
          this._endLine();
          break;
        default:
          this._writeInline(token.tokens ?? [token], {});
          this._endLine();
      }
    }
  }

  /**
   * At depth 0, an ordered item with two paragraphs gives `{ list: 'ordered' }` and then `{
   * indent: 1 }`, so the second paragraph stands under the first without a number. A list nested
   * in the item has `indent: 1` on its own items.
   */
  private _writeList(list: Tokens.List, depth: number): void {
    const indent = depth > 0 ? { indent: depth } : {};
    for (const item of list.items) {
      const kind = item.task ? (item.checked ? 'checked' : 'unchecked') : list.ordered ? 'ordered' : 'bullet';
      this._withFormat({ list: kind, ...indent }, { indent: depth + 1 }, () => {
        // No block would end the line of an empty item, and its bullet would be lost.
        if (item.tokens.length === 0) this._endLine();
        this.writeBlocks(item.tokens, depth + 1);
      });
    }
  }

  private _withFormat(format: AttributeMap, nextFormat: AttributeMap, write: () => void): void {
    const outer = this._nextFormat;
    this._format = format;
    this._nextFormat = nextFormat;
    write();
    // What still follows in the outer block comes after its first line, so both fields go back to
    // its `_nextFormat`.
    this._format = this._nextFormat = outer;
  }

  private _writeInline(tokens: Token[], attributes: AttributeMap): void {
    for (const token of tokens as Tokens.Generic[]) {
      const write = (added: AttributeMap) => this._writeInline(token.tokens!, { ...attributes, ...added });
      switch (token.type) {
        case 'strong':
          write({ bold: true });
          break;
        case 'em':
          write({ italic: true });
          break;
        case 'del':
          write({ strike: true });
          break;
        case 'link':
        case 'image':
          write({ link: this._restore(token.href) });
          break;
        case 'codespan':
          this._writeText(this._restore(token.text), { ...attributes, code: true });
          break;
        case 'br':
          this._endLine();
          break;
        case 'escape':
          this._writeText(token.text, attributes);
          break;
        default:
          this._writeMixed(token.raw, attributes);
      }
    }
  }

  /** Text as the parser left it: with the places of formulas, line breaks and entities in it. */
  private _writeMixed(raw: string, attributes: AttributeMap): void {
    // The group in the pattern keeps the separators: a mark between 设 and 为 gives three pieces,
    // and its number picks the embed from `_takenOut`.
    for (const piece of raw.split(/(\uE000\d+\uE001|<br\s*\/?>)/i)) {
      const taken = piece.startsWith('\uE000') ? this._takenOut[Number(piece.slice(1, -1))] : undefined;
      if (taken) this._writeEmbed(taken.embed);
      else if (piece.startsWith('<br')) this._endLine();
      else
        this._writeText(
          piece.replace(/&(#?\w+);/g, (entity, name: string) => entities[name] ?? entity),
          attributes,
        );
    }
  }

  private _writeText(text: string, attributes: AttributeMap): void {
    // Text behind a block formula starts a new line, and ending the old one first makes the trim
    // below apply to it. Mere blanks are dropped.
    if (this._isLineFull && text.trim() !== '') this._endLine();
    const visible = this._isLineEmpty ? text.trimStart() : text;
    if (visible === '' || this._isLineFull) return;
    this.delta.insert(visible, attributes);
    this._isLineEmpty = false;
  }

  private _writeEmbed(embed: Record<string, string>): void {
    if (embed.latex === '' || embed['latex-inline'] === '') return;
    if (!('latex-inline' in embed)) {
      this._writeBlockEmbed(embed);
      return;
    }
    if (this._isLineFull) this._endLine();
    this.delta.insert(embed);
    this._isLineEmpty = false;
  }

  private _writeBlockEmbed(embed: Record<string, string>): void {
    // An embed also makes the line non-empty, so two in a row get a line each.
    if (!this._isLineEmpty) this._endLine();
    this.delta.insert(embed);
    this._isLineEmpty = false;
    this._isLineFull = true;
  }

  private _endLine(): void {
    this.delta.insert('\n', this._format);
    this._format = this._nextFormat;
    this._isLineEmpty = true;
    this._isLineFull = false;
  }

  /**
   * For program text and addresses, which can't hold an embed: a mark becomes the source it stood
   * for again.
   */
  private _restore(text: string): string {
    return text.replace(/\uE000(\d+)\uE001/g, (place, index: string) => this._takenOut[Number(index)]?.source ?? place);
  }
}

/**
 * Answers put formulas at the margin between their numbered steps. What stands between "1." and "2." belongs to the
 * first step; otherwise each step would begin a new list and be the first again.
 */
function joinSteps(tokens: Token[]): Token[] {
  const joined: Token[] = [];
  let steps: Tokens.List | null = null;
  for (const token of tokens) {
    if (token.type === 'list' && token.ordered) {
      const list = token as Tokens.List;
      // `items` grows with each merge: a list from 1 with one item takes in one that starts at 2,
      // and then one that starts at 3.
      if (steps && list.start === Number(steps.start) + steps.items.length) {
        // Must run before the new items are added, while the last item is still the step that the
        // blocks in between belong to.
        steps.items.at(-1)!.tokens.push(...joined.splice(joined.indexOf(steps) + 1));
        steps.items.push(...list.items);
        continue;
      }
      steps = list;
    } else if (token.type === 'heading' || token.type === 'hr') steps = null;
    joined.push(token);
  }
  return joined;
}
