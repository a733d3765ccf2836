import type { FastifyInstance } from 'fastify';
import { type Namespace, Server, type Socket } from 'socket.io';
import { log } from '@/base/log';
import { isLocal } from '../cors';
import { Refusal } from '../replies';
import type { Tokens } from '../tokens';
import { endWithSignIn, limitMessages, phonesIn, seatOf } from './connections';
import type { StudyRooms } from './study_rooms';
import { voiceChannels } from './voice_channels';
import type { VoicePasses } from './voice_passes';

/** Far more than fingers and heartbeat bring about. */
const mostMessages = 100;
/** Connections of one student, lost ones included until the backend notices. */
const mostPhones = 10;

/** A student's phone. It follows one room at a time, since the events of members name none. */
type Phone = Socket<Record<string, (payload: unknown) => void>, Record<string, (payload: object) => void>> & {
  data: { studentId: string; signIn: string; roomId?: string };
};

/** The live connections of the study rooms and their voice channels, on the backend's own address. */
export function studySockets(app: FastifyInstance, rooms: StudyRooms, passes: VoicePasses, tokens: Tokens): void {
  const server = new Server(app.server, {
    pingInterval: 25_000,
    pingTimeout: 30_000,
    maxHttpBufferSize: 100_000,
    serveClient: false,
    cors: (request, answer) => answer(null, { origin: isAllowed(request.headers) }),
    allowRequest: (request, answer) => answer(null, isAllowed(request.headers)),
  });
  // Without this the backend would wait for every phone that is connected. The address itself is the application's.
  app.addHook('preClose', async () => {
    server.engine.close();
  });
  followRooms(server.of('/study'), rooms, tokens);
  voiceChannels(server.of('/voice'), passes, rooms, tokens);
}

function isAllowed({ origin, host }: { origin?: string; host?: string }): boolean {
  return !origin || isLocal(origin, new URL(`http://${host}`).hostname);
}

function followRooms(study: Namespace, rooms: StudyRooms, tokens: Tokens): void {
  study.use((socket, next) => {
    try {
      const { id, student_id: studentId } = tokens.signInOf(`Bearer ${socket.handshake.auth.token}`);
      Object.assign(socket.data, { signIn: id, studentId });
      next();
    } catch (error) {
      if (!(error instanceof Refusal)) log('❌ 无法检查登录: ', error);
      next(new Error(error instanceof Refusal ? 'UNAUTHORIZED' : 'SERVER_ERROR'));
    }
  });
  rooms.messages.subscribe(({ roomId, studentId, event, payload }) => {
    study.to(studentId ? seatOf(roomId, studentId) : roomId).emit(event, payload);
  });
  rooms.departures.subscribe(({ roomId, studentId }) => {
    for (const phone of phonesIn(study, seatOf(roomId, studentId))) leave(phone, rooms);
  });
  study.on('connection', (phone: Phone) => {
    limitMessages(phone, phone.data.signIn, mostMessages);
    phone.join(phone.data.studentId);
    const [oldest, ...others] = phonesIn(study, phone.data.studentId);
    if (others.length >= mostPhones) oldest!.disconnect(true);
    phone.on('disconnect', () => leave(phone, rooms));
    endWithSignIn(phone, phone.data.signIn, tokens);
    phone.emit('auth_success', { userId: phone.data.studentId });
    answer(phone, 'join_room', ({ roomId }) => {
      const number = text(roomId).toUpperCase();
      const notes = phone.data.roomId === number ? [] : follow(phone, rooms, number);
      const tick = rooms.tick(number);
      if (tick) phone.emit('timer.tick', tick);
      for (const note of notes) phone.emit('note_received', note);
    });
    answer(phone, 'leave_room', ({ roomId }) => {
      if (phone.data.roomId === text(roomId).toUpperCase()) leave(phone, rooms);
    });
    answer(phone, 'send_note', ({ toUserId, content }) => {
      rooms.sendNote(phone.data.studentId, roomOf(phone), { toUserId: text(toUserId), content: text(content) });
    });
    answer(phone, 'update_avatar', ({ avatarType, avatarData }) => {
      const avatar = { avatarType: text(avatarType), avatarData: text(avatarData) };
      rooms.changeAvatar(phone.data.studentId, roomOf(phone), avatar);
    });
    answer(phone, 'presence.ping', ({ timestamp }) => {
      if (phone.data.roomId) rooms.hear(phone.data.studentId, phone.data.roomId);
      phone.emit('presence.pong', { timestamp });
    });
  });
}

/** What can't be done is told to the phone; nothing that one sends ends the backend. */
function answer(phone: Phone, event: string, handle: (payload: Record<string, unknown>) => void): void {
  phone.on(event, (payload) => {
    try {
      handle(typeof payload === 'object' && payload !== null ? (payload as Record<string, unknown>) : {});
    } catch (error) {
      if (!(error instanceof Refusal)) log(`❌ 处理自习室事件 ${event} 失败: `, error);
      const isExpected = error instanceof Refusal;
      phone.emit('error', { code: 'REFUSED', message: isExpected ? error.message : '服务暂时不可用，请稍后重试' });
    }
  });
}

/** Answers the notes that the phone has missed. */
function follow(phone: Phone, rooms: StudyRooms, roomId: string): object[] {
  leave(phone, rooms);
  const { studentId } = phone.data;
  const notes = rooms.connect(studentId, roomId);
  phone.data.roomId = roomId;
  phone.join([roomId, seatOf(roomId, studentId)]);
  return notes;
}

function leave(phone: Phone, rooms: StudyRooms): void {
  const { roomId, studentId } = phone.data;
  if (!roomId) return;
  phone.data.roomId = undefined;
  phone.leave(roomId);
  phone.leave(seatOf(roomId, studentId));
  rooms.disconnect(studentId, roomId);
}

function roomOf(phone: Phone): string {
  if (!phone.data.roomId) throw new Refusal('您不在此房间中');
  return phone.data.roomId;
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');
