/** Whose phones are connected to which room. Who stays without a connection for long is away, and keeps the seat. */
export class Presence {
  readonly #connections = new Map<string, number>();
  readonly #absences = new Map<string, NodeJS.Timeout>();
  readonly #away = new Set<string>();

  constructor(private readonly _onAbsence: (roomId: string, studentId: string) => void) {}

  close(): void {
    for (const timer of this.#absences.values()) clearTimeout(timer);
  }

  isAway(roomId: string, studentId: string): boolean {
    return this.#away.has(keyOf(roomId, studentId));
  }

  /** Answers whether the student was away. */
  connect(roomId: string, studentId: string): boolean {
    const key = keyOf(roomId, studentId);
    this.#connections.set(key, (this.#connections.get(key) ?? 0) + 1);
    return this.endAbsence(roomId, studentId);
  }

  /** Answers whether the student was away. */
  endAbsence(roomId: string, studentId: string): boolean {
    const key = keyOf(roomId, studentId);
    this.#stopWaiting(key);
    return this.#away.delete(key);
  }

  /** Answers whether that was the student's last connection. */
  disconnect(roomId: string, studentId: string): boolean {
    const key = keyOf(roomId, studentId);
    const others = (this.#connections.get(key) ?? 1) - 1;
    if (others > 0) this.#connections.set(key, others);
    else this.#connections.delete(key);
    return others <= 0;
  }

  /** Waits so many milliseconds for a student without a connection. */
  await(roomId: string, studentId: string, patience: number): void {
    const key = keyOf(roomId, studentId);
    if (this.#connections.has(key)) return;
    this.#stopWaiting(key);
    const onAbsence = () => {
      this.#absences.delete(key);
      this.#away.add(key);
      this._onAbsence(roomId, studentId);
    };
    this.#absences.set(key, setTimeout(onAbsence, patience));
  }

  #stopWaiting(key: string): void {
    clearTimeout(this.#absences.get(key));
    this.#absences.delete(key);
  }
}

const keyOf = (roomId: string, studentId: string) => `${roomId} ${studentId}`;
