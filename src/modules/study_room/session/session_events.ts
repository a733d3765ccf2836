import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { isFocusEvent, StatisticsEventType } from '@/models/statistics_event_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import { Preferences } from '@/platform/preferences';
import type { StudyRoomReportData } from './study_room_report_data';

const minute = 60_000;
const entryKey = 'study_room_entry';

/** What is known of the last entry, also after the application has ended. */
interface Entry {
  readonly roomId: string;
  /** By the backend's clock. */
  readonly enteredAt: number;
  /** The last event that was recorded before, and the last focus session that had begun. */
  readonly lastEvent: number;
  readonly lastFocusLog: number;
}

type SessionCounts = Pick<StudyRoomReportData, 'focusMinutes' | 'noteCount' | 'flashcardCount'>;

/**
 * Counts what the student does between entry and end. The order in which it was recorded tells that: the clock may be set
 * meanwhile, and much else may have been done on the same day.
 */
export class SessionEvents {
  #entry: Promise<Entry | null> = Promise.resolve(null);
  readonly #preferences = registry.find(Preferences);

  begin(roomId: string, enteredAt: Date): void {
    this.#entry = this.#readEntry(roomId, enteredAt.getTime()).catch((error) => {
      log('⚠️ 记录进入房间时的位置失败: ', error);
      return null;
    });
  }

  /** In a session that has lasted so many milliseconds. */
  async count(userId: string | null, duration: number): Promise<SessionCounts> {
    await registry.findOrNull(StatisticsStreamCollector)?.stored();
    const counts = { focusMinutes: 0, noteCount: 0, flashcardCount: 0 };
    const entry = await this.#entry;
    if (!entry) return counts;
    for (const event of await registry.find(LocalEventStorage).getEventsAfter(entry.lastEvent, userId ?? undefined)) {
      const { eventType, eventData } = event;
      const isOwn = Number(eventData.focus_log_id) > entry.lastFocusLog;
      if (isFocusEvent(event) && isOwn) counts.focusMinutes += Number(eventData.duration_minutes ?? 0);
      if (eventType === StatisticsEventType.noteCreate) counts.noteCount++;
      if (eventType === StatisticsEventType.flashcardCreate) counts.flashcardCount++;
    }
    // Half a minute counts as one.
    counts.focusMinutes = Math.min(counts.focusMinutes, Math.trunc(duration / minute));
    return counts;
  }

  async #readEntry(roomId: string, enteredAt: number): Promise<Entry | null> {
    const text = this.#preferences.getString(entryKey);
    const known: Entry | null = text && JSON.parse(text);
    // The backend has written down the room and its first member one after the other.
    if (known?.roomId === roomId && Math.abs(known.enteredAt - enteredAt) < minute) return known;
    // Asked for at once: the session of this room is about to begin.
    const begun = registry.find(FocusLogProvider).getLastId();
    await registry.findOrNull(StatisticsStreamCollector)?.stored();
    const [lastFocusLog, lastEvent] = [await begun, await registry.find(LocalEventStorage).getLastEventId()];
    const entry = { roomId, enteredAt, lastEvent, lastFocusLog };
    this.#preferences.setString(entryKey, JSON.stringify(entry));
    return entry;
  }
}
