/** The values are the names that the local cache and the backend know. */
export enum StatisticsEventType {
  focusComplete = 'focus_complete',
  focusCancel = 'focus_cancel',
  noteCreate = 'note_create',
  noteUpdate = 'note_update',
  flashcardCreate = 'flashcard_create',
  flashcardComplete = 'flashcard_complete',
  flashcardError = 'flashcard_error',
  studySessionStart = 'study_session_start',
  studySessionEnd = 'study_session_end',
  studyRoomCreate = 'study_room_create',
  studyRoomJoin = 'study_room_join',
  studyRoomComplete = 'study_room_complete',
  studyRoomLeave = 'study_room_leave',
}

/** One thing the student did. */
export interface StatisticsEventModel {
  readonly clientEventId: string;
  readonly eventType: StatisticsEventType;
  /** The local calendar day: "2027-01-01". */
  readonly eventDate: string;
  readonly eventData: Readonly<Record<string, unknown>>;
  readonly createdAt: Date;
}
