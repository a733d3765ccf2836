import { fencedCode } from './fenced_code';
import { withoutMarks } from './markup_format';

export type LiteralContent =
  | { readonly kind: 'inlineCode'; readonly code: string }
  /** The source as it was written; whoever draws it mends it. */
  | { readonly kind: 'formula'; readonly tex: string; readonly isInline: boolean };

/** A stretch in which no sign is Markdown: inline code or a formula, whatever signs it stands between. */
export interface Literal {
  readonly at: number;
  readonly end: number;
  readonly content: LiteralContent;
}

type Bracket = '(' | ')' | '[' | ']' | '{' | '}';
export type Sign = '$' | '$$' | Bracket | 'begin' | 'end' | 'command' | 'half' | 'code' | 'fence' | 'break';

interface Token {
  readonly sign: Sign;
  readonly at: number;
  readonly end: number;
  readonly code?: string;
}

const braces = String.raw`\{(?:[^{}$\n]|\{(?:[^{}$\n]|\{[^{}$\n]*\})*\})*\}`;

// Commands that are a formula by themselves. Models write them without dollar signs, too.
const twofold = '[cdt]?frac|binom|SI|textcolor';
const simple =
  'ce|pu|text(?:bf|rm|circled)?|math(?:rm|bf)|boxed|vec|over(?:line|rightarrow)|underline|unit|ding|abs|' +
  String.raw`(?:sqrt|x(?:right|left)arrow)(?:\[[^[\]$\n]*\])?`;

// Cells of a spreadsheet: "$B$2:$B$10", "$A:$C", "$A2*B$1". One dollar sign may also begin a formula: "$R1+R2$".
const columns = '[A-Z]{1,3}';
const cells = [
  String.raw`\$${columns}\$\d{1,7}(?![\w$])`,
  String.raw`\$${columns}:\$${columns}(?![\w$^{])`,
  String.raw`(?<=^|[=(,:*/+<>&!\p{Script=Han}，。；：、（-])(?!US|HK)${columns}\$\d{1,7}(?![\w$])`,
  // The next sign belongs to a cell as well, or this one stands in a reckoning that has ended before it.
  String.raw`\$${columns}\d{1,7}(?![\w$^{])(?=[^$\n]*(?:\$${columns}[$\d]|(?<=[A-Z])\$\d))`,
  String.raw`(?<=[=(,:*/+<>&-])\$${columns}\d{1,7}(?![\w$^{])(?=[^$\\]*[\n，。；：、（）\p{Script=Han}])`,
];

const tokens = new RegExp(
  [
    `(?<fence>${fencedCode.source})`,
    // Between letters a backtick is an apostrophe, and f`(x) is a derivative.
    '(?<!`|[A-Za-z](?=`+[A-Za-z(]))(?<ticks>`+)(?!`)(?<code>[^\\n]*?[^\\n`])\\k<ticks>(?!`|(?<=[A-Za-z]`)[A-Za-z])',
    ...cells,
    // A model that escapes twice writes two backslashes. Those before a dollar sign belong to it.
    String.raw`(?:\\\\){0,2}(?<dollars>\$\$?)`,
    String.raw`\\(?<environment>begin|end)\{[^{}\n]*\}`,
    String.raw`\\?\\(?<command>(?:(?:${twofold})${braces}|${simple})${braces}(?:[_^](?:[A-Za-z\d]|${braces}))*)`,
    String.raw`\\(?<half>(?:${twofold}|${simple})\{)`,
    String.raw`\\?\\(?<bracket>[()[\]）])`,
    String.raw`\\(?<brace>[{}])`,
    String.raw`\\[^]`,
    // No inline formula reaches over a blank line or into the next item or row.
    String.raw`(?<break>\n(?=[^\S\n]*(?:\n|[|>#]|[-*] |\d+\. )))`,
  ].join('|'),
  'gmu',
);

/** The one reader of formulas and inline code. Code comes first: the signs in it begin and end no formula. */
export const readLiterals = (text: string): readonly Literal[] => (mayHoldSigns(text) ? read(text).literals : []);

/** The signs at the end of the text that begin no formula as yet. */
export const readUnpaired = (text: string): readonly Token[] => (mayHoldSigns(text) ? read(text).unpaired : []);

const mayHoldSigns = (text: string) => /[$`\\]/.test(text);

function read(text: string): { literals: Literal[]; unpaired: Token[] } {
  const signs = readSigns(text);
  const { partners, dollars } = findPartners(signs);
  const literals: Literal[] = [];
  /** The signs that begin none, behind the last literal that is no part of a formula. */
  let unpaired: Token[] = [];
  const add = (literal: Literal, isPart = false) => {
    literals.push(literal);
    if (!isPart && unpaired.at(-1)?.sign !== 'begin') unpaired = [];
  };
  for (let index = 0; index < signs.length; index++) {
    const opening = signs[index]!;
    const { sign, at } = opening;
    if (sign === 'code') {
      add({ at, end: opening.end, content: { kind: 'inlineCode', code: opening.code! } });
      continue;
    }
    if (sign === 'command') {
      const tex = text.slice(at, opening.end);
      // A mark that the student has put into it must stay one.
      if (withoutMarks(tex) === tex) add({ at, end: opening.end, content: formula(tex, true) }, true);
      continue;
    }
    let partner = partners[index];
    if (sign === '$' && partner !== undefined && signs[partner]!.sign === '$$') {
      // "$a$$b$" are two formulas, but in "$5, $$b$$" the first sign is a price.
      const next = dollars[partner];
      if (next === undefined || signs[next]!.sign !== '$') partner = undefined;
    }
    if (partner === undefined) {
      unpaired.push(opening);
      continue;
    }
    const closing = signs[partner]!;
    if (sign === '$' && isPrice(text.slice(opening.end, closing.at), text.charAt(closing.end))) continue;
    if (sign === '$' && closing.sign === '$$') {
      const half = text.indexOf('$', closing.at) + 1;
      add({ at, end: half, content: formula(text.slice(opening.end, closing.at), true) });
      signs[partner] = { sign: '$', at: half, end: half + 1 };
      partners[partner] = dollars[partner];
      index = partner - 1;
      continue;
    }
    // Braces and environments belong to the formula, all other signs only enclose it.
    const isEnclosed = sign !== '{' && sign !== 'begin';
    const tex = isEnclosed ? text.slice(opening.end, closing.at) : text.slice(at, closing.end);
    const isInline = sign === '$' || sign === '(' || sign === '{';
    add({ at, end: closing.end, content: formula(tex, isInline) }, !isEnclosed);
    index = partner;
  }
  return { literals, unpaired };
}

const formula = (tex: string, isInline: boolean) => ({ kind: 'formula', tex, isInline }) as const;

function readSigns(text: string): Token[] {
  const signs: Token[] = [];
  for (const { index, 0: found, groups } of text.matchAll(tokens)) {
    const { fence, code, dollars, environment, command, half, bracket, brace } = groups!;
    const sign =
      (fence && 'fence') ||
      (code && 'code') ||
      dollars ||
      environment ||
      (command && 'command') ||
      (half && 'half') ||
      (bracket === '）' ? ')' : bracket) ||
      brace ||
      (groups!.break && 'break');
    if (sign) signs.push({ sign: sign as Sign, at: index, end: index + found.length, code: code && unpadded(code) });
  }
  return signs;
}

/** Code that begins or ends with a backtick stands between blanks. */
const unpadded = (code: string) => /^ (.*\S.*) $/.exec(code)?.[1] ?? code;

/** For each sign the one that ends its formula, and for each dollar sign the next one. Read from the end, in one go. */
function findPartners(signs: readonly Token[]) {
  const partners: (number | undefined)[] = [];
  const dollars: (number | undefined)[] = [];
  let next: Partial<Record<Sign, number>> = {};
  const environments: { end: number; behind: typeof next }[] = [];
  for (let index = signs.length - 1; index >= 0; index--) {
    const { sign } = signs[index]!;
    switch (sign) {
      case 'fence':
        next = {};
        environments.length = 0;
        break;
      case 'break':
        next.$ = undefined;
        next[')'] = undefined;
        break;
      case 'end':
        environments.push({ end: index, behind: { ...next } });
        break;
      case 'begin': {
        // What stands in an environment, such as the formulas in the cells of a table, ends nothing outside of it.
        const environment = environments.pop();
        partners[index] = environment?.end;
        if (environment) next = environment.behind;
        break;
      }
      case '$':
      case '$$':
        partners[index] = sign === '$' ? next.$ : next.$$;
        dollars[index] = next.$;
        next.$ = index;
        if (sign === '$$') next.$$ = index;
        break;
      case '(':
      case '[':
      case '{':
        partners[index] = next[({ '(': ')', '[': ']', '{': '}' } as const)[sign]];
        break;
      default:
        next[sign] = index;
    }
  }
  return { partners, dollars };
}

/** "$5 to $6", "$5 和 $x$", "$5，$x$" and "$5一斤，梨$x$". */
function isPrice(inner: string, following: string): boolean {
  if (!/^\d/.test(inner)) return false;
  return (
    /\d/.test(following) ||
    /^[\d.,]+\p{Script=Han}* [^\\^_=+*/<>]*\p{L}[^\\^_=+*/<>]*\s$/u.test(inner) ||
    /^[\d.,]+\p{Script=Han}*[，。；、！？](?:\p{Script=Han}|$)/u.test(inner)
  );
}
