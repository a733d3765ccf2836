import { randomInt } from 'node:crypto';
import { Subject } from 'rxjs';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { visibleText } from '@/base/text';
import { StudyRoomStatus, StudyRoomVisibility } from '@/models/study_room_model';
import { type StudyMoment, StudyPhase } from '@/models/study_schedule';
import { attempt } from '../attempt';
import { Refusal } from '../replies';
import type { BackendSettings } from '../settings';
import type { Student } from '../store';
import { RoomClock } from './room_clock';
import { faceJson, memberJson, roomJson } from './room_json';
import { RoomNotes } from './room_notes';
import { type Avatar, notInRoom, RoomSeats } from './room_seats';
import type { Member, Room, RoomStore } from './room_store';

/** Goes to all who follow the room, or to one of them. */
export interface RoomMessage {
  readonly roomId: string;
  readonly studentId?: string;
  readonly event: string;
  readonly payload: object;
}

export interface NewRoom {
  name?: string;
  visibility?: keyof typeof StudyRoomVisibility;
  maxMembers: number;
  schedule: { focusMinutes: number; breakMinutes: number; cycles: number };
}

const numberSigns = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const listLength = 100;
/** A sign of life is written down no sooner after the last one: each write waits for the disk. */
const heardPause = 5000;
/** Until what the disk has refused is tried again. */
const refusedPause = 10_000;

/** The study rooms: who sits in them, what the time makes of them, and what the members hear of it. */
export class StudyRooms {
  readonly messages = new Subject<RoomMessage>();
  /** Who has left which room, and hears no more of it. */
  readonly departures = new Subject<{ roomId: string; studentId: string }>();
  readonly #clock: RoomClock;
  readonly #timers = new Map<string, NodeJS.Timeout>();
  /** The phase of which the members of a running room were last told. */
  readonly #told = new Map<string, StudyMoment>();
  readonly #seats: RoomSeats;
  readonly #notes: RoomNotes;

  constructor(
    private readonly _store: RoomStore,
    private readonly _settings: BackendSettings,
  ) {
    this.#clock = new RoomClock(_settings);
    this.#seats = new RoomSeats(_store, _settings, this.#clock, (roomId, studentId) =>
      this.#onAbsence(roomId, studentId),
    );
    this.#notes = new RoomNotes(_store, _settings, this.#clock);
    for (const room of _store.openRooms()) {
      this.#remember(room);
      this.#plan(room);
      for (const member of this.#seats.all(room)) this.#seats.watch(room, member.student_id);
    }
  }

  close(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#seats.presence.close();
    this.messages.complete();
    this.departures.complete();
  }

  list(student: Student) {
    return this.#roomsJson(this._store.roomsOf(student.id, listLength).map((room) => this.#settled(room)));
  }

  create(student: Student, { name, visibility = 'private', maxMembers, schedule }: NewRoom) {
    const now = clock.now().toISOString();
    const room: Room = {
      id: this.#freeNumber(),
      name: visibleText(name ?? '') || `${student.nickname || '同学'}的自习室`,
      owner_id: student.id,
      visibility: StudyRoomVisibility[visibility],
      max_members: maxMembers,
      focus_minutes: schedule.focusMinutes,
      break_minutes: schedule.breakMinutes,
      cycles: schedule.cycles,
      status: StudyRoomStatus.waiting,
      waiting_since: now,
      started_at: null,
      ended_at: null,
      created_at: now,
      updated_at: now,
    };
    this._store.saveRoom(room);
    this.#seats.take(room, student.id, {});
    this.#seats.watch(room, student.id);
    this.#plan(room);
    return { room: this.#roomJson(room) };
  }

  /** For those who ever joined. Where a network lets no connection through, this is how a phone follows its room. */
  details(student: Student, roomId: string) {
    const found = this.#room(roomId);
    const member = this._store.member(found.id, student.id);
    if (!member && found.owner_id !== student.id) throw notInRoom();
    if (member?.left_at === null && !isOver(found)) this.#see(found, member);
    const room = this.#room(roomId);
    return { room: this.#roomJson(room), members: this.#membersJson(room), timer: this.#timerJson(room) };
  }

  ownRecord(student: Student, roomId: string) {
    const room = this.#room(roomId);
    const member = this._store.member(room.id, student.id);
    if (!member) throw notInRoom();
    return { member: this.#memberJson(member, room) };
  }

  /** Repeatable. In a room that has ended, earlier members get their old record. */
  join(student: Student, roomId: string, avatar: Avatar) {
    const room = this.#room(roomId);
    const known = this._store.member(room.id, student.id);
    if (isOver(room)) {
      if (known) return this.#memberJson(known, room);
      throw new Refusal('房间已关闭或结束');
    }
    const hasSeat = known !== null && known.left_at === null;
    if (!hasSeat && this.#seats.all(room).length >= room.max_members) throw new Refusal('房间已满');
    const member = this.#seats.take(room, student.id, avatar);
    if (!hasSeat) this.#arrive(room, member);
    else if (member.avatar_data !== known.avatar_data) this.#tellOfAvatar(room, member);
    return this.#memberJson(member, this.#room(roomId));
  }

  leave(student: Student, roomId: string): void {
    const room = this.#room(roomId);
    const member = this._store.member(room.id, student.id);
    if (!member || member.left_at !== null) return;
    this.#seats.leave(room, member);
    // Whoever leaves a room that is over leaves everything as it was, for whoever reopens it.
    if (!isOver(room)) {
      if (room.owner_id === student.id) this.#seats.passOn(room);
      this._store.amendRoom(room.id, { updated_at: this.#clock.isoNow(room) });
      this.#tellOfDeparture(room, member, 'left');
    }
    this.departures.next({ roomId: room.id, studentId: student.id });
  }

  hasSeat(studentId: string, roomId: string): boolean {
    return this._store.member(roomId, studentId)?.left_at === null;
  }

  start(student: Student, roomId: string) {
    const room = this.#ownRoom(student, roomId);
    if (isOver(room)) throw new Refusal('房间已关闭或结束');
    if (room.status === StudyRoomStatus.waiting) {
      this.#change({ ...room, status: StudyRoomStatus.running, started_at: this.#clock.isoNow(room) });
    }
    return this.#roomJson(this.#room(roomId));
  }

  end(student: Student, roomId: string) {
    const room = this.#ownRoom(student, roomId);
    if (!isOver(room)) this.#change({ ...room, status: StudyRoomStatus.closed, ended_at: this.#clock.isoNow(room) });
    return this.#roomJson(this.#room(roomId));
  }

  /** Seats the owner, who is on the way. */
  reopen(student: Student, roomId: string) {
    const room = this.#ownRoom(student, roomId);
    if (isOver(room)) {
      const now = this.#clock.isoNow(room);
      for (const member of this.#seats.all(room)) this._store.saveMember({ ...member, reactivated_at: now });
      const owner = this.#seats.take(room, student.id, {});
      const { waiting } = StudyRoomStatus;
      this.#change({ ...room, status: waiting, waiting_since: now, started_at: null, ended_at: null });
      const reopened = this.#room(roomId);
      for (const { student_id: studentId } of this.#seats.all(reopened)) this.#seats.watch(reopened, studentId);
      this.#see(reopened, owner);
    }
    return this.#roomJson(this.#room(roomId));
  }

  noteQuota(student: Student, roomId: string) {
    const room = this.#room(roomId);
    this.#seats.of(room, student.id);
    return {
      roomId: room.id,
      userId: student.id,
      roomStatus: room.status,
      currentCycle: this.#cycle(room),
      maxPerCycle: this._settings.notesPerCycle,
      remaining: this.#notes.left(student.id, room, this.#cycle(room)),
      activeMemberCount: this.#seats.present(room).length,
    };
  }

  /** Where the student may talk now. */
  breakOf(studentId: string, roomId: string): { roomId: string; channel: string; now: Date } {
    const room = this.#room(roomId);
    this.#seats.of(room, studentId);
    const moment = this.#clock.momentOf(room);
    if (moment?.phase !== StudyPhase.shortBreak) throw new Refusal('当前不在休息阶段');
    return { roomId: room.id, channel: `room_${room.id}_cycle_${moment.cycle}`, now: this.#clock.now(room) };
  }

  /** A phone begins to follow the room. Answers the notes that it has missed. */
  connect(studentId: string, roomId: string): object[] {
    const room = this.#room(roomId);
    const member = this.#seats.of(room, studentId);
    // First what may fail: a phone that doesn't get in isn't there.
    const notes = isOver(room) ? [] : this.#notes.missedBy(member);
    const wasAway = this.#seats.presence.connect(room.id, studentId);
    if (!isOver(room)) {
      this.hear(studentId, room.id);
      if (wasAway) this.#arrive(room, member);
    }
    return notes;
  }

  disconnect(studentId: string, roomId: string): void {
    if (!this.#seats.presence.disconnect(roomId, studentId)) return;
    attempt('❌ 处理连接断开失败: ', () => {
      const room = this.#room(roomId);
      if (!isOver(room) && this.hasSeat(studentId, roomId)) this.#seats.watch(room, studentId);
    });
  }

  /** The student's phone has given a sign of life: notes sent so far have reached it. */
  hear(studentId: string, roomId: string): void {
    const member = this._store.member(roomId, studentId);
    if (!member) return;
    const now = this.#clock.now(this._store.room(roomId)!);
    const seenAt = now.toISOString();
    const isNews = Math.abs(now.getTime() - Date.parse(member.seen_at)) > heardPause;
    // Otherwise the notes come once more, and the phone knows them.
    if (isNews) attempt('❌ 保存在线时间失败: ', () => this._store.saveMember({ ...member, seen_at: seenAt }));
  }

  /** Where the room stands and who is there; null in a room that is over. */
  tick(roomId: string): object | null {
    const room = this.#room(roomId);
    return isOver(room) ? null : { ...this.#timerJson(room), members: this.#membersJson(room) };
  }

  changeAvatar(studentId: string, roomId: string, avatar: Required<Avatar>): void {
    const room = this.#room(roomId);
    this.#seats.of(room, studentId);
    this.#tellOfAvatar(room, this.#seats.take(room, studentId, avatar));
  }

  /** Answers with "note.sent" or "note.failed". */
  sendNote(studentId: string, roomId: string, sent: { toUserId: string; content: string }): void {
    const room = this.#room(roomId);
    const answer = (event: string, payload: object) =>
      this.messages.next({
        roomId,
        studentId,
        event,
        payload: { toUserId: sent.toUserId, ...payload, timestamp: this.#clock.isoNow(room) },
      });
    try {
      const cycle = this.#cycle(room);
      const { note, toNickname } = this.#notes.add(this.#seats.of(room, studentId), room, cycle, sent);
      this.messages.next({ roomId, studentId: sent.toUserId, event: 'note_received', payload: note });
      const remaining = this.#notes.left(studentId, room, cycle);
      answer('note.sent', { noteId: note.noteId, toNickname, remaining });
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      answer('note.failed', { error: error.message });
    }
  }

  /** The room as it is now, under its number in any case. */
  #room(number: string): Room {
    const room = this._store.room(number.toUpperCase());
    if (!room) throw new Refusal('房间不存在');
    return this.#settled(room);
  }

  #ownRoom(student: Student, roomId: string): Room {
    const room = this.#room(roomId);
    if (room.owner_id !== student.id) throw new Refusal('只有房主可以操作');
    return room;
  }

  /** Who is in the room, or was at its end. */
  #membersJson(room: Room) {
    const members = isOver(room)
      ? this._store.members(room.id).filter(({ left_at }) => left_at === null || left_at >= room.ended_at!)
      : this.#seats.present(room);
    return members.map((member) => this.#memberJson(member, room));
  }

  #memberJson(member: Member, room: Room) {
    return memberJson(member, room, this.#clock.momentOf(room)?.phase);
  }

  #roomJson(room: Room) {
    return this.#roomsJson([room])[0]!;
  }

  #roomsJson(rooms: readonly Room[]) {
    const attendance = this._store.attendance(rooms.map(({ id }) => id));
    return rooms.map((room) => {
      const { total, seated } = attendance.get(room.id) ?? { total: 0, seated: [] };
      const present = seated.filter((student) => !this.#seats.presence.isAway(room.id, student));
      return roomJson(room, { onlineCount: isOver(room) ? 0 : present.length, totalMembers: total });
    });
  }

  #cycle(room: Room): number {
    return this.#clock.momentOf(room)?.cycle ?? (isOver(room) ? room.cycles : 1);
  }

  /** A member looks at the room, and so is there, perhaps without a connection. */
  #see(room: Room, member: Member): void {
    if (this.#seats.presence.endAbsence(room.id, member.student_id)) this.#arrive(room, member);
    else this.#seats.watch(room, member.student_id);
  }

  #arrive(room: Room, member: Member): void {
    if (room.status === StudyRoomStatus.waiting && this.#isOwnerGone(room)) this.#seats.passOn(room);
    this._store.amendRoom(room.id, { updated_at: this.#clock.isoNow(room) });
    this.#seats.watch(room, member.student_id);
    this.#tell(room, 'member.joined', { member: faceJson(member) });
    this.#tell(room, 'timer.tick', this.tick(room.id)!);
  }

  /** Such a room would wait for ever. */
  #isOwnerGone({ id, owner_id: ownerId }: Room): boolean {
    return this.#seats.presence.isAway(id, ownerId) || !this.hasSeat(ownerId, id);
  }

  #tellOfDeparture(room: Room, member: Member, reason: 'left' | 'disconnected'): void {
    this.#tell(room, 'member.left', { member: faceJson(member), reason });
    this.#tell(room, 'timer.tick', this.tick(room.id)!);
  }

  #tellOfAvatar(room: Room, member: Member): void {
    this.#tell(room, 'member.avatar_changed', { member: faceJson(member) });
  }

  #onAbsence(roomId: string, studentId: string): void {
    attempt('❌ 处理成员离线失败: ', () => {
      const room = this.#room(roomId);
      const member = this._store.member(roomId, studentId);
      if (isOver(room) || member?.left_at !== null) return;
      if (room.status === StudyRoomStatus.waiting && room.owner_id === studentId) this.#seats.passOn(room);
      this.#tellOfDeparture(room, member, 'disconnected');
    });
  }

  /** Stores another status and tells everybody once. */
  #change(room: Room): void {
    this._store.saveRoom({ ...room, updated_at: this.#clock.isoNow(room) });
    const moment = this.#remember(room);
    this.#plan(room);
    this.#tell(room, 'room.status_changed', {
      status: room.status,
      onlineCount: this.#seats.present(room).length,
      phase: moment
        ? { phase: moment.phase, cycleIndex: moment.cycle, remaining: moment.remaining, totalCycles: room.cycles }
        : undefined,
    });
  }

  #remember(room: Room): StudyMoment | null {
    const moment = this.#clock.momentOf(room);
    if (moment) this.#told.set(room.id, moment);
    else this.#told.delete(room.id);
    return moment;
  }

  /** Ends the room if its time has come, also when the backend slept at that moment. */
  #settled(room: Room): Room {
    if (isOver(room)) return room;
    const end = this.#clock.endOf(room);
    if (this.#clock.now(room) < end) return room;
    const status = room.status === StudyRoomStatus.running ? StudyRoomStatus.finished : StudyRoomStatus.closed;
    const settled = { ...room, status, ended_at: end.toISOString() };
    try {
      this.#change(settled);
      return this._store.room(room.id)!;
    } catch (error) {
      // It is over all the same. Its members hear of it once, when the disk has taken it.
      log('❌ 保存自习室的结束失败: ', error);
      this.#wake(room.id, refusedPause);
      return settled;
    }
  }

  /** Comes back when there is something to tell. */
  #plan(room: Room): void {
    clearTimeout(this.#timers.get(room.id));
    this.#timers.delete(room.id);
    if (isOver(room)) return;
    // A timer may be early by part of a millisecond.
    this.#wake(room.id, this.#clock.nextNews(room) + 1);
  }

  #wake(roomId: string, milliseconds: number): void {
    clearTimeout(this.#timers.get(roomId));
    const onTime = () => {
      try {
        this.#onTime(roomId);
      } catch (error) {
        log('❌ 更新自习室进度失败: ', error);
        this.#wake(roomId, refusedPause);
      }
    };
    this.#timers.set(roomId, setTimeout(onTime, milliseconds));
  }

  #onTime(roomId: string): void {
    const room = this.#room(roomId);
    if (isOver(room)) return;
    const moment = this.#clock.momentOf(room);
    if (moment) {
      const told = this.#told.get(roomId);
      const timer = this.#timerJson(room);
      const isNew = told !== undefined && (told.phase !== moment.phase || told.cycle !== moment.cycle);
      if (isNew) {
        this.#tell(room, 'timer.phase_changed', {
          ...timer,
          fromPhase: timerPhase(told.phase),
          toPhase: timerPhase(moment.phase),
        });
      }
      this.#told.set(roomId, moment);
      // With another phase, all members do something else.
      this.#tell(room, 'timer.tick', isNew ? this.tick(roomId)! : timer);
    }
    this.#plan(room);
  }

  #timerJson(room: Room) {
    const moment = this.#clock.momentOf(room);
    return {
      roomId: room.id,
      phase: moment ? timerPhase(moment.phase) : 'waiting',
      cycleIndex: moment?.cycle,
      remaining: moment?.remaining,
      totalCycles: room.cycles,
      onlineCount: this.#seats.present(room).length,
      timestamp: this.#clock.isoNow(room),
    };
  }

  #tell(room: Room, event: string, payload: object): void {
    const message = { roomId: room.id, ...payload, timestamp: this.#clock.isoNow(room) };
    this.messages.next({ roomId: room.id, event, payload: message });
  }

  #freeNumber(): string {
    for (;;) {
      const number = Array.from({ length: 6 }, () => numberSigns[randomInt(numberSigns.length)]).join('');
      if (!this._store.room(number)) return number;
    }
  }
}

const isOver = ({ status }: Room) => status === StudyRoomStatus.finished || status === StudyRoomStatus.closed;
/** A break has another name in timer events than in status events. */
const timerPhase = (phase: StudyPhase) => (phase === StudyPhase.shortBreak ? 'break' : phase);
