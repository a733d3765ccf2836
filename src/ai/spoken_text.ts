/** Some models send only the closing one, which says nothing either. */
const anyTag = /<\/?think>/;
const closing = /<\/think>/;

/** At the end of a piece, what may still become one of the tags. */
const halfTag = /<\/?(?:t(?:h(?:i(?:nk?)?)?)?)?$/;

/**
 * What a model says, told apart from what it thinks on the way there, while both arrive in pieces of any size. A tag in
 * program text or in a formula belongs to what is said.
 */
export class SpokenText {
  #said = '';
  #held = '';
  #isThinking = false;
  /** The blank lines between the first thought and the answer belong to neither. */
  #skipsBlanks = false;

  /** Takes the next piece and gives what can be said now: nothing of a thought, and no half tag. */
  add(piece: string): string {
    this.#held += piece;
    let text = '';
    for (;;) {
      const found = (this.#isThinking ? closing : anyTag).exec(this.#held);
      if (!found) {
        const half = this.#held.search(halfTag);
        return text + this.#pass(half === -1 ? this.#held.length : half);
      }
      const [tag] = found;
      text += this.#pass(found.index);
      if (!this.#isThinking && isWithinLiteral(this.#said)) {
        text += this.#pass(tag.length);
        continue;
      }
      this.#held = this.#held.slice(tag.length);
      this.#isThinking = tag === '<think>';
      this.#skipsBlanks = this.#said.trim() === '';
    }
  }

  /** What was held back when nothing more comes. */
  end(): string {
    return this.#pass(this.#held.length);
  }

  /** Moves on by so many characters and gives what was said in them. */
  #pass(length: number): string {
    let text = this.#isThinking ? '' : this.#held.slice(0, length);
    this.#held = this.#held.slice(length);
    if (this.#skipsBlanks) text = text.trimStart();
    if (text !== '') this.#skipsBlanks = false;
    this.#said += text;
    return text;
  }
}

const fence = /^[^\S\n]*```/gm;
const wholeLiteral = /(`+|\$+)(?![`$])[\s\S]*?\1|\\\([\s\S]*?\\\)|\\\[[\s\S]*?\\\]/g;

/** Whether the text ends within program text or a formula. Only fenced program text reaches over a blank line. */
function isWithinLiteral(text: string): boolean {
  if ((text.match(fence)?.length ?? 0) % 2 === 1) return true;
  const paragraph = text.slice(text.lastIndexOf('\n\n') + 1);
  return /[`$]|\\[([]/.test(paragraph.replace(wholeLiteral, ''));
}
