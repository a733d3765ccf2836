import { makeAutoObservable } from 'mobx';

export type PuzzleShape = 'circle' | 'diamond' | 'hexagon' | 'classic';

const shapes: readonly PuzzleShape[] = ['circle', 'diamond', 'hexagon', 'classic'];
const pictures = Array.from({ length: 18 }, (_, index) => `/images/puzzle/puzzle_${index + 1}.jpg`);
const pause = 800;

export const pictureWidth = 300;
export const pictureHeight = 150;
/** Where the left edge of a piece of 50 by 50 meets the right end. */
export const sliderEnd = pictureWidth - 50;

/** One puzzle after the other until a piece is put into its gap. */
export class PuzzleChallenge {
  state: 'waiting' | 'failed' | 'verified' = 'waiting';
  picture = '';
  shape: PuzzleShape = 'circle';
  gapX = 0;
  gapY = 0;
  /** The left edge of the piece. */
  sliderValue = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #onResult: (isSolved: boolean) => void;
  readonly #random: () => number;

  constructor(onResult: (isSolved: boolean) => void, random: () => number = Math.random) {
    this.#onResult = onResult;
    this.#random = random;
    makeAutoObservable(this, {}, { autoBind: true });
    this.reset();
  }

  reset(): void {
    clearTimeout(this.#timer);
    this.picture = this._oneOf(pictures);
    this.shape = this._oneOf(shapes);
    this.gapX = 100 + 130 * this.#random();
    this.gapY = 10 + 80 * this.#random();
    this.sliderValue = 0;
    this.state = 'waiting';
  }

  slide(value: number): void {
    if (this.state === 'waiting') this.sliderValue = value;
  }

  /** Judges where the piece was let go. */
  release(): void {
    if (this.state !== 'waiting') return;
    const isSolved = Math.abs(this.sliderValue - this.gapX) < 5;
    this.state = isSolved ? 'verified' : 'failed';
    this.#timer = setTimeout(isSolved ? () => this.#onResult(true) : this.reset, pause);
  }

  onClose(): void {
    clearTimeout(this.#timer);
  }

  private _oneOf<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.#random() * choices.length)]!;
  }
}
