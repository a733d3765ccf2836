import { filledPlace, picture } from '@/models/labelled_text';
import { plainWords } from './plain_words';

/** Whoever asks in traditional characters is answered in them. */
const titles = [
  '你可能想继续了解',
  '你可能想继续了解的问题',
  '后续问题',
  '后续问题建议',
  '你可能想繼續了解',
  '後續問題',
  '後續問題建議',
];

/** Matches any beginning of the text, the whole and nothing at all included. */
const beginningOf = (text: string) => [...text].reduceRight((rest, character) => `(?:${character}${rest})?`, '');

/**
 * A rule, a heading or bold letters. A line of dashes longer than this leads to nothing, so that little is held back and
 * searched again.
 */
const lead = String.raw`(?:---|###|\n\*\*)(?:[\s#*-]|${picture}){0,40}`;
const tail = String.raw`(?:[^\S\n]|[*:：]){0,9}`;

/**
 * The heading of the follow-up questions, after the rule before it, or what may still become one at the end. A heading
 * that only begins with the same words is the answer's own.
 */
const heading = new RegExp(
  `${lead}(?:${titles.join('|')})${tail}(\\n)|(?:${lead}(?:${titles.map(beginningOf).join('|')})${tail}|-{1,2}|#{1,2}|\\n\\*?)(?![^])`,
);

/** How a question begins: with a number or a dash, perhaps in bold letters. */
const listMark = /^[\s*]*(?:[(（]?\d+ ?[.．、)）](?!\d)|[①-⑨]|\d\uFE0F?\u20E3|[-•]|\*\s)\s*/;
const noWords = /^[\s*_`-]*$/;

/**
 * An answer that was asked to end with follow-up questions, told apart from them while it arrives in pieces of any
 * size. A rule or a heading inside the answer itself ends nothing, and what follows on the questions belongs to it.
 */
export class TutorAnswer {
  /** Without the one that is still arriving. */
  readonly questions: string[] = [];
  #shown = '';
  /** What can't be told apart yet. */
  #held = '';
  /** The heading, and what stands below it without being a question. Null outside of the questions. */
  #section: string | null = null;

  /** Takes the next piece and gives what can be shown now: nothing of the questions, and no rule that may lead to them. */
  add(piece: string): string {
    this.#held += piece;
    return this.#show(this.#read());
  }

  /** What was held back when nothing more comes. */
  end(): string {
    // The last line ends here, too.
    this.#held += '\n';
    const rest = this.#read() + this.#held;
    this.#held = '';
    return this.#show(this.#section === null ? rest.slice(0, -1) : rest);
  }

  /** Whether all that still comes are questions. */
  get isComplete(): boolean {
    return this.#section !== null;
  }

  /** All that was shown, without the blank lines before the questions. */
  get text(): string {
    return this.isComplete ? this.#shown.trimEnd() : this.#shown;
  }

  #read(): string {
    let text = '';
    for (;;) {
      if (this.#section === null) {
        const found = this.questions.length === 0 ? heading.exec(this.#held) : null;
        text += this.#take(found?.index ?? this.#held.length);
        if (!found?.[1]) return text;
        this.#section = this.#take(found[0].length);
      }
      const line = this.#take(this.#held.indexOf('\n') + 1);
      if (line === '') return text;
      if (noWords.test(line)) this.#section += line;
      else if (listMark.test(line)) this.questions.push(questionIn(line));
      else if (/^[ \t]/.test(line) && this.questions.length > 0) {
        // It goes on with the question above.
        this.questions.push(`${this.questions.pop()} ${plainWords(line)}`);
      } else {
        this.#held = line + this.#held;
        if (this.questions.length === 0) text += this.#section;
        else if (!(this.#shown + text).endsWith('\n')) text += '\n\n';
        this.#section = null;
      }
    }
  }

  #take(length: number): string {
    const text = this.#held.slice(0, length);
    this.#held = this.#held.slice(length);
    return text;
  }

  #show(text: string): string {
    this.#shown += text;
    return text;
  }
}

const questionIn = (line: string) => filledPlace(plainWords(line).replace(listMark, ''));
