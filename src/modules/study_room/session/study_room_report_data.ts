/** What the student reads at the end of a session. */
export interface StudyRoomReportData {
  readonly roomName: string;
  /** The room ran to its end. */
  readonly isCompleted: boolean;
  /** Milliseconds from the student's entry to the end. */
  readonly actualDuration: number;
  readonly memberCount: number;
  readonly focusMinutes: number;
  readonly noteCount: number;
  readonly flashcardCount: number;
}
