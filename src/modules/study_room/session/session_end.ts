import { runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { OverlayHandle, PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { optional, readTime, type ValueMap } from '@/models/map_values';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import type { openReport } from '../report/open_report';
import { BackendTime } from '../service/backend_time';
import { StudyRoomApiService, type StudyRoomDetails } from '../service/study_room_api_service';
import type { DoNotDisturb } from './do_not_disturb';
import type { RoomSeat, Stay } from './room_seat';
import { SessionEvents } from './session_events';
import type { Period, StudyRoomReportData } from './study_room_report_data';

export type Closable = Pick<OverlayHandle, 'isOpen' | 'close'>;

export interface SessionOutcome {
  isCompleted: boolean;
  /** Of a student who studies alone, by the phone's clock. Otherwise the room knows. */
  period?: Period;
}

const minute = 60_000;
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

  /** A session begins, and nothing of it is open yet. */
  reset({ roomId, isOver }: StudyRoomModel, { joinedAt }: Stay): void {
    this.#page = null;
    this.#overlays = [];
    const userId = this.#seat.currentUserId;
    this.#events.begin({ roomId: roomId!, userId, enteredAt: joinedAt.getTime() }, isOver);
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
    const first = await this.#events.firstReport();
    if (first) return first;
    const [session] = await Promise.all([
      period ? { isCompleted, period, memberCount: 1 } : this.#lookBack(room, isCompleted),
      atMost(patience, recorded, undefined),
    ]);
    const { start, end } = session.period;
    const counts = await this.#events.count(session.period);
    const report = {
      roomName: room.name,
      isCompleted: session.isCompleted,
      // Nobody has focused for longer than they were there.
      actualDuration: Math.max(counts.focusMinutes * minute, end.getTime() - start.getTime()),
      endedAt: end.getTime(),
      memberCount: session.memberCount,
      ...counts,
    };
    await this.#events.keepReport(report);
    return report;
  }

  /** What the backend says of the end counts for all members alike; without an answer, what this phone has seen. */
  async #lookBack(room: StudyRoomModel, isCompleted: boolean) {
    const { clock: roomClock, members } = this.#seat;
    const ownEnd = roomClock.isOver ? roomClock.end! : clock.now();
    const [known, details] = await Promise.all([
      atMost(patience, this.#readStay(room.roomId!), null),
      atMost(patience, this.#readDetails(room.roomId!), null),
    ]);
    const { status, startedAt, endedAt } = details?.room ?? room;
    const stay = known ?? this.#seat.stay!;
    // Whoever looks at the report of a room that they left early.
    const leftAt = stay.leftAt && endedAt && stay.leftAt < endedAt ? stay.leftAt : null;
    const lastMoment = leftAt ?? endedAt;
    const end = lastMoment ? this.#time.onPhone(lastMoment) : ownEnd;
    // Nobody studies while they wait for the others, and some rooms never begin.
    const begunAt = startedAt && new Date(Math.max(startedAt.getTime(), stay.joinedAt.getTime()));
    return {
      isCompleted:
        !leftAt && (status === StudyRoomStatus.finished || (isCompleted && status !== StudyRoomStatus.closed)),
      period: { start: begunAt ? this.#time.onPhone(begunAt) : end, end },
      // Those who had gone don't count as members of a room that is over.
      memberCount: (details?.members ?? members).length + (leftAt ? 1 : 0),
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

  /**
   * The room may have been reopened around the student since the entry. A later seat begins nothing anew: another phone of
   * theirs that leaves takes theirs away for a moment.
   */
  async #readStay(roomId: string): Promise<Stay | null> {
    try {
      const member = (await this.#api.getMyRoomInfo(roomId)).member as ValueMap;
      const reopenedAt = optional(member, 'reactivatedAt', readTime);
      return { joinedAt: reopenedAt ?? this.#seat.stay!.joinedAt, leftAt: optional(member, 'leftAt', readTime) };
    } catch (error) {
      log('⚠️ 获取进入房间的时间失败: ', error);
      return null;
    }
  }
}
