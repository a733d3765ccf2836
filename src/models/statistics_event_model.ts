import { readMember, readText, readTime, type ValueMap } from './map_values';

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
export class StatisticsEventModel {
  constructor(
    /** The same for the same thing, however often it is recorded: the cache and the backend keep it once. */
    readonly clientEventId: string,
    readonly eventType: StatisticsEventType,
    /** A student's, or one that begins with "anonymous_". */
    readonly userId: string,
    /** The local calendar day: "2027-01-01". */
    readonly eventDate: string,
    readonly eventData: ValueMap,
    /** When it was recorded, not when it happened. */
    readonly createdAt: Date,
  ) {}

  static fromDatabaseMap(row: ValueMap): StatisticsEventModel {
    return new StatisticsEventModel(
      readText(row, 'client_event_id'),
      readMember(StatisticsEventType, row, 'event_type'),
      readText(row, 'user_id'),
      readText(row, 'event_date'),
      JSON.parse(readText(row, 'event_data')),
      readTime(row, 'created_at'),
    );
  }

  toDatabaseMap() {
    return {
      client_event_id: this.clientEventId,
      event_type: this.eventType as string,
      user_id: this.userId,
      event_date: this.eventDate,
      event_data: JSON.stringify(this.eventData),
      created_at: this.createdAt.toISOString(),
      synced: 0,
    };
  }
}

/** Whether it is the end of a focus session, also of one that was broken off. */
export const isFocusEvent = ({ eventType }: StatisticsEventModel): boolean =>
  eventType === StatisticsEventType.focusComplete || eventType === StatisticsEventType.focusCancel;
