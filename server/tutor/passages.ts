/** A sentence of a note, or a table, a formula or code that stands by itself. It keeps its Markdown. */
export interface Passage {
  /** The nearest heading above it. */
  readonly heading: string;
  /** All headings that it stands under. */
  readonly headings: readonly string[];
  readonly text: string;
  /** A table or a formula. */
  readonly isBlock: boolean;
}

interface Heading {
  readonly depth: number;
  readonly text: string;
  /** How many passages stand before it. */
  readonly place: number;
}

export interface Note {
  readonly passages: readonly Passage[];
  readonly headings: readonly Heading[];
}

const picture = /!\[[^\]\n]{0,200}\]\([^)\s]{0,2000}\)/g;
const headingLine = /^(#{1,6})\s+(.+)$/;
/** "【核心知识点】" begins a part of a photographed page. */
const label = /^\*{0,2}【([^】\n]{1,20})】\*{0,2}/;
const lineMark = /^(?:\s|>|[-*+]\s|\d{1,3}[.．、]\s?|(?:我|AI|用户|助手)[:：]|[[(][ x][\])]\s)+/;
/** Formulas are whole; between them a sentence ends at its sign, or where nobody would read on. */
const piece = /\$\$[^$]+\$\$|\$[^$\n]+\$|[^$。！？!?；;]{1,300}|[。！？!?；;]+[”’」）)]*|\$/g;
const endOfSentence = /^[。！？!?；;]/;
const longest = 300;
/** Nobody quotes a longer table. */
const longestBlock = 1000;

/** What stands in a note, in its order, read once from the first line to the last. */
export function readNote(note: string): Note {
  const passages: Passage[] = [];
  const headings: Heading[] = [];
  let heading = '';
  let open: readonly string[] = [];
  let block: { lines: string[]; end: RegExp } | null = null;
  // A line of a poem ends with a comma, and its sentence goes on in the next.
  let isOpen = false;
  const begin = (depth: number, text: string) => {
    heading = text.replace(/[*=_`~]/g, '').trim();
    headings.push({ depth, text: heading, place: passages.length });
    // Each heading stands at the place of its depth.
    open = [...Array.from({ length: depth }, (_, above) => open[above] ?? ''), heading];
  };
  const add = (text: string, isBlock: boolean) => {
    if (text.length > longestBlock) return;
    const last = passages.at(-1);
    // "位移公式：" belongs to the formula below it.
    const isOneWith = isBlock && last && !last.isBlock && last.heading === heading && /[：:则即得为]$/.test(last.text);
    if (isOneWith) passages.splice(-1, 1, { ...last, text: `${last.text}\n\n${text}`, isBlock });
    else passages.push({ heading, headings: open, text, isBlock });
  };
  const endBlock = () => {
    if (block) add(block.lines.join('\n'), true);
    block = null;
  };
  const lines = [...note.replace(picture, '').split('\n'), ''];
  const first = lines.findIndex((line) => line.trim() !== '');
  const second = lines.slice(first + 1).find((line) => line.trim() !== '');
  for (const [index, line] of lines.entries()) {
    const text = line.trim();
    if (block) {
      const isTable = block.lines[0]!.startsWith('|');
      if (isTable && !text.startsWith('|')) endBlock();
      else {
        block.lines.push(line);
        if (!isTable && block.end.test(text)) endBlock();
        continue;
      }
    }
    const [, signs, title] = headingLine.exec(text) ?? [];
    if (title) begin(signs!.length, title);
    else if (index === first && isTitle(text, second?.trim())) begin(1, text);
    else if (text.startsWith('|')) block = { lines: [text], end: /$^/ };
    else if (text.startsWith('```')) block = { lines: [text], end: /^```/ };
    else if (text === '$$' || (text.startsWith('$$') && !text.endsWith('$$'))) block = { lines: [text], end: /\$\$$/ };
    else if (/^\$\$.+\$\$$|^\\\[.+\\\]$/.test(text)) add(text, true);
    else if (text.startsWith('\\[')) block = { lines: [text], end: /\\\]$/ };
    else {
      const [mark, name] = label.exec(text) ?? [''];
      if (name === '标题') {
        begin(1, text.slice(mark.length));
        continue;
      }
      if (name) begin(2, name);
      const words = text.slice(mark.length).replace(lineMark, '');
      const sentences = sentencesOf(words);
      if (isOpen && words === text && sentences.length > 0) {
        const [last] = passages.splice(-1, 1);
        sentences[0] = `${last!.text}${sentences[0]}`;
      }
      for (const sentence of sentences) add(sentence, false);
      isOpen = sentences.length > 0 && /\p{Script=Han}[，、,]$/u.test(text) && sentences.at(-1)!.length < longest;
      continue;
    }
    isOpen = false;
  }
  endBlock();
  return { passages, headings };
}

const mixed = /\p{Script=Han}\s*[A-Za-z]|[A-Za-z]\s*\p{Script=Han}/u;

/** "牛顿第一定律" above its first sentence, but not the first line of a poem, or of a list such as "abandon 放弃". */
function isTitle(line: string, next = ''): boolean {
  if (!next || mixed.test(line) || !/^[\p{L}《“][^。！？，：；,:;|=]{1,19}$/u.test(line)) return false;
  const isSentence = /[。！？，：；]/.test(next);
  return isSentence || !/^\p{Script=Han}/u.test(next) || Math.abs(line.length - next.length) > 2;
}

function sentencesOf(line: string): string[] {
  const sentences: string[] = [];
  let sentence = '';
  for (const [text] of line.matchAll(piece)) {
    sentence += text;
    if (!endOfSentence.test(text) && sentence.length < longest) continue;
    sentences.push(sentence);
    sentence = '';
  }
  // An option says nothing without its question.
  return [...sentences, sentence]
    .map((text) => text.replace(/[;；]$/, '').trim())
    .filter((text) => /\p{L}.*\p{L}/su.test(text) && !/^[A-H][.．、].{0,12}$/.test(text));
}
