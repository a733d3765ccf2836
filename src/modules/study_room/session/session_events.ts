import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { isFocusEvent, type StatisticsEventModel, StatisticsEventType } from '@/models/statistics_event_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import { Preferences } from '@/platform/preferences';
import type { Period, StudyRoomReportData } from './study_room_report_data';

const minute = 60_000;
const entryKey = 'study_room_entry';
const keptEntries = 30;

interface Visit {
  readonly roomId: string;
  /** Null while it is still being read who is signed in. */
  readonly userId: string | null;
  /** By the backend's clock. */
  readonly enteredAt: number;
}

/** What is known of a visit, also after the application has ended. */
interface Entry extends Visit {
  /** The last event that was recorded before, and the last focus session that had begun. */
  readonly lastEvent: number;
  readonly lastFocusLog: number;
  /** What the student read at the end. */
  readonly report?: StudyRoomReportData;
}

type SessionCounts = Pick<StudyRoomReportData, 'focusMinutes' | 'noteCount' | 'flashcardCount'>;

/**
 * Counts what the student does between entry and end. The order in which it was recorded tells that: the clock may be set
 * meanwhile, and much else may have been done on the same day.
 */
export class SessionEvents {
  #entry: Promise<Entry | null> = Promise.resolve(null);
  #isOver = false;
  readonly #preferences = registry.find(Preferences);

  /** Whoever comes into a room that is over looks back at the session that they had there. */
  begin(visit: Visit, isOver = false): void {
    this.#isOver = isOver;
    this.#entry = this.#readEntry(visit).catch((error) => {
      log('⚠️ 记录进入房间时的位置失败: ', error);
      return null;
    });
  }

  /** What the student has read of this session before. */
  async firstReport(): Promise<StudyRoomReportData | null> {
    return (await this.#entry)?.report ?? null;
  }

  async keepReport(report: StudyRoomReportData): Promise<void> {
    const entry = await this.#entry;
    if (entry) this.#keep({ ...entry, report });
  }

  async count({ start, end }: Period): Promise<SessionCounts> {
    await registry.findOrNull(StatisticsStreamCollector)?.stored();
    const counts = { focusMinutes: 0, noteCount: 0, flashcardCount: 0 };
    const entry = await this.#entry;
    if (!entry) return counts;
    const events = await registry.find(LocalEventStorage).getEventsAfter(entry.lastEvent, entry.userId ?? undefined);
    if (this.#isOver) {
      // The room's own focus session may end within the next minute.
      const isOfSession = ({ eventData }: StatisticsEventModel) =>
        Date.parse(String(eventData.timestamp)) < end.getTime() + minute;
      events.length = events.findLastIndex(isOfSession) + 1;
    }
    for (const event of events) {
      const { eventType, eventData } = event;
      const isOwn = Number(eventData.focus_log_id) > entry.lastFocusLog;
      if (isFocusEvent(event) && isOwn) counts.focusMinutes += Number(eventData.duration_minutes ?? 0);
      if (eventType === StatisticsEventType.noteCreate) counts.noteCount++;
      if (eventType === StatisticsEventType.flashcardCreate) counts.flashcardCount++;
    }
    // All screens count half a minute as one, so these may be a little more than the stay.
    const stay = Math.max(0, end.getTime() - start.getTime());
    counts.focusMinutes = Math.min(counts.focusMinutes, Math.ceil(stay / minute));
    return counts;
  }

  async #readEntry(visit: Visit): Promise<Entry | null> {
    const known = this.#entries().find(
      (entry) =>
        isInSameSeat(entry, visit) &&
        // The backend has written down the room and its first member one after the other.
        Math.abs(entry.enteredAt - visit.enteredAt) < minute &&
        // Whoever comes back after a report begins anew.
        (this.#isOver || !entry.report),
    );
    if (known || this.#isOver) return known ?? null;
    // Asked for at once: the session of this room is about to begin.
    const begun = registry.find(FocusLogProvider).getLastId();
    await registry.findOrNull(StatisticsStreamCollector)?.stored();
    const [lastFocusLog, lastEvent] = [await begun, await registry.find(LocalEventStorage).getLastEventId()];
    const entry = { ...visit, lastEvent, lastFocusLog };
    this.#keep(entry);
    return entry;
  }

  /** The newest first. */
  #entries(): Entry[] {
    return [JSON.parse(this.#preferences.getString(entryKey) ?? '[]')].flat();
  }

  #keep(entry: Entry): void {
    const others = this.#entries().filter(
      (other) => !isInSameSeat(other, entry) || other.enteredAt !== entry.enteredAt,
    );
    this.#preferences.setString(entryKey, JSON.stringify([entry, ...others].slice(0, keptEntries)));
  }
}

const isInSameSeat = (a: Visit, b: Visit) => a.roomId === b.roomId && (a.userId ?? b.userId) === (b.userId ?? a.userId);
