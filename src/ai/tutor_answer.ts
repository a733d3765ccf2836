const titles = ['你可能想继续了解', '后续问题'];

/** Matches any beginning of the text, the whole and nothing at all included. */
const beginningOf = (text: string) => [...text].reduceRight((rest, character) => `(?:${character}${rest})?`, '');

const lead = String.raw`(?:---|###)[\s#*-]*`;

/** The rule or heading that leads into the follow-up questions, or what may still become one at the end. */
const boundary = new RegExp(
  `${lead}(${titles.join('|')})|(?:${lead}(?:${titles.map(beginningOf).join('|')})|-{1,2}|#{1,2})(?![^])`,
  'g',
);

/**
 * An answer that was asked to end with follow-up questions, told apart from them while it arrives in pieces of any
 * size. A rule or a heading inside the answer itself ends nothing.
 */
export class TutorAnswer {
  private _received = '';
  private _shown = 0;
  private _questionsAt: number | null = null;

  /** Takes the next piece and gives what can be shown now: nothing of the questions, and no rule that may lead to them. */
  add(piece: string): string {
    this._received += piece;
    if (this.isComplete) return '';
    boundary.lastIndex = this._shown;
    const found = boundary.exec(this._received);
    if (found?.[1]) this._questionsAt = found.index;
    return this._show(found?.index ?? this._received.length);
  }

  /** What was held back when nothing more comes. */
  end(): string {
    return this.isComplete ? '' : this._show(this._received.length);
  }

  /** Whether the questions have begun. */
  get isComplete(): boolean {
    return this._questionsAt !== null;
  }

  /** All that was shown, without the blank lines before the questions. */
  get text(): string {
    const shown = this._received.slice(0, this._shown);
    return this.isComplete ? shown.trimEnd() : shown;
  }

  get questions(): string[] {
    if (this._questionsAt === null) return [];
    const section = this._received.slice(this._questionsAt);
    return Array.from(section.matchAll(/^\s*\d+\.[ \t]*(.+)$/gm), ([, question]) => question!.trim()).filter(Boolean);
  }

  private _show(end: number): string {
    const text = this._received.slice(this._shown, end);
    this._shown = end;
    return text;
  }
}
