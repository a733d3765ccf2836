/*
 * Keeps the backend's records in SQLite and hands rows out as plain objects whose fields are named
 * like the columns. Callers mostly read a record, change a copy and save it whole. The inserts
 * name no columns, so their values must stay in the order of the schema. Tables are created before
 * anything else is done, and the study rooms work on the same SqlFile. Each write stands alone
 * unless transaction() puts it together with others.
 */
import { log } from '@/base/log';
import { SqlFile } from './sql_file';
import { RoomStore } from './study/room_store';

export interface Student {
  id: string;
  phone: string;
  nickname: string | null;
  avatar: string | null;
  created_at: string;
  updated_at: string;
  last_login_at: string;
}

/**
 * There is one for each phone number, so a new code takes the place of the last.
 */
export interface SmsCode {
  phone: string;
  digest: string;
  sent_at: number;
  /** Its first use, and the network address from which it came. */
  used_at: number | null;
  used_from: string | null;
}

export interface Session {
  id: string;
  student_id: string;
  /** The one refresh token that a single-use session accepts next. */
  refresh_id: string;
  expires_at: number;
}

/**
 * event_data is an object here but JSON text in the table.
 */
export interface StudyEvent {
  client_event_id: string;
  event_type: string;
  event_date: string;
  event_data: object;
  created_at: string;
}

export interface Share {
  code: string;
  student_id: string;
  passcode: string;
  title: string;
  expires_at: number;
  views_left: number;
}

/** Of one student: those of years, or a hundred megabytes at most. */
const mostEvents = 50_000;

// Times in whole numbers are milliseconds since 1970; texts are ISO-8601 in UTC.
const schema = `
  CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, value TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS students (
    id TEXT PRIMARY KEY, phone TEXT NOT NULL UNIQUE, nickname TEXT, avatar TEXT,
    created_at TEXT NOT NULL, updated_at TEXT NOT NULL, last_login_at TEXT NOT NULL);
  DROP TABLE IF EXISTS sms_codes;
  DROP TABLE IF EXISTS sent_codes;
  CREATE TABLE IF NOT EXISTS login_codes (
    phone TEXT PRIMARY KEY, digest TEXT NOT NULL, sent_at INTEGER NOT NULL, used_at INTEGER, used_from TEXT);
  CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY, student_id TEXT NOT NULL REFERENCES students (id),
    refresh_id TEXT NOT NULL, expires_at INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS study_events (
    student_id TEXT NOT NULL REFERENCES students (id), client_event_id TEXT NOT NULL,
    event_type TEXT NOT NULL, event_date TEXT NOT NULL, event_data TEXT NOT NULL, created_at TEXT NOT NULL,
    PRIMARY KEY (student_id, client_event_id));
  CREATE TABLE IF NOT EXISTS shares (
    code TEXT PRIMARY KEY, student_id TEXT NOT NULL REFERENCES students (id), passcode TEXT NOT NULL,
    title TEXT NOT NULL, expires_at INTEGER NOT NULL, views_left INTEGER NOT NULL);
`;

/**
 * Kept apart from the schema, because the backend can do without it. It serves eventCounts, which
 * picks one student and groups by type, the same two columns in the same order.
 */
const eventIndex = 'CREATE INDEX IF NOT EXISTS study_events_type ON study_events (student_id, event_type)';

/** Everything the backend remembers, and all its SQL but that of the study rooms. */
export class Store {
  readonly rooms: RoomStore;
  readonly #file: SqlFile;

  constructor(path?: string) {
    this.#file = new SqlFile(path);
    this.#file.execute(schema);
    // On a full disk an old file may have no room for a new index. The counts are right without
    // it, so the start goes on, and the next one tries again.
    try {
      this.#file.execute(eventIndex);
    } catch (error) {
      log('⚠️ Shared pages are slower until the disk has room: ', error);
    }
    // Sharing the file lets changes to rooms and to other records go into one transaction.
    this.rooms = new RoomStore(this.#file);
  }

  close(): void {
    this.#file.close();
  }

  /** Writes all or nothing, and waits for the disk only once. */
  transaction<Result>(action: () => Result): Result {
    // The action must be synchronous: COMMIT follows as soon as it returns, so with a promise it
    // would come before the work is done. Nor may it call addEvents, which begins a transaction of
    // its own; SQLite doesn't nest them.
    return this.#file.transaction(action);
  }

  /** The secret under this name; the first call keeps the given one for good. */
  secret(name: string, create: () => string): string {
    // create runs at every call, but its value is dropped where the name exists. Reading back
    // afterwards gives the stored one in both cases.
    this.#file.run('INSERT OR IGNORE INTO secrets VALUES (?, ?)', [name, create()]);
    return this.#file.get<{ value: string }>('SELECT value FROM secrets WHERE name = ?', [name])!.value;
  }

  student(id: string): Student | null {
    return this.#file.get('SELECT * FROM students WHERE id = ?', [id]);
  }

  studentByPhone(phone: string): Student | null {
    return this.#file.get('SELECT * FROM students WHERE phone = ?', [phone]);
  }

  saveStudent(student: Student): void {
    const { id, phone, nickname, avatar, created_at, updated_at, last_login_at } = student;
    // For a known id, phone and created_at stay as they were first saved, whatever the object
    // says. A new id with a phone that is taken fails; INSERT OR REPLACE would delete the other
    // student's row instead.
    this.#file.run(
      `INSERT INTO students VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET
       nickname = excluded.nickname, avatar = excluded.avatar,
       updated_at = excluded.updated_at, last_login_at = excluded.last_login_at`,
      [id, phone, nickname, avatar, created_at, updated_at, last_login_at],
    );
  }

  smsCode(phone: string): SmsCode | null {
    return this.#file.get('SELECT * FROM login_codes WHERE phone = ?', [phone]);
  }

  saveSmsCode({ phone, digest, sent_at, used_at, used_from }: SmsCode): void {
    const values = [phone, digest, sent_at, used_at, used_from];
    this.#file.run('INSERT OR REPLACE INTO login_codes VALUES (?, ?, ?, ?, ?)', values);
  }

  session(id: string): Session | null {
    return this.#file.get('SELECT * FROM sessions WHERE id = ?', [id]);
  }

  saveSession(session: Session): void {
    // Saving under the same id overwrites refresh_id, so the one from before is no longer known.
    this.#file.run('INSERT OR REPLACE INTO sessions VALUES (?, ?, ?, ?)', [
      session.id,
      session.student_id,
      session.refresh_id,
      session.expires_at,
    ]);
  }

  deleteSession(id: string): void {
    this.#file.run('DELETE FROM sessions WHERE id = ?', [id]);
  }

  deleteSessionsBefore(time: number): void {
    // A session that ends exactly at this time goes too.
    this.#file.run('DELETE FROM sessions WHERE expires_at <= ?', [time]);
  }

  /**
   * Keeps the events that are not there yet and answers how many those were. Where one student has too many, the oldest
   * make room.
   */
  addEvents(studentId: string, events: readonly StudyEvent[]): number {
    // On a full disk this may run a second time from the start, so the counter has to begin
    // inside. Adding and making room succeed or fail together.
    return this.#file.transaction(() => {
      let added = 0;
      for (const event of events) {
        // Gives 1 for a new event and 0 where this student already has the id; the row that is
        // there stays as it was first sent.
        added += this.#file.run('INSERT OR IGNORE INTO study_events VALUES (?, ?, ?, ?, ?, ?)', [
          studentId,
          event.client_event_id,
          event.event_type,
          event.event_date,
          JSON.stringify(event.event_data),
          event.created_at,
        ]);
      }
      const { count } = this.#file.get<{ count: number }>(
        'SELECT count(*) AS count FROM study_events WHERE student_id = ?',
        [studentId],
      )!;
      if (count > mostEvents) {
        this.#file.run(
          `DELETE FROM study_events WHERE rowid IN
             (SELECT rowid FROM study_events WHERE student_id = ? ORDER BY rowid LIMIT ?)`,
          // More than needed, or each upload would have to.
          [studentId, Math.ceil(count - mostEvents * 0.9)],
        );
      }
      return added;
    });
  }

  eventCounts(studentId: string): Map<string, number> {
    // Types without events are missing from the map; they don't appear with 0.
    const rows = this.#file.all<{ event_type: string; count: number }>(
      'SELECT event_type, count(*) AS count FROM study_events WHERE student_id = ? GROUP BY event_type',
      [studentId],
    );
    return new Map(rows.map((row) => [row.event_type, row.count]));
  }

  share(code: string): Share | null {
    // Gives expired and used-up shares as well, as long as they are in the table; the caller
    // checks both.
    return this.#file.get('SELECT * FROM shares WHERE code = ?', [code]);
  }

  deleteSharesBefore(time: number): void {
    this.#file.run('DELETE FROM shares WHERE expires_at <= ?', [time]);
  }

  saveShare(share: Share): void {
    // Serves for new shares and for counting views: an existing code has its whole row replaced,
    // so every field must be given again.
    this.#file.run('INSERT OR REPLACE INTO shares VALUES (?, ?, ?, ?, ?, ?)', [
      share.code,
      share.student_id,
      share.passcode,
      share.title,
      share.expires_at,
      share.views_left,
    ]);
  }
}
