/** Where the name of a part stands in a text, with the signs around it. */
export interface Label {
  readonly start: number;
  readonly end: number;
}

type LabelFinder = (text: string) => Label[];

/** The pictures that models put before their headings. */
export const picture = String.raw`[\u2600-\u27BF\u2B50\uD83C-\uD83E][\uDC00-\uDFFF\uFE0F]?`;

/**
 * What a line may begin with before its label: a number, a picture, and signs of headings, lists, quotations, code and bold
 * letters.
 */
export const lineStart = String.raw`^(?:[^\S\n]|[#＃>*+\-\`\\【\[(（]|(?:\d{1,2}|[一二三四五六七八九十]{1,3})[.．、)）]|${picture})*`;

/** Some models answer in traditional characters whatever they are asked in. */
const scripts = [
  '题題',
  '问問',
  '确確',
  '选選',
  '项項',
  '参參',
  '识識',
  '点點',
  '详詳',
  '标標',
  '关關',
  '内內',
  '择擇',
  '简簡',
  '张張',
];

/** The pattern, for either script. Its characters may not stand in square brackets. */
export const inBothScripts = (pattern: string): string =>
  scripts.reduce((text, both) => text.replaceAll(both[0]!, `[${both}]`), pattern);

/** "题目1", "题目（一）" */
const number = String.raw`[^\S\n]*[（(]?[\d一二三四五六七八九十]{0,2}[)）]?`;

/** The forms of a label, from the surest to the most doubtful. */
const forms: readonly ((name: string) => string)[] = [
  // "#A:", also within a line
  (name) => String.raw`(?:${lineStart}|\*{0,2})[#＃]${name}[:：]`,
  // "**答案**：" and "**答案：**", also within a line
  (name) => String.raw`(?:${lineStart}|)\*\*${name}(?:\*\*)?[:：]`,
  // "答案：", "### 【答案】", "# ANSWER" on a line of its own
  (name) => String.raw`${lineStart}${name}(?:[*\`】\])）]*[:：]|】|(?=[*\`])|[^\S\n]*$)`,
  // "答案 B", "#A 牛顿", but not "A 牛顿"
  (name) => String.raw`${lineStart}${name}(?<=[#＃\w一-龥][^\S\n]?[\w一-龥])(?=[^\S\n])`,
  (name) => String.raw`【${name}】[:：]?|(?<=[\s。？！?!)）])[(（]?${name}[:：]`,
];

/**
 * Finds the parts of a text that a model has named in one of its ways. Only the surest form counts that the text has, and
 * in it the first of the names: where "#A:" begins the answer, "答案：" is a part of it.
 */
export function labelFinder(...names: string[]): LabelFinder {
  const patterns = forms.flatMap((form) =>
    names.map((name) => new RegExp(form(`(?:${inBothScripts(name)})${number}`), 'gm')),
  );
  return (text) => {
    for (const pattern of patterns) {
      const found = [...text.matchAll(pattern)];
      if (found.length > 0) return found.map(({ index, 0: label }) => ({ start: index, end: index + label.length }));
    }
    return [];
  };
}

/** The part that a label names. Bold letters and code that begin before the label end in it. */
export function textBehind(text: string, { start, end }: Label, next?: number): string {
  const signs = text.slice(start, end);
  const isOpen = (sign: string) => signs.split(sign).length % 2 === 0;
  const part = ['**', '`'].filter(isOpen).reduce((rest, sign) => rest.replace(sign, ''), text.slice(end, next));
  return withoutIndent(part).trim();
}

/** Where the first line stands further in, all do. Without its blanks alone, the rest of a list would lie below it. */
function withoutIndent(text: string): string {
  const [, indent] = /^\s*\n([^\S\n]+)\S/.exec(text) ?? [];
  return indent ? text.replaceAll(`\n${indent}`, '\n') : text;
}

/** The text before the label, and the part that it names. At the very beginning, a label belongs to the text. */
export function splitAtLabel(text: string, find: LabelFinder): [before: string, behind: string] | null {
  const label = find(text).find(({ start }) => start > 0);
  return label ? [text.slice(0, label.start).trimEnd(), textBehind(text, label)] : null;
}

/** The same, but the part keeps its name. Without one it is empty. */
export function splitBeforeLabel(text: string, find: LabelFinder): [before: string, part: string] {
  const label = find(text).find(({ start }) => start > 0);
  if (!label) return [text, ''];
  return [text.slice(0, label.start).trimEnd(), text.slice(label.start).replace(/^[\s#＃]+/, '')];
}

/** Some answers keep the brackets around a place that the instruction asks to fill. Those of "[0,1]" are its own. */
export const filledPlace = (text: string): string =>
  text.replace(/^\[((?=.*\p{L}{2})(?:[^[\]]|\[[^[\]]*\])+)\]$/u, '$1');
