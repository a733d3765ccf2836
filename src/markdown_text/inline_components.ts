import type { Literal } from './literals';
import { commandText, entityCharacter } from './named_characters';
import type { TextScan } from './text_scan';
import type { MarkdownComponent, Nesting, SpanContent } from './types';

type Read = (scan: TextScan, at: number, nesting: Nesting) => { end: number; content: SpanContent } | null;

const inline = (name: string, openings: string, read: Read): MarkdownComponent => ({
  name,
  isBlock: false,
  openings,
  read,
});

/** Blank lines inside a quote. */
export const NewLines = inline('NewLines', '\n', (scan, at) => {
  const found = scan.at(/\n\n+/y, at);
  return found && { end: at + found[0].length, content: { kind: 'gap' } };
});

/** Code and formulas know where they end before anything else is read. */
const literal = (name: string, openings: string, isWanted: (content: Literal['content']) => boolean) =>
  inline(name, openings, (scan, at) => {
    const found = scan.literalAt(at);
    return found && isWanted(found.content) ? found : null;
  });

export const LatexMath = literal('LatexMath', '$\\', (content) => content.kind === 'formula' && content.isInline);

export const InlineCodeMd = literal('InlineCodeMd', '`', (content) => content.kind === 'inlineCode');

const codeTag = /<(code|kbd|samp)>([^<>\n]+)<\/\1>/iy;

export const CodeTagMd = inline('CodeTagMd', '<', (scan, at) => {
  const found = scan.at(codeTag, at);
  return found && { end: at + found[0].length, content: { kind: 'inlineCode', code: found[2]! } };
});

/**
 * What stands for one character: an escaped sign, an entity, a line break in HTML, and a command of formulas that was
 * written outside of them. The tags around what HTML would fold up stand for none. "<br>表示换行" speaks of the tag.
 */
export const CharacterMd = inline('CharacterMd', '\\&<', (scan, at) => {
  const found = scan.at(
    /\\([*_~#`|>+\-.!=$%<&'"])|\\\\?([,;:]|[A-Za-z]+)|&(#?\w{1,8});|<(?:(br) *\/?>(?! ?(?:标签|(?:[：:是为]|表示|代表|用[于来])?换行))|\/?details>\n?)/iy,
    at,
  );
  if (!found) return null;
  const [source, escaped, command, entity, lineBreak] = found;
  const ofName = () => (command ? commandText(command) : entityCharacter(entity!));
  const text = command || entity ? ofName() : (escaped ?? (lineBreak ? '\n' : ''));
  return text === undefined ? null : { end: at + source.length, content: { kind: 'character', text } };
});

/** A word that a search found. */
export const HighlightTextMd = inline('HighlightTextMd', '=', (scan, at) => {
  const found = scan.at(/==hl:([^=]+)==/y, at);
  return found && { end: at + found[0].length, content: { kind: 'highlight', text: found[1]! } };
});

const link = /\[((?![\s*[])(?:[^[\]\n]|\[[^[\]\n]*\])*)?\]\((?:[^\s*()]|\([^\s*()]*\))+\)/y;

export const ATagMd = inline('ATagMd', '[', (scan, at) => {
  const found = scan.at(link, at);
  return found && { end: at + found[0].length, content: { kind: 'link', text: found[1] ?? '' } };
});

const addressOpening = /\]\(|\n/g;
const addressEnd = /[\s)]/g;

const imageSize = /^(\d+)?(?:x(\d+))?$/;

/** The text before the address may give the size: "120x80", "120" or "x80". */
export const ImageMd = inline('ImageMd', '!', (scan, at) => {
  const start = at + 2;
  if (scan.text.charAt(at + 1) !== '[' || /\s/.test(scan.text.charAt(start))) return null;
  const opening = scan.next(addressOpening, start);
  if (!opening || opening[0] === '\n') return null;
  const addressStart = opening.index + 2;
  const closing = scan.next(addressEnd, addressStart);
  if (closing?.[0] !== ')' || closing.index === addressStart) return null;
  const size = imageSize.exec(scan.text.slice(start, opening.index).trim());
  const [width, height] = [size?.[1], size?.[2]].map((length) => (length ? Number(length) : undefined));
  const address = scan.text.slice(addressStart, closing.index);
  return { end: closing.index + 1, content: { kind: 'image', address, width, height } };
});

/** A number in brackets, with the source note before it, names where a statement comes from. */
export const SourceTag = inline('SourceTag', '【[', (scan, at) => {
  const found = scan.at(/(?:【[^【】\n]*】?)?\[(\d+)\]/y, at);
  return found && { end: at + found[0].length, content: { kind: 'source', number: found[1]! } };
});
