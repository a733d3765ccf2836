/** Many keyboards end an English word only when the next one begins. In milliseconds without another letter. */
const longestPause = 5000;
const step = 100;

/** Where the keyboard is composing a word, such as pinyin whose characters are still to be picked. */
let field: HTMLElement | null = null;
let letters = 0;

const follow = ({ type, target }: Event) => {
  field = type === 'compositionend' ? null : (target as HTMLElement);
  letters += 1;
};
if (typeof document !== 'undefined') {
  for (const event of ['compositionstart', 'compositionupdate', 'compositionend']) {
    document.addEventListener(event, follow, true);
  }
}

/**
 * Whether a key went to the keyboard's own candidates: Enter picks one, and Escape drops the word. Safari has ended the word
 * by then, and tells it only by this number.
 */
export const isForWord = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229;

/** A field that has gone tells of no end. */
const isComposing = () => field !== null && field === document.activeElement;

/** Leaves the word as it stands. The student can write on behind it. */
export function endWord(): void {
  if (!isComposing()) return;
  const composed = field!;
  composed.blur();
  composed.focus({ preventScroll: true });
}

/** Done at once where no word is being composed. */
export async function wordIsWhole(): Promise<void> {
  let known = letters;
  for (let pause = 0; isComposing(); pause += step) {
    if (known !== letters) pause = 0;
    known = letters;
    if (pause >= longestPause) endWord();
    await new Promise((resolve) => setTimeout(resolve, step));
  }
}
