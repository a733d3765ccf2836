interface Guest {
  student: string;
  size: number;
  enter: () => void;
}

/**
 * Lets in only so much at a time; the others wait. Whoever has the least inside comes first, and nobody fills more than a
 * quarter: many questions of one student make no other wait.
 */
export class Turnstile {
  #used = 0;
  readonly #usedBy = new Map<string, number>();
  readonly #waiting = new Set<Guest>();

  constructor(private readonly _capacity: () => number) {}

  /** Waits until there is room, which is free again at the end. Fails when the end comes first. */
  async enter(student: string, size: number, end: AbortSignal): Promise<void> {
    end.throwIfAborted();
    await new Promise<void>((resolve, reject) => {
      const guest: Guest = { student, size, enter: resolve };
      this.#waiting.add(guest);
      const leave = () => {
        if (this.#waiting.delete(guest)) reject(end.reason);
        else this.#count(guest, -1);
        this.#letIn();
      };
      end.addEventListener('abort', leave, { once: true });
      this.#letIn();
    });
  }

  #letIn(): void {
    for (let next = this.#next(); next; next = this.#next()) {
      this.#waiting.delete(next);
      this.#count(next, 1);
      next.enter();
    }
  }

  #next(): Guest | undefined {
    const usedBy = ({ student }: Guest) => this.#usedBy.get(student) ?? 0;
    const mayEnter = (guest: Guest) => usedBy(guest) === 0 || usedBy(guest) + guest.size <= this._capacity() / 4;
    const [first] = [...this.#waiting].filter(mayEnter).sort((a, b) => usedBy(a) - usedBy(b));
    // Nobody small goes past, or there would never be room for somebody large.
    return first && (this.#used === 0 || this.#used + first.size <= this._capacity()) ? first : undefined;
  }

  #count({ student, size }: Guest, direction: 1 | -1): void {
    this.#used += direction * size;
    const used = (this.#usedBy.get(student) ?? 0) + direction * size;
    if (used > 0) this.#usedBy.set(student, used);
    else this.#usedBy.delete(student);
  }
}
