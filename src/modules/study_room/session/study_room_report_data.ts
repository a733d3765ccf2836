import { atMost } from '@/base/at_most';
import { log } from '@/base/log';
import { isObject } from '@/core/network/api_response';
import { registry } from '@/core/registry';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { optional, readTime } from '@/models/map_values';
import { StatisticsEventType } from '@/models/statistics_event_model';
import type { StudyRoomModel } from '@/models/study_room_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import type { StudyRoomApiService } from '../service/study_room_api_service';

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

interface ReportedSession {
  readonly room: StudyRoomModel;
  readonly isCompleted: boolean;
  /** When the time of a student who studies alone began, by the phone's clock. */
  readonly startedAt?: Date;
  readonly end: Date;
  readonly memberCount: number;
  readonly userId: string | null;
  /** Done when the session's focus time has been written down. */
  readonly focusEnded: Promise<unknown>;
}

/** A student waits no longer for the report, whatever the network does. */
const patience = 5000;

export async function makeReport(api: StudyRoomApiService, session: ReportedSession): Promise<StudyRoomReportData> {
  const { room, isCompleted, startedAt, end, memberCount, userId, focusEnded } = session;
  const recorded = focusEnded.then(() => registry.findOrNull(StatisticsStreamCollector)?.stored());
  const [entry] = await Promise.all([
    atMost(patience, readEntry(api, room.roomId!), null),
    atMost(patience, recorded, undefined),
  ]);
  const entered = entry ?? room.startedAt ?? room.createdAt;
  // By a clock that is behind the backend's, 25 minutes of focus would have taken 24.
  const start = startedAt && startedAt < entered ? startedAt : entered;
  return {
    roomName: room.name,
    isCompleted,
    actualDuration: Math.max(0, end.getTime() - start.getTime()),
    memberCount,
    ...(await countEvents(start, end, userId)),
  };
}

/** When the student came in, or when the room was reopened around them. */
async function readEntry(api: StudyRoomApiService, roomId: string): Promise<Date | null> {
  try {
    const { member } = await api.getMyRoomInfo(roomId);
    if (!isObject(member)) return null;
    return optional(member, 'reactivatedAt', readTime) ?? optional(member, 'joinedAt', readTime);
  } catch (error) {
    log('⚠️ 获取进入房间的时间失败: ', error);
    return null;
  }
}

/** Whole days count, so what was done before the entry on that day is in it, too. */
async function countEvents(start: Date, end: Date, userId: string | null) {
  const events = await registry.findOrNull(LocalEventStorage)?.getEventsByDateRange(start, end, userId ?? undefined);
  const counts = { focusMinutes: 0, noteCount: 0, flashcardCount: 0 };
  for (const { eventType, eventData } of events ?? []) {
    const minutes = eventData.duration_minutes;
    if (eventType === StatisticsEventType.focusComplete) counts.focusMinutes += Number(minutes ?? 0);
    if (eventType === StatisticsEventType.noteCreate) counts.noteCount++;
    if (eventType === StatisticsEventType.flashcardCreate) counts.flashcardCount++;
  }
  return counts;
}
