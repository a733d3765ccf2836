/** Whose phones are connected to which room. Who stays without a connection for long is away, and keeps the seat. */
export class Presence {
  private readonly _connections = new Map<string, number>();
  private readonly _absences = new Map<string, NodeJS.Timeout>();
  private readonly _away = new Set<string>();

  constructor(private readonly _onAbsence: (roomId: string, studentId: string) => void) {}

  close(): void {
    for (const timer of this._absences.values()) clearTimeout(timer);
  }

  isAway(roomId: string, studentId: string): boolean {
    return this._away.has(keyOf(roomId, studentId));
  }

  /** Answers whether the student was away. */
  connect(roomId: string, studentId: string): boolean {
    const key = keyOf(roomId, studentId);
    this._connections.set(key, (this._connections.get(key) ?? 0) + 1);
    this._stopWaiting(key);
    return this._away.delete(key);
  }

  /** Answers whether that was the student's last connection. */
  disconnect(roomId: string, studentId: string): boolean {
    const key = keyOf(roomId, studentId);
    const others = (this._connections.get(key) ?? 1) - 1;
    if (others > 0) this._connections.set(key, others);
    else this._connections.delete(key);
    return others <= 0;
  }

  /** Waits so many milliseconds for a student without a connection. */
  await(roomId: string, studentId: string, patience: number): void {
    const key = keyOf(roomId, studentId);
    if (this._connections.has(key)) return;
    this._stopWaiting(key);
    const onAbsence = () => {
      this._absences.delete(key);
      this._away.add(key);
      this._onAbsence(roomId, studentId);
    };
    this._absences.set(key, setTimeout(onAbsence, patience));
  }

  /** The student has left the room. */
  forget(roomId: string, studentId: string): void {
    const key = keyOf(roomId, studentId);
    this._stopWaiting(key);
    this._away.delete(key);
  }

  private _stopWaiting(key: string): void {
    clearTimeout(this._absences.get(key));
    this._absences.delete(key);
  }
}

const keyOf = (roomId: string, studentId: string) => `${roomId} ${studentId}`;
