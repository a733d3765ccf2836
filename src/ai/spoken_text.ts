const anyTag = /<\/?(?:think(?:ing)?|thought)>/;
const closing = /<\/(?:think(?:ing)?|thought)>/;
const isClosing = (tag: string) => tag[1] === '/';

/** Some models put such signs around a result. They are written for machines. */
const machineSign = /<[|｜][\w▁]{3,30}[|｜]>/g;

/** At the end of a piece, what may still become a tag or a sign. */
const halfTag = /<(?:\/?(?:t(?:h(?:i(?:n(?:k(?:i(?:ng?)?)?)?)?|o(?:u(?:g(?:ht?)?)?)?)?)?)?|[|｜][\w▁]{0,30}[|｜]?)$/;

/** Begins a piece that makes all before it a mere thought: some models send only the closing one of the two tags. */
export const restart = '\u0000';

/** The answer with its next piece. Whoever gathers pieces does it with this. */
export const withPiece = (answer: string, piece: string): string =>
  piece.startsWith(restart) ? piece.slice(restart.length) : answer + piece;

/**
 * What a model says, told apart from what it thinks on the way there, while both arrive in pieces of any size. A tag in
 * program text or in a formula belongs to what is said.
 */
export class SpokenText {
  #said = '';
  #held = '';
  #isThinking = false;
  /** A lone tag has ended a thought, if anything follows on it. */
  #restarts = false;
  /** The answer has begun, or shows where its thoughts begin: a lone tag means nothing any more. */
  #hasBegun = false;
  /** The blank lines between the first thought and the answer belong to neither. */
  #skipsBlanks = false;

  /** Takes the next piece and gives what can be said now: nothing of a thought, and no half tag. */
  add(piece: string): string {
    this.#held = (this.#held + piece).replace(machineSign, '');
    let text = '';
    for (;;) {
      const found = (this.#isThinking ? closing : anyTag).exec(this.#held);
      if (!found) {
        const half = this.#held.search(halfTag);
        text += this.#pass(half === -1 ? this.#held.length : half);
        return text.slice(Math.max(text.indexOf(restart), 0));
      }
      const [tag] = found;
      text += this.#pass(found.index);
      if (!this.#isThinking && isWithinLiteral(this.#said, tag)) {
        text += this.#pass(tag.length);
        continue;
      }
      this.#held = this.#held.slice(tag.length);
      if (!isClosing(tag)) this.#hasBegun = true;
      else if (!this.#hasBegun) this.#restarts = true;
      this.#isThinking = !isClosing(tag);
      this.#skipsBlanks = this.#restarts || this.#said.trim() === '';
    }
  }

  get hasText(): boolean {
    return this.#said.trim() !== '';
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
    if (text === '') return '';
    this.#skipsBlanks = false;
    this.#said += text;
    if (!this.#restarts) return text;
    this.#restarts = false;
    this.#hasBegun = true;
    this.#said = text;
    return restart + text;
  }
}

const fence = /^[^\S\n]*```/gm;
const wholeLiteral = /(`+|\$+)(?![`$])[\s\S]*?\1|\\\([\s\S]*?\\\)|\\\[[\s\S]*?\\\]/g;

/**
 * Whether a tag behind the text stands within program text or a formula. Only fenced program text reaches over a blank
 * line.
 */
function isWithinLiteral(text: string, tag: string): boolean {
  if ((text.match(fence)?.length ?? 0) % 2 === 1) return true;
  // A thought may hold a single "$" or "`". The tag that ends it stands on a line of its own.
  if (isClosing(tag) && /\n\s*$/.test(text)) return false;
  const paragraph = text.slice(text.lastIndexOf('\n\n') + 1);
  return /[`$]|\\[([]/.test(paragraph.replace(wholeLiteral, ''));
}
