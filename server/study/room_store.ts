/*
 * Keeps rooms, their members and the notes in three SQLite tables, which it creates when
 * constructed. Rows come out as they are stored, so the fields of the interfaces carry the names
 * of the columns. Nothing is cached: each read asks the file, and a row in a caller's hands
 * doesn't follow later changes. Times are compared and sorted as text, which works only while all
 * are written in the same ISO form.
 */
import { StudyRoomStatus } from '@/models/study_room_model';
import { attempt } from '../attempt';
import type { SqlFile } from '../sql_file';

/** Times are ISO-8601 in UTC. */
export interface Room {
  id: string;
  name: string;
  owner_id: string;
  visibility: string;
  max_members: number;
  focus_minutes: number;
  break_minutes: number;
  cycles: number;
  status: StudyRoomStatus;
  /** Since its creation, or since it was reopened. */
  waiting_since: string;
  /**
   * Must be set while the room runs, since the room's clock counts the phases from it.
   */
  started_at: string | null;
  ended_at: string | null;
  created_at: string;
  /**
   * Sorts a student's rooms, and keeps the room's clock from falling behind it after a restart.
   */
  updated_at: string;
}

export interface Member {
  room_id: string;
  student_id: string;
  /**
   * Comes from the students table with each read and is never written here.
   */
  nickname: string | null;
  avatar_type: string | null;
  avatar_data: string | null;
  avatar_updated_at: string | null;
  joined_at: string;
  /** Null while the member has a seat. */
  left_at: string | null;
  /** When the room was reopened around this member. */
  reactivated_at: string | null;
  /** When the member's phone was last heard. */
  seen_at: string;
}

export interface Note {
  id: string;
  room_id: string;
  from_id: string;
  to_id: string;
  content: string;
  /**
   * Cycle numbers repeat when a room runs again; sent_at tells the runs apart.
   */
  cycle: number;
  sent_at: string;
}

/**
 * Existing tables stay as they are, so a column added here doesn't reach a file that already has
 * the table. The inserts below name no columns and rely on this order.
 */
const schema = `
  CREATE TABLE IF NOT EXISTS study_rooms (
    id TEXT PRIMARY KEY, name TEXT NOT NULL, owner_id TEXT NOT NULL REFERENCES students (id),
    visibility TEXT NOT NULL, max_members INTEGER NOT NULL, focus_minutes INTEGER NOT NULL,
    break_minutes INTEGER NOT NULL, cycles INTEGER NOT NULL, status TEXT NOT NULL, waiting_since TEXT NOT NULL,
    started_at TEXT, ended_at TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS study_members (
    room_id TEXT NOT NULL REFERENCES study_rooms (id), student_id TEXT NOT NULL REFERENCES students (id),
    avatar_type TEXT, avatar_data TEXT, avatar_updated_at TEXT, joined_at TEXT NOT NULL, left_at TEXT,
    reactivated_at TEXT, seen_at TEXT NOT NULL, PRIMARY KEY (room_id, student_id));
  CREATE INDEX IF NOT EXISTS study_members_student ON study_members (student_id);
  CREATE TABLE IF NOT EXISTS study_notes (
    id TEXT PRIMARY KEY, room_id TEXT NOT NULL REFERENCES study_rooms (id), from_id TEXT NOT NULL,
    to_id TEXT NOT NULL, content TEXT NOT NULL, cycle INTEGER NOT NULL, sent_at TEXT NOT NULL);
  CREATE INDEX IF NOT EXISTS study_notes_room ON study_notes (room_id, sent_at);
`;

/**
 * A member without a row in students is not found at all.
 */
const memberRow = 'SELECT m.*, s.nickname FROM study_members m JOIN students s ON s.id = m.student_id';

/** The study rooms' part of the backend's memory. */
export class RoomStore {
  constructor(private readonly _file: SqlFile) {
    _file.execute(schema);
  }

  room(id: string): Room | null {
    return this._file.get('SELECT * FROM study_rooms WHERE id = ?', [id]);
  }

  /** Those that the student ever joined, last changed first. Whoever creates a room joins it. */
  roomsOf(studentId: string, limit: number): Room[] {
    return this._file.all(
      `SELECT * FROM study_rooms WHERE id IN (SELECT room_id FROM study_members WHERE student_id = ?)
       ORDER BY updated_at DESC LIMIT ?`,
      [studentId, limit],
    );
  }

  openRooms(): Room[] {
    return this._file.all('SELECT * FROM study_rooms WHERE status IN (?, ?)', [
      StudyRoomStatus.waiting,
      StudyRoomStatus.running,
    ]);
  }

  saveRoom(room: Room): void {
    // For a known id only these six columns change; name, visibility, size, schedule and creation
    // time stay as first saved. Updating in place also keeps the row that members and notes refer
    // to.
    this._file.run(
      `INSERT INTO study_rooms VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET
       owner_id = excluded.owner_id, status = excluded.status, waiting_since = excluded.waiting_since,
       started_at = excluded.started_at, ended_at = excluded.ended_at, updated_at = excluded.updated_at`,
      [
        room.id,
        room.name,
        room.owner_id,
        room.visibility,
        room.max_members,
        room.focus_minutes,
        room.break_minutes,
        room.cycles,
        room.status,
        room.waiting_since,
        room.started_at,
        room.ended_at,
        room.created_at,
        room.updated_at,
      ],
    );
  }

  /** For what a room can go on without: on a full disk only this change is lost. */
  amendRoom(id: string, changes: Partial<Room>): void {
    // The room must exist, as the changes are laid over its stored row. updated_at moves only if
    // it is among them.
    attempt('❌ 更新自习室失败: ', () => this.saveRoom({ ...this.room(id)!, ...changes }));
  }

  member(roomId: string, studentId: string): Member | null {
    // Finds those who have left, too, so callers must look at left_at.
    return this._file.get(`${memberRow} WHERE m.room_id = ? AND m.student_id = ?`, [roomId, studentId]);
  }

  /** All who ever joined, in this order. */
  members(roomId: string): Member[] {
    // Who takes a seat again after leaving gets a new joined_at and moves back in the order. The
    // id settles equal times.
    return this._file.all(`${memberRow} WHERE m.room_id = ? ORDER BY m.joined_at, m.student_id`, [roomId]);
  }

  /** How many ever joined each room, and who of them has a seat. */
  attendance(roomIds: readonly string[]): Map<string, { total: number; seated: string[] }> {
    // The ids travel as one JSON parameter, so the query is the same for any number of rooms.
    // group_concat skips nulls: if a and c sit and b has left, total is 3 and seated is "a,c".
    const rows = this._file.all<{ room_id: string; total: number; seated: string | null }>(
      `SELECT room_id, count(*) AS total, group_concat(iif(left_at IS NULL, student_id, NULL)) AS seated
       FROM study_members WHERE room_id IN (SELECT value FROM json_each(?)) GROUP BY room_id`,
      [JSON.stringify(roomIds)],
    );
    // Seated is null when everybody has left, which gives an empty list. A room that nobody joined
    // has no entry. Splitting needs ids without commas.
    return new Map(rows.map(({ room_id: id, total, seated }) => [id, { total, seated: seated?.split(',') ?? [] }]));
  }

  saveMember(member: Omit<Member, 'nickname'>): void {
    // Replaces the whole row of this student in this room, so callers must pass on whatever should
    // stay.
    this._file.run('INSERT OR REPLACE INTO study_members VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)', [
      member.room_id,
      member.student_id,
      member.avatar_type,
      member.avatar_data,
      member.avatar_updated_at,
      member.joined_at,
      member.left_at,
      member.reactivated_at,
      member.seen_at,
    ]);
  }

  saveNote(note: Note): void {
    // A plain insert: a note is never changed, and an id that exists already makes this fail.
    this._file.run('INSERT INTO study_notes VALUES (?, ?, ?, ?, ?, ?, ?)', [
      note.id,
      note.room_id,
      note.from_id,
      note.to_id,
      note.content,
      note.cycle,
      note.sent_at,
    ]);
  }

  notesTo(studentId: string, roomId: string, after: string): Note[] {
    return this._file.all(
      'SELECT * FROM study_notes WHERE room_id = ? AND to_id = ? AND sent_at > ? ORDER BY sent_at',
      [roomId, studentId, after],
    );
  }

  /** How many notes the student has sent in this cycle of the run that began then. */
  notesSent(studentId: string, room: Room, cycle: number): number {
    // The start time keeps out notes from the same cycle number of an earlier run; one sent at the
    // very start counts.
    return this._file.get<{ count: number }>(
      `SELECT count(*) AS count FROM study_notes WHERE room_id = ? AND from_id = ? AND cycle = ? AND sent_at >= ?`,
      [room.id, studentId, cycle, room.started_at ?? ''],
    )!.count;
  }
}
