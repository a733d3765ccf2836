export interface Edit {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** A text that is edited in several passes and knows where its characters stood at first. */
export class EditedText {
  private readonly _passes: Edit[][] = [];

  constructor(public text: string) {}

  /** The edits are in text order and don't overlap. */
  apply(edits: Edit[]): void {
    if (edits.length === 0) return;
    const pieces: string[] = [];
    let copied = 0;
    for (const { start, end, text } of edits) {
      pieces.push(this.text.slice(copied, start), text);
      copied = end;
    }
    this.text = pieces.join('') + this.text.slice(copied);
    this._passes.push(edits);
  }

  toSource(position: number): number {
    return this._passes.reduceRight(positionBefore, position);
  }
}

function positionBefore(position: number, edits: Edit[]): number {
  let shift = 0;
  for (const { start, end, text } of edits) {
    if (position < start + shift) break;
    if (position < start + shift + text.length) return start;
    shift += text.length - (end - start);
  }
  return position - shift;
}
