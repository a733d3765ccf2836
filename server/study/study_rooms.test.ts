/*
 * Each test runs a real backend on an SQLite file in its own temporary folder and plays students
 * against it, with HTTP calls for actions and socket.io connections for events. What a student's
 * sockets receive is collected in one list, and the tests poll that list until the expected events
 * are there, because the events arrive on their own time. The running backend, its folder and the
 * open sockets are shared module state, so a student can be made only after the backend has
 * started. A test that needs other timings restarts the backend on the same file before it signs
 * anybody in.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Backend, createBackend } from '../backend';
import type { BackendSettings } from '../settings';
import { call } from '../test_client';
import { hurry } from '../test_clock';
import { RoomStore } from './room_store';

/**
 * For tests in which time plays no part: the first focus phase alone lasts 25 × 60 = 1500 seconds.
 */
const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 2 };
let folder: string;
let backend: Backend;
/**
 * Holds the sockets of study rooms and voices alike, so that the teardown can disconnect them and
 * a test can count those still connected.
 */
let phones: Socket[] = [];

beforeEach(async () => {
  hurry(6);
  folder = await mkdtemp(join(tmpdir(), 'rooms-'));
  await start();
});

afterEach(async () => {
  // The spies sit on the prototype of RoomStore, so they must go first: otherwise a failed test
  // would leave its refusing disk to the next one. The folder goes last, since the backend keeps
  // its data file there until it is closed.
  vi.restoreAllMocks();
  for (const phone of phones) phone.disconnect();
  phones = [];
  await backend.close();
  await rm(folder, { recursive: true });
});

async function start(settings: Partial<BackendSettings> = {}): Promise<void> {
  backend = await createBackend({ dataFile: join(folder, 'backend.sqlite'), ...settings });
  await backend.listen();
}

/**
 * Keeps the folder, so accounts and rooms survive. Settings are not carried over: whoever restarts
 * twice must pass them twice. Students read the backend variable at each call and so reach the new
 * one, but their old sockets stay closed.
 */
async function restart(settings?: Partial<BackendSettings>): Promise<void> {
  await backend.close();
  await start(settings);
}

/**
 * For stretches in which something must not happen; where something must happen, the tests poll
 * instead.
 */
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

type Heard = Record<string, unknown>;

/** A student with what the phone has heard so far. */
class Student {
  readonly id: string;
  /**
   * The study socket and the voice socket both write here, in order of arrival. The list can't be
   * replaced, so tests empty it with length = 0.
   */
  readonly heard: [event: string, payload: Heard][] = [];
  readonly token: string;

  constructor(number: number) {
    // The digit completes the phone number, so different digits give different accounts. This
    // calls the backend object directly, without HTTP.
    const { user, tokens } = backend.signIn(`1380013800${number}`);
    this.id = user._id;
    this.token = tokens.accessToken;
  }

  /**
   * Answers the data on success and the error message on refusal, without throwing, so a test
   * compares either with the same expect. Reads pass no body, actions at least an empty one.
   */
  async ask(path: string, body?: object) {
    const { json } = await call(backend, `/api/study-rooms${path}`, { token: this.token, body });
    return json.success ? json.data : json.error;
  }

  async create(maxMembers = 4): Promise<string> {
    // A refusal would be a plain string without a room, so reading roomId from it fails the test
    // right here.
    return (await this.ask('', { maxMembers, schedule })).room.roomId;
  }

  /** Joins the room and follows it. */
  async enter(roomId: string): Promise<Socket> {
    // The seat comes first, because a phone can follow only a room in which its student sits. For
    // an owner seated by creating the room, the join is a repetition that merely sets the avatar.
    await this.ask(`/${roomId}/join`, { avatarType: 'emoji', avatarData: '🦊' });
    return this.follow(roomId);
  }

  async follow(roomId: string): Promise<Socket> {
    // With forceNew, every phone has a connection of its own instead of sharing one per server;
    // without reconnection, a dropped phone stays away until a test connects it again.
    const phone = io(`${backend.url}/study`, { auth: { token: this.token }, forceNew: true, reconnection: false });
    phones.push(phone);
    phone.onAny((event, payload) => this.heard.push([event, payload]));
    phone.emit('join_room', { roomId, timestamp: '' });
    // The first tick shows that the backend has let the phone in. Ticks from an earlier visit
    // count too, so a student who follows again waits here only if the list was emptied before.
    await expect.poll(() => this.events('timer.tick').length).toBeGreaterThan(0);
    return phone;
  }

  /** Takes part in the voices of the present break. */
  async talk(roomId: string): Promise<Socket> {
    // Must be called during a break, since the pass is made for the break that is on.
    const { token } = await this.ask(`/${roomId}/voice-token`, {});
    const phone = io(`${backend.url}/voice`, { auth: { token }, forceNew: true, reconnection: false });
    phones.push(phone);
    phone.onAny((event, payload) => this.heard.push([event, payload]));
    // onAny passes on only what the server sends; connect_error is raised by the client itself and
    // has to be recorded separately.
    phone.on('connect_error', (error) => this.heard.push(['connect_error', { message: error.message }]));
    await expect.poll(() => this.events('members').length).toBe(1);
    return phone;
  }

  /** Whatever was still open ends. */
  signOut() {
    return call(backend, '/api/auth/logout', { token: this.token, body: {} });
  }

  events(name: string): Heard[] {
    return this.heard.filter(([event]) => event === name).map(([, payload]) => payload);
  }
}

test('members share a room by its number; only its owner starts it; those who are shut out learn why', async () => {
  const [owner, friend, stranger] = [new Student(1), new Student(2), new Student(3)];
  const roomId = await owner.create(2);
  expect(await stranger.ask(`/${roomId}`)).toBe('您不在此房间中');
  await owner.enter(roomId);
  // Room numbers are upper case, and the backend converts what it is given, so a number typed in
  // lower case finds the same room.
  await friend.enter(roomId.toLowerCase());
  // Exactly one event: the friend is announced when taking the seat, and connecting soon
  // afterwards is no second arrival.
  expect(owner.events('member.joined')).toMatchObject([{ member: { userId: friend.id, nickname: '同学' } }]);
  expect(await stranger.ask(`/${roomId}/join`, {})).toBe('房间已满');
  expect(await friend.ask(`/${roomId}/start`, {})).toBe('只有房主可以操作');

  expect(await owner.ask(`/${roomId}/start`, {})).toMatchObject({ status: 'running', onlineCount: 2 });
  // Starting a running room changes nothing, so the friend still hears of one status change.
  await owner.ask(`/${roomId}/start`, {});
  await expect.poll(() => friend.events('room.status_changed').length).toBe(1);
  expect(friend.events('room.status_changed')[0]).toMatchObject({
    status: 'running',
    phase: { phase: 'focus', cycleIndex: 1, remaining: 1500 },
  });

  await owner.ask(`/${roomId}/close`, {});
  expect(await stranger.ask(`/${roomId}/join`, {})).toContain('已关闭');
  // After the end, the list holds those who were seated at that moment, whether or not they are
  // connected.
  expect((await friend.ask(`/${roomId}`)).members).toHaveLength(2);
  expect(await owner.ask(`/${roomId}/reactivate`, {})).toMatchObject({ status: 'waiting' });
  expect((await friend.ask(`/${roomId}/my-info`)).member).toHaveProperty('reactivatedAt');
  expect(await stranger.ask('?filter=my')).toEqual([]);
  expect(await friend.ask('?filter=my')).toMatchObject([{ roomId, name: '同学的自习室', schedule }]);
});

test('the clock leads through focus and break to the end, also over a restart', async () => {
  // A study minute now takes one second. No break follows the last focus, so the schedule below
  // lasts 3 + 2 + 3 = 8 seconds.
  await restart({ studyMinuteSeconds: 1 });
  const owner = new Student(1);
  const { room } = await owner.ask('', { maxMembers: 3, schedule: { focusMinutes: 3, breakMinutes: 2, cycles: 2 } });
  await owner.enter(room.roomId);
  await owner.ask(`/${room.roomId}/start`, {});
  await expect.poll(() => owner.events('timer.phase_changed').length).toBe(1);
  expect(owner.events('timer.phase_changed')[0]).toMatchObject({ phase: 'break', cycleIndex: 1, remaining: 2 });
  // The cycle and the channel named by the phone are ignored: the channel comes from the room and
  // its present cycle.
  const pass = await owner.ask(`/${room.roomId}/voice-token`, { cycleIndex: 9, channelName: 'room_other' });
  expect(pass).toMatchObject({ channelName: `room_${room.roomId}_cycle_1`, uid: owner.id, appId: 'local' });

  await restart({ studyMinuteSeconds: 1 });
  // Forgets the earlier change to running, so that the finish must be the one status event, and
  // makes follow wait for a fresh tick.
  owner.heard.length = 0;
  await owner.follow(room.roomId);
  await expect.poll(() => owner.events('room.status_changed')).toMatchObject([{ status: 'finished' }]);
  const ended = (await owner.ask(`/${room.roomId}`)).room;
  // The end is worked out from the start and the schedule, not from the moment a timer fired, so
  // it is exact in spite of the restart.
  expect(Date.parse(ended.endedAt) - Date.parse(ended.startedAt)).toBe(8000);
});

test('a silent phone keeps its seat, its notes wait, and its waiting room gets another owner', async () => {
  await restart({ studyAbsenceSeconds: 0.05, notesPerCycle: 2 });
  const [owner, friend] = [new Student(1), new Student(2)];
  const roomId = await owner.create(2);
  const ownersPhone = await owner.enter(roomId);
  const friendsPhone = await friend.enter(roomId);
  ownersPhone.disconnect();
  await expect.poll(() => friend.events('member.left')).toMatchObject([{ reason: 'disconnected' }]);
  expect((await friend.ask(`/${roomId}`)).room.ownerId).toBe(friend.id);
  // The absent owner still holds one of the two seats.
  expect(await new Student(3).ask(`/${roomId}/join`, {})).toBe('房间已满');
  // Nor does a room wait for an owner who has left it.
  const lonelyRoom = await owner.create();
  await owner.ask(`/${lonelyRoom}/leave`, {});
  // Nobody was there to take over when the owner left, so the room passes to the next one who
  // arrives.
  expect(await friend.ask(`/${lonelyRoom}/join`, {})).toMatchObject({ role: 'owner' });

  const send = (content: string, toUserId = owner.id) => friendsPhone.emit('send_note', { toUserId, content });
  send('早');
  await friend.ask(`/${roomId}/start`, {});
  // In turn: blank, 51 characters where 50 are allowed, two that use up the quota of 2, and one
  // too many. Refused notes cost nothing, so the remaining counts are 1 and 0.
  for (const content of ['  ', '字'.repeat(51), '加油', '还有一题', '再来']) send(content);
  send('我', friend.id);
  await expect
    .poll(() => friend.events('note.failed').map(({ error }) => error))
    .toEqual(['房间未开始', '内容不能为空', '小纸条内容不能超过50个字符', '本节小纸条已用完', '不能给自己发送小纸条']);
  expect(friend.events('note.sent').map(({ remaining }) => remaining)).toEqual([1, 0]);
  // The owner was away when the notes were sent; they are handed over on connecting, and the
  // return is announced like an arrival.
  await owner.follow(roomId);
  await expect.poll(() => owner.events('note_received').map(({ content }) => content)).toEqual(['加油', '还有一题']);
  expect(friend.events('member.joined').at(-1)).toMatchObject({ member: { userId: owner.id } });
});

test.each(['creates', 'reopens'])(
  'whoever %s a room is awaited for a while, and then another member may start it',
  async (way) => {
    await restart({ studyAbsenceSeconds: 0.5 });
    const [owner, friend] = [new Student(1), new Student(2)];
    const roomId = await owner.create();
    if (way === 'reopens') {
      await owner.ask(`/${roomId}/close`, {});
      // Leaving a room that is over doesn't pass on its ownership, so the same student can still
      // reopen it, and is seated again by doing so.
      await owner.ask(`/${roomId}/leave`, {});
      expect(await owner.ask(`/${roomId}/reactivate`, {})).toMatchObject({ status: 'waiting', onlineCount: 1 });
    }
    await friend.enter(roomId);
    // The owner has no connection at all, yet after 2000 ms, with studyAbsenceSeconds at 0.5,
    // still keeps the room. Only when the absence is reported does the friend become owner.
    await pause(2000);
    expect(await friend.ask(`/${roomId}/start`, {})).toBe('只有房主可以操作');
    await expect.poll(() => friend.events('member.left')).toMatchObject([{ member: { userId: owner.id } }]);
    expect(await friend.ask(`/${roomId}/start`, {})).toMatchObject({ status: 'running' });
  },
);

test('a phone whose network lets no connection through is there as long as it looks at its room', async () => {
  await restart({ studyAbsenceSeconds: 3 });
  const [owner, friend] = [new Student(1), new Student(2)];
  const roomId = await owner.create();
  await owner.enter(roomId);
  await friend.ask(`/${roomId}/join`, {});
  // The owner asks, because a look by the friend would itself count as presence and falsify the
  // answer.
  const isInSight = async () => (await owner.ask(`/${roomId}`)).room.onlineCount === 2;
  // Six looks, a second apart, outlast the three seconds of absence: every look starts the wait
  // anew.
  for (let second = 0; second < 6; second++) {
    await pause(1000);
    await friend.ask(`/${roomId}`);
    expect(await isInSight()).toBe(true);
  }
  await owner.ask(`/${roomId}/start`, {});
  await expect.poll(isInSight).toBe(false);
  const { timer, members } = await friend.ask(`/${roomId}`);
  expect(timer).toMatchObject({ phase: 'focus', cycleIndex: 1, remaining: expect.any(Number) });
  expect(members).toHaveLength(2);
  // Once for taking the seat and once for coming back, which the friend's look after the absence
  // amounts to.
  expect(owner.events('member.joined')).toHaveLength(2);
});

test('with the seat end the events of the room and the voices in it', async () => {
  await restart({ studyMinuteSeconds: 1 });
  const [owner, friend] = [new Student(1), new Student(2)];
  // The break lasts 60 seconds here, so it doesn't end while the voices are tested.
  const { room } = await owner.ask('', { maxMembers: 3, schedule: { focusMinutes: 1, breakMinutes: 60, cycles: 2 } });
  for (const student of [owner, friend]) await student.enter(room.roomId);
  await owner.ask(`/${room.roomId}/start`, {});
  await expect.poll(() => friend.events('timer.phase_changed').length).toBe(1);
  const [voice, friendsVoice] = [await owner.talk(room.roomId), await friend.talk(room.roomId)];
  // None of these may reach the owner. The valid signal goes last on the same socket, so anything
  // let through would stand before it in the list; its empty description is dropped on the way.
  for (const data of [null, 'x', { description: null }, { description: {}, candidate: 'x' }]) {
    friendsVoice.emit('signal', { to: owner.id, data });
  }
  friendsVoice.emit('signal', null);
  friendsVoice.emit('signal', { to: owner.id, data: { candidate: { candidate: '1' }, description: null } });
  await expect
    .poll(() => owner.events('signal'))
    .toEqual([{ from: friend.id, data: { candidate: { candidate: '1' } } }]);

  await friend.ask(`/${room.roomId}/leave`, {});
  await expect.poll(() => owner.events('left')).toEqual([{ member: friend.id }]);
  // The one who leaves still hears of the own departure, because it is told before the phone is
  // cut off from the room.
  await expect.poll(() => friend.events('member.left')).toMatchObject([{ member: { userId: friend.id } }]);
  voice.emit('signal', { to: friend.id, data: { candidate: {} } });
  friend.heard.length = 0;
  friendsVoice.connect();
  await expect.poll(() => friend.events('connect_error')).toMatchObject([{ message: 'UNAUTHORIZED' }]);
  await owner.ask(`/${room.roomId}/close`, {});
  await expect.poll(() => owner.events('room.status_changed').length).toBe(2);
  // The refused connection is all that the friend heard since the list was emptied: neither the
  // owner's signal nor the closing of the room. The owner's second status event, awaited above,
  // shows that the closing had been sent.
  expect(friend.heard).toHaveLength(1);
});

test('voices belong to one break and one sign-in', async () => {
  await restart({ studyMinuteSeconds: 1 });
  const [owner, friend, late] = [new Student(1), new Student(2), new Student(3)];
  const { room } = await owner.ask('', { maxMembers: 3, schedule: { focusMinutes: 1, breakMinutes: 9, cycles: 3 } });
  for (const student of [owner, friend, late]) await student.enter(room.roomId);
  await owner.ask(`/${room.roomId}/start`, {});
  await expect.poll(() => friend.events('timer.phase_changed').length).toBe(1);
  const friendsVoice = await friend.talk(room.roomId);
  // The first change begins break 1, the second focus 2, the third break 2. The friend's voice
  // connection thus dates from a break that is past.
  await expect.poll(() => friend.events('timer.phase_changed').length).toBe(3);

  // With the pass of an earlier break, nobody is heard by those who don't see them.
  await owner.talk(room.roomId);
  const lateVoice = await late.talk(room.roomId);
  friendsVoice.emit('signal', { to: owner.id, data: { candidate: {} } });
  friendsVoice.disconnect().connect();
  await expect.poll(() => friend.events('connect_error')).toMatchObject([{ message: 'UNAUTHORIZED' }]);
  lateVoice.emit('signal', { to: owner.id, data: { candidate: {} } });
  await expect.poll(() => owner.events('signal')).toMatchObject([{ from: late.id }]);

  await late.signOut();
  // Six sockets were opened. The friend's voice was refused, and the sign-out closes both of
  // late's, which leaves the study phones of owner and friend and the owner's voice.
  await expect.poll(() => phones.filter(({ connected }) => connected).length).toBe(3);
  expect(owner.events('left')).toEqual([{ member: late.id }]);
  lateVoice.connect();
  await expect.poll(() => late.events('connect_error')).toMatchObject([{ message: 'UNAUTHORIZED' }]);
});

test('what the disk refuses costs only itself: the room ends in time, and is stored as soon as there is room', async () => {
  await restart({ studyMinuteSeconds: 1, studyAbsenceSeconds: 0.3 });
  const [owner, friend] = [new Student(1), new Student(2)];
  const { room } = await owner.ask('', { maxMembers: 3, schedule: { focusMinutes: 4, breakMinutes: 1, cycles: 1 } });
  await owner.enter(room.roomId);
  const friendsPhone = await friend.enter(room.roomId);
  await owner.ask(`/${room.roomId}/start`, {});
  const refuse = () => {
    throw new Error('database or disk is full');
  };
  // Spying on the prototype reaches the store inside the running backend. The room must have
  // started before, since the start has to be stored.
  const writes = [vi.spyOn(RoomStore.prototype, 'saveRoom'), vi.spyOn(RoomStore.prototype, 'saveMember')];
  for (const write of writes) write.mockImplementation(refuse);
  friendsPhone.disconnect();
  await expect.poll(() => owner.events('member.left')).toMatchObject([{ reason: 'disconnected' }]);
  await friend.follow(room.roomId);
  await expect.poll(() => owner.events('member.joined').length).toBe(2);
  await expect.poll(async () => (await owner.ask(`/${room.roomId}`)).room.status).toBe('finished');
  expect(await owner.ask(`/${room.roomId}/reactivate`, {})).toContain('服务暂时不可用');
  // That one is the start. A status is saved before it is told, so members hear nothing of an end
  // that couldn't be stored, though the details already show it.
  expect(owner.events('room.status_changed')).toHaveLength(1);
  for (const write of writes) write.mockRestore();
  await expect.poll(() => owner.events('room.status_changed').at(-1)).toMatchObject({ status: 'finished' });
  const { startedAt, endedAt } = (await friend.ask(`/${room.roomId}`)).room;
  // Four study minutes of one second, however late the end was written down.
  expect(Date.parse(endedAt) - Date.parse(startedAt)).toBe(4000);
});

test('a phone that could not enter, and tries again, is missed when it goes', async () => {
  await restart({ studyAbsenceSeconds: 0.05 });
  const [owner, friend] = [new Student(1), new Student(2)];
  const roomId = await owner.create();
  await owner.enter(roomId);
  await friend.ask(`/${roomId}/join`, {});
  // Missed notes are read before the phone is counted as connected. Were it the other way round,
  // the failed attempt could count as a connection that never closes, and the friend would never
  // be missed.
  vi.spyOn(RoomStore.prototype, 'notesTo').mockImplementationOnce(() => {
    throw new Error('database is locked');
  });
  // Built by hand, because follow waits for a tick, and the first attempt here brings an error
  // instead.
  const phone = io(`${backend.url}/study`, { auth: { token: friend.token }, forceNew: true, reconnection: false });
  phones.push(phone);
  phone.emit('join_room', { roomId });
  await new Promise((resolve) => phone.once('error', resolve));
  phone.emit('join_room', { roomId });
  await new Promise((resolve) => phone.once('timer.tick', resolve));
  // With so short an absence, the friend may already have been reported as gone between joining
  // and connecting, so the count need not start at zero.
  const before = owner.events('member.left').length;
  phone.disconnect();
  await expect.poll(() => owner.events('member.left').length).toBe(before + 1);
});

test('nobody connects without a sign-in, and nothing that a phone sends ends the backend', async () => {
  const phone = io(`${backend.url}/study`, { auth: { token: 'guess' }, forceNew: true });
  phones.push(phone);
  const refusal = await new Promise<Error>((resolve) => phone.on('connect_error', resolve));
  expect(refusal.message).toBe('UNAUTHORIZED');

  const owner = new Student(1);
  const roomId = await owner.create();
  const known = await owner.enter(roomId);
  for (const payload of [null, 'x', { roomId: {} }, { roomId: "' OR 1=1" }]) known.emit('join_room', payload);
  known.emit('update_avatar', { avatarType: 'emoji', avatarData: '🦊放学见' });
  expect(await owner.ask(`/${roomId}/join`, { avatarType: 'emoji', avatarData: '放学见' })).toBe('头像格式不正确');
  // Four bad requests to join and one avatar with text after its emoji; the refusal over HTTP
  // arrives as an answer, not as an event.
  await expect.poll(() => owner.events('error').length).toBe(5);
  expect(await owner.ask(`/${roomId}`)).toMatchObject({ room: { roomId } });
  // A flood of messages costs the phone its connection, and as this one doesn't reconnect, it
  // stays disconnected.
  for (let message = 0; message < 600; message++) known.emit('presence.ping', {});
  await expect.poll(() => known.connected).toBe(false);
});
