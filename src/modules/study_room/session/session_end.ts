import { runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { OverlayHandle, PageHandle } from '@/core/navigator';
import { isObject } from '@/core/network/api_response';
import { registry } from '@/core/registry';
import { optional, readTime } from '@/models/map_values';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import type { openReport } from '../report/open_report';
import { BackendTime } from '../service/backend_time';
import { StudyRoomApiService, type StudyRoomDetails } from '../service/study_room_api_service';
import type { DoNotDisturb } from './do_not_disturb';
import type { RoomSeat } from './room_seat';
import { SessionEvents } from './session_events';
import type { StudyRoomReportData } from './study_room_report_data';

export type Closable = Pick<OverlayHandle, 'isOpen' | 'close'>;

export interface SessionOutcome {
  isCompleted: boolean;
  /** Of a student who studies alone, by the phone's clock. Otherwise the room knows. */
  period?: Period;
}

/** By the phone's clock. */
interface Period {
  readonly start: Date;
  readonly end: Date;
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
  readonly #time = registry.find(BackendTime);
  readonly #events = new SessionEvents();

  constructor(seat: RoomSeat, doNotDisturb: DoNotDisturb, openReportPage: typeof openReport) {
    this.#seat = seat;
    this.#doNotDisturb = doNotDisturb;
    this.#openReport = openReportPage;
  }

  /** A session begins, and nothing of it is open yet. The student came in at this time of the backend. */
  reset(roomId: string, enteredAt: Date): void {
    this.#page = null;
    this.#overlays = [];
    this.#events.begin(roomId, enteredAt);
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
    const isCompleted = outcome.isCompleted || seat.clock.isOver;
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

  async #makeReport(room: StudyRoomModel, { isCompleted, period }: SessionOutcome): Promise<StudyRoomReportData> {
    const recorded = this.#doNotDisturb.end({ isCompleted });
    const [session] = await Promise.all([
      period ? { isCompleted, period, memberCount: 1 } : this.#lookBack(room, isCompleted),
      atMost(patience, recorded, undefined),
    ]);
    const { start, end } = session.period;
    const actualDuration = Math.max(0, end.getTime() - start.getTime());
    return {
      roomName: room.name,
      isCompleted: session.isCompleted,
      actualDuration,
      memberCount: session.memberCount,
      ...(await this.#events.count(this.#seat.currentUserId, actualDuration)),
    };
  }

  /** What the backend says of the end counts for all members alike; without an answer, what this phone has seen. */
  async #lookBack(room: StudyRoomModel, isCompleted: boolean) {
    const { clock: roomClock, enteredAt, members } = this.#seat;
    const ownEnd = roomClock.isOver ? roomClock.end! : clock.now();
    const [entry, details] = await Promise.all([
      atMost(patience, this.#readEntry(room.roomId!), null),
      atMost(patience, this.#readDetails(room.roomId!), null),
    ]);
    const { status, endedAt } = details?.room ?? room;
    return {
      isCompleted: status === StudyRoomStatus.finished || (isCompleted && status !== StudyRoomStatus.closed),
      period: {
        start: this.#time.onPhone(entry ?? enteredAt!),
        end: endedAt ? this.#time.onPhone(endedAt) : ownEnd,
      },
      memberCount: (details?.members ?? members).length,
    };
  }

  async #readDetails(roomId: string): Promise<StudyRoomDetails | null> {
    try {
      return await this.#api.getStudyRoomDetails(roomId);
    } catch (error) {
      log('⚠️ 获取房间结束时的详情失败: ', error);
      return null;
    }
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
