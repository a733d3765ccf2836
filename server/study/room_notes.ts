/*
 * Checks, stores and hands out the notes between members of a running room. A note passes all
 * refusals before it is saved, and new and missed notes leave in the same form. Nothing is counted
 * in memory: what a student has left is worked out from the stored notes, so it survives a
 * restart.
 */
import { randomUUID } from 'node:crypto';
import { StudyRoomStatus } from '@/models/study_room_model';
import { Refusal } from '../replies';
import type { RoomClock } from './room_clock';
import { faceJson } from './room_json';
import type { Member, Note, Room, RoomStore } from './room_store';

const longestNote = 50;

/** The short notes that members pass to each other while a room runs. */
export class RoomNotes {
  constructor(
    private readonly _store: RoomStore,
    private readonly _settings: { notesPerCycle: number },
    private readonly _clock: RoomClock,
  ) {}

  /** Of the cycle, its break included. */
  left(studentId: string, room: Room, cycle: number): number {
    // With 3 notes per cycle and 2 sent, 1 is left. A count above the limit gives 0.
    return Math.max(0, this._settings.notesPerCycle - this._store.notesSent(studentId, room, cycle));
  }

  /** Refuses with the reason that the student reads. */
  add(sender: Member, room: Room, cycle: number, { toUserId, content }: { toUserId: string; content: string }) {
    const recipient = this._store.member(room.id, toUserId);
    const text = content.trim();
    if (room.status !== StudyRoomStatus.running) throw new Refusal('房间未开始');
    if (text === '') throw new Refusal('内容不能为空');
    if (text.length > longestNote) throw new Refusal(`小纸条内容不能超过${longestNote}个字符`);
    if (toUserId === sender.student_id) throw new Refusal('不能给自己发送小纸条');
    // Also refuses somebody who never joined: without a row this compares undefined with null.
    // After it, the recipient is known to exist.
    if (recipient?.left_at !== null) throw new Refusal('对方不在房间中');
    // Nothing from here to the save awaits, so no second note can slip in and use the same last
    // place.
    if (this.left(sender.student_id, room, cycle) <= 0) throw new Refusal('本节小纸条已用完');
    const note: Note = {
      id: randomUUID(),
      room_id: room.id,
      from_id: sender.student_id,
      to_id: toUserId,
      content: text,
      cycle,
      sent_at: this._clock.isoNow(room),
    };
    this._store.saveNote(note);
    return { note: this.#json(note), toNickname: faceJson(recipient).nickname };
  }

  /** Those sent since the member's phone was last heard. */
  missedBy(member: Member) {
    // Depends on seen_at in the row that is passed, so a row read after that time has moved on
    // misses the older notes.
    return this._store.notesTo(member.student_id, member.room_id, member.seen_at).map((note) => this.#json(note));
  }

  #json(note: Note) {
    // Name and avatar are today's, not those at sending. The row is there even if the sender has
    // left, since leaving only sets left_at.
    const sender = faceJson(this._store.member(note.room_id, note.from_id)!);
    return {
      noteId: note.id,
      roomId: note.room_id,
      fromUserId: note.from_id,
      fromNickname: sender.nickname,
      fromAvatar: sender.avatar,
      toUserId: note.to_id,
      content: note.content,
      cycleIndex: note.cycle,
      timestamp: note.sent_at,
    };
  }
}
