/** By the phone's clock. */
export interface Period {
  readonly start: Date;
  readonly end: Date;
}

/** What the student reads at the end of a session. */
export interface StudyRoomReportData {
  readonly roomName: string;
  /** The room ran to its end. */
  readonly isCompleted: boolean;
  /** Milliseconds from the student's entry, or from the beginning of a room that waited, to the end. */
  readonly actualDuration: number;
  /** Milliseconds since 1970, by the phone's clock. */
  readonly endedAt: number;
  readonly memberCount: number;
  readonly focusMinutes: number;
  readonly noteCount: number;
  readonly flashcardCount: number;
}
