const titles = ['你可能想继续了解', '后续问题'];

/** Matches any beginning of the text, the whole and nothing at all included. */
const beginningOf = (text: string) => [...text].reduceRight((rest, character) => `(?:${character}${rest})?`, '');

/** A line of dashes longer than this leads to nothing, so that little is held back and searched again. */
const lead = String.raw`(?:---|###)[\s#*-]{0,40}`;

/** The rule or heading that leads into the follow-up questions, or what may still become one at the end. */
const boundary = new RegExp(
  `${lead}(${titles.join('|')})|(?:${lead}(?:${titles.map(beginningOf).join('|')})|-{1,2}|#{1,2})(?![^])`,
);

/**
 * An answer that was asked to end with follow-up questions, told apart from them while it arrives in pieces of any
 * size. A rule or a heading inside the answer itself ends nothing.
 */
export class TutorAnswer {
  #shown = '';
  /** What may still belong to the questions. */
  #held = '';
  #questions: string | null = null;

  /** Takes the next piece and gives what can be shown now: nothing of the questions, and no rule that may lead to them. */
  add(piece: string): string {
    if (this.#questions !== null) {
      this.#questions += piece;
      return '';
    }
    const text = this.#held + piece;
    const found = boundary.exec(text);
    const end = found?.index ?? text.length;
    this.#held = text.slice(end);
    if (found?.[1]) {
      this.#questions = this.#held;
      this.#held = '';
    }
    return this.#show(text.slice(0, end));
  }

  /** What was held back when nothing more comes. */
  end(): string {
    const rest = this.#held;
    this.#held = '';
    return this.#show(rest);
  }

  /** Whether the questions have begun. */
  get isComplete(): boolean {
    return this.#questions !== null;
  }

  /** All that was shown, without the blank lines before the questions. */
  get text(): string {
    return this.isComplete ? this.#shown.trimEnd() : this.#shown;
  }

  get questions(): string[] {
    const lines = (this.#questions ?? '').matchAll(/^[^\S\n]*\d+\.[ \t]*(.+)$/gm);
    // Some answers keep the brackets around the places that the instruction asks to fill.
    return Array.from(lines, ([, question]) => question!.trim().replace(/^\[(.+)\]$/, '$1')).filter(Boolean);
  }

  #show(text: string): string {
    this.#shown += text;
    return text;
  }
}
