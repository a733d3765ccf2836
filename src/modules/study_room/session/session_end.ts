import { runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { OverlayHandle, PageHandle } from '@/core/navigator';
import { isObject } from '@/core/network/api_response';
import { registry } from '@/core/registry';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { optional, readTime } from '@/models/map_values';
import { isFocusEvent, StatisticsEventType } from '@/models/statistics_event_model';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import type { openReport } from '../report/open_report';
import { StudyRoomApiService } from '../service/study_room_api_service';
import type { DoNotDisturb } from './do_not_disturb';
import type { RoomSeat } from './room_seat';
import type { StudyRoomReportData } from './study_room_report_data';

export type Closable = Pick<OverlayHandle, 'isOpen' | 'close'>;

export interface SessionOutcome {
  isCompleted: boolean;
  /** When the student's time began and was over, where the room doesn't know. */
  startedAt?: Date;
  endedAt?: Date;
}

/** A student waits no longer for the report, whatever the network does. */
const patience = 5000;

/** The way from a session to its report, which takes the place of the study page and of all that belongs to it. */
export class SessionEnd {
  #page: PageHandle | null = null;
  #overlays: Closable[] = [];
  readonly #seat: RoomSeat;
  readonly #doNotDisturb: DoNotDisturb;
  readonly #openReport: typeof openReport;
  readonly #api = registry.find(StudyRoomApiService);

  constructor(seat: RoomSeat, doNotDisturb: DoNotDisturb, openReportPage: typeof openReport) {
    this.#seat = seat;
    this.#doNotDisturb = doNotDisturb;
    this.#openReport = openReportPage;
  }

  /** A session begins, and nothing of it is open yet. */
  reset(): void {
    this.#page = null;
    this.#overlays = [];
  }

  sitDown(page: PageHandle): void {
    this.#page = page;
  }

  closeWithSession<Overlay extends Closable>(overlay: Overlay): Overlay {
    this.#overlays = [...this.#overlays.filter((other) => other.isOpen), overlay];
    return overlay;
  }

  begin(outcome: SessionOutcome): Promise<void> {
    const seat = this.#seat;
    const { room } = seat;
    if (!room) return Promise.resolve();
    // Without a network only the clock tells the end.
    const isOver = room.status === StudyRoomStatus.finished || seat.clock.isOver(room.schedule);
    const isCompleted = outcome.isCompleted || isOver;
    seat.ending ??= this.#end(room, { ...outcome, isCompleted }).finally(() => {
      runInAction(() => {
        seat.ending = null;
      });
    });
    return seat.ending;
  }

  async #end(room: StudyRoomModel, outcome: SessionOutcome): Promise<void> {
    this.#seat.clock.stop();
    this.#closeOverlays();
    const report = await this.#makeReport(room, outcome);
    // Whoever has gone elsewhere meanwhile, by signing out for example, is not called back.
    if (!this.#seat.isIn(room.roomId!)) return;
    this.#closeOverlays();
    if (!this.#page || this.#page.isOpen) this.#openReport(report, this.#page);
    void this.#seat.leave();
  }

  #closeOverlays(): void {
    for (const overlay of this.#overlays) overlay.close();
  }

  async #makeReport(
    room: StudyRoomModel,
    { isCompleted, startedAt, endedAt }: SessionOutcome,
  ): Promise<StudyRoomReportData> {
    const { members, currentUserId } = this.#seat;
    const end = endedAt ?? room.endedAt ?? clock.now();
    const recorded = this.#doNotDisturb
      .end({ isCompleted })
      .then(() => registry.findOrNull(StatisticsStreamCollector)?.stored());
    const [entry] = await Promise.all([
      // By a clock that is behind the backend's, 25 minutes of focus would have taken 24.
      startedAt ?? atMost(patience, this.#readEntry(room.roomId!), null),
      atMost(patience, recorded, undefined),
    ]);
    const start = entry ?? room.startedAt ?? room.createdAt;
    return {
      roomName: room.name,
      isCompleted,
      actualDuration: Math.max(0, end.getTime() - start.getTime()),
      memberCount: members.length,
      ...(await countEvents(start, end, currentUserId)),
    };
  }

  /** When the student came in, or when the room was reopened around them. */
  async #readEntry(roomId: string): Promise<Date | null> {
    try {
      const { member } = await this.#api.getMyRoomInfo(roomId);
      if (!isObject(member)) return null;
      return optional(member, 'reactivatedAt', readTime) ?? optional(member, 'joinedAt', readTime);
    } catch (error) {
      log('⚠️ 获取进入房间的时间失败: ', error);
      return null;
    }
  }
}

/** Whole days count, so what was done before the entry on that day is in it, too. */
async function countEvents(start: Date, end: Date, userId: string | null) {
  const events = await registry.findOrNull(LocalEventStorage)?.getEventsByDateRange(start, end, userId ?? undefined);
  const counts = { focusMinutes: 0, noteCount: 0, flashcardCount: 0 };
  for (const event of events ?? []) {
    const { eventType, eventData } = event;
    if (isFocusEvent(event)) counts.focusMinutes += Number(eventData.duration_minutes ?? 0);
    if (eventType === StatisticsEventType.noteCreate) counts.noteCount++;
    if (eventType === StatisticsEventType.flashcardCreate) counts.flashcardCount++;
  }
  return counts;
}
