export interface Edit {
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

/** An edit with the place of its text in the result. */
type AppliedEdit = Edit & { readonly at: number };

/** A text that is edited in several passes and knows where its characters stood at first. */
export class EditedText {
  readonly #passes: AppliedEdit[][] = [];

  constructor(public text: string) {}

  /** The edits are in text order and don't overlap. */
  apply(edits: Edit[]): void {
    if (edits.length === 0) return;
    const pieces: string[] = [];
    let copied = 0;
    let shift = 0;
    const applied = edits.map((edit) => {
      const { start, end, text } = edit;
      pieces.push(this.text.slice(copied, start), text);
      copied = end;
      const at = start + shift;
      shift += text.length - (end - start);
      return { ...edit, at };
    });
    this.text = pieces.join('') + this.text.slice(copied);
    this.#passes.push(applied);
  }

  toSource(position: number): number {
    return this.#passes.reduceRight(positionBefore, position);
  }
}

/** The last of what is sorted by its place that begins at the position or before it. */
export function lastUpTo<T extends { readonly at: number }>(sorted: readonly T[], position: number): T | undefined {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (sorted[middle]!.at <= position) low = middle + 1;
    else high = middle;
  }
  return sorted[low - 1];
}

function positionBefore(position: number, edits: AppliedEdit[]): number {
  const last = lastUpTo(edits, position);
  if (!last) return position;
  const behind = position - last.at - last.text.length;
  return behind < 0 ? last.start : last.end + behind;
}
