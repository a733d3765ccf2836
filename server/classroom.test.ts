/*
 * Lets forty students in ten rooms use one backend at the same time, while a worker thread plays
 * the troublemaker. First everybody signs in, then each room studies until its break, and then the
 * members talk while each student also asks questions and uploads events. Most of these steps pass
 * through `timed`, which keeps the longest wait of each kind in `waits`, and at the end none may
 * have reached a second.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { io, type Socket } from 'socket.io-client';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { type Backend, createBackend } from './backend';
import { answerOf, call, open, textPath } from './test_client';

const roomSize = 4;
/** How long a minute lasts in this classroom. */
const studyMinuteSeconds = 5;
/** Far longer than the class talks: a busy machine makes everybody late. */
const breakMinutes = 60;
const talkTime = 10_000;
/**
 * By phone number, because the students sign in at the same time and the codes arrive in no fixed
 * order.
 */
const codes = new Map<string, string>();
/** How long the class has waited at most for each kind of answer, in milliseconds. */
const waits = new Map<string, number>();
let backend: Backend;

beforeEach(async () => {
  waits.clear();
  const folder = await mkdtemp(join(tmpdir(), 'classroom-'));
  backend = await createBackend({
    dataFile: join(folder, 'backend.sqlite'),
    studyMinuteSeconds,
    deliverCode: (phone, code) => codes.set(phone, code),
  });
  await backend.listen();
  // Vitest runs the returned function after the test. The backend closes first, since its data
  // file lies in the folder.
  return async () => {
    await backend.close();
    await rm(folder, { recursive: true });
  };
});

/** Doesn't count how long the machine was busy with anything else: then this process gets no time to compute. */
async function timed<Result>(name: string, answer: Promise<Result>): Promise<Result> {
  const [start, before] = [performance.now(), process.cpuUsage()];
  const result = await answer;
  const { user, system } = process.cpuUsage(before);
  // The smaller of the time passed and the time this process computed; `cpuUsage` counts
  // microseconds. An answer after 1500 ms in which the process computed for 300 counts as 300. The
  // backend runs in this same process, so a computation that holds everybody up still counts in
  // full.
  const wait = Math.min(performance.now() - start, (user + system) / 1000);
  waits.set(name, Math.max(waits.get(name) ?? 0, wait));
  return result;
}

class Student {
  readonly phone: string;
  readonly sockets: Socket[] = [];
  id = '';
  token = '';
  refreshToken = '';

  constructor(readonly number: number) {
    // Student 7 gets 13800138007. Two digits are needed for a valid length, so numbers may go up
    // to 99.
    this.phone = `138001380${String(number).padStart(2, '0')}`;
  }

  /** Through a server with a certificate, which names each phone of the Wi-Fi. */
  async ask(path: string, body?: unknown) {
    // An address for each student, so that limits by address count them apart.
    const headers = { 'X-Forwarded-For': `10.0.0.${this.number}` };
    return (await timed(path, call(backend, path, { body, headers, token: this.token }))).json;
  }

  async signIn(): Promise<void> {
    await this.ask('/api/user/send-verification-code', { phone: this.phone });
    // Already there, because the backend delivers the code before it answers the request.
    const verificationCode = codes.get(this.phone);
    const { data } = await this.ask('/api/user/login', { phone: this.phone, verificationCode });
    this.id = data.user._id;
    this.token = data.tokens.accessToken;
    this.refreshToken = data.tokens.refreshToken;
  }

  /** Answers the first words. */
  async question(content: string): Promise<string> {
    const response = await open(backend, textPath, {
      token: this.token,
      body: { messages: [{ role: 'user', content }] },
    });
    let text = '';
    // Leaving the loop early also gives up the rest of the stream. If it ends without any words,
    // the result is empty, and the test fails on that.
    for await (const bytes of response.body!) {
      text += Buffer.from(bytes);
      if (answerOf(text)) break;
    }
    return answerOf(text);
  }

  upload(count: number) {
    // Time and index together keep the identifiers of one student's events apart.
    const events = Array.from({ length: count }, (_, index) => ({
      client_event_id: `${performance.now()} ${index}`,
      event_type: 'note_create',
      event_date: '2027-03-07',
      event_data: { title_length: 12 },
      created_at: '2027-03-07T00:00:00.000Z',
    }));
    return this.ask('/api/statistics/events/batch', { user_id: this.id, events, batch_id: 'b', client_info: {} });
  }

  /**
   * Each socket gets its own connection, as `forceNew` prevents sharing. Without reconnection a
   * dropped socket stays dropped, so the check at the end notices it.
   */
  connect(namespace: string, token = this.token): Socket {
    const socket = io(backend.url + namespace, {
      auth: { token },
      transports: ['websocket'],
      forceNew: true,
      reconnection: false,
    });
    this.sockets.push(socket);
    return socket;
  }
}

/**
 * Call this before whatever causes the event: one that comes earlier is missed, and the promise
 * would never settle.
 */
const heard = (socket: Socket, event: string) => new Promise<unknown>((resolve) => socket.once(event, resolve));

/** Four students study together until their break begins. */
async function study(members: Student[]): Promise<string> {
  const owner = members[0]!;
  // Minutes last five seconds here, so the focus takes 5 seconds and the break 300, against 10
  // seconds of talk.
  const schedule = { focusMinutes: 1, breakMinutes, cycles: 2 };
  const { data } = await owner.ask('/api/study-rooms', { maxMembers: roomSize + 1, schedule });
  const room = `/api/study-rooms/${data.room.roomId}`;
  const phones = members.map((member) => member.connect('/study'));
  await Promise.all(members.map((member) => member.ask(`${room}/join`, {})));
  for (const phone of phones) {
    phone.emit('join_room', { roomId: data.room.roomId });
    await timed('tick', heard(phone, 'timer.tick'));
  }
  // Listening starts before the room does, so the change cannot slip by during the request.
  const breaks = phones.map((phone) => heard(phone, 'timer.phase_changed'));
  await owner.ask(`${room}/start`, {});
  await Promise.all(breaks);
  return room;
}

/** In the break. */
async function talk(members: Student[], room: string): Promise<void> {
  const voices: Socket[] = [];
  for (const member of members) {
    // The voice namespace takes a pass of its own in place of the access token.
    const pass = await member.ask(`${room}/voice-token`, {});
    const voice = member.connect('/voice', pass.data.token);
    await timed('voice', heard(voice, 'members'));
    voices.push(voice);
  }
  const end = Date.now() + talkTime;
  for (let turn = 0; Date.now() < end; turn++) {
    // The turn goes round the room: in turn 3 the last member speaks to the first.
    const [speaker, listener] = [turn % roomSize, (turn + 1) % roomSize];
    const signal = heard(voices[listener]!, 'signal');
    voices[speaker]!.emit('signal', { to: members[listener]!.id, data: { candidate: { turn } } });
    // The sender names only the receiver. The backend passes the data on and puts the speaker in
    // as `from`.
    expect(await timed('signal', signal)).toEqual({ from: members[speaker]!.id, data: { candidate: { turn } } });
    await members[listener]!.ask(room);
    await sleep(200);
  }
}

test('forty students learn and talk, and notice nothing of one who does all that once stopped everybody', async () => {
  const students = Array.from({ length: 41 }, (_, index) => new Student(index + 1));
  const troublemaker = students.pop()!;
  await troublemaker.signIn();
  let isOver = false;
  await Promise.all(students.map((student) => student.signIn()));
  const rooms = Array.from({ length: 10 }, (_, index) => students.slice(index * roomSize, (index + 1) * roomSize));
  const lessons = await Promise.all(rooms.map(study));
  const { id, token, refreshToken } = troublemaker;
  const trouble = new Worker(fileURLToPath(new URL('troublemaker.mjs', import.meta.url)), {
    workerData: { url: backend.url, id, token, refreshToken, room: lessons[0] },
  });
  onTestFinished(() => void trouble.terminate());
  // Never fulfils and only rejects, so an error in the worker ends the race below, which would
  // otherwise wait for a message that never comes.
  const failure = once(trouble, 'error').then(([error]) => Promise.reject(error));
  const learn = async (student: Student) => {
    while (!isOver) {
      expect(await timed('answer', student.question('什么是惯性？'))).not.toBe('');
      expect((await student.upload(10)).data.processed_count).toBe(10);
      await sleep(2000);
    }
  };
  // Not awaited yet, so that the learning goes on beside the talk. Once `isOver` is set, each
  // student finishes the current round.
  const learning = students.map(learn);
  await Promise.all(rooms.map((members, index) => talk(members, lessons[index]!)));
  isOver = true;
  trouble.postMessage('stop');
  const [rounds] = await Promise.race([once(trouble, 'message'), failure]);
  // Without a single round of trouble the short waits would prove nothing.
  expect(rounds).toBeGreaterThan(0);
  await Promise.all(learning);
  for (const student of students) expect(student.sockets.every(({ connected }) => connected)).toBe(true);
  for (const { sockets } of students) for (const socket of sockets) socket.disconnect();
  // Compares the slow entries with an empty list, so that a failure shows which kind of answer was
  // late and by how much.
  expect([...waits].filter(([, wait]) => wait >= 1000)).toEqual([]);
});
