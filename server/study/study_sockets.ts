import type { FastifyInstance } from 'fastify';
import { type Namespace, Server } from 'socket.io';
import { isLocal } from '../cors';
import { Refusal } from '../replies';
import type { Tokens } from '../tokens';
import { limitConnections } from './connection_limits';
import { openLine, type Phone, phonesIn, seatOf } from './connections';
import type { StudyRooms } from './study_rooms';
import { voiceChannels } from './voice_channels';
import type { VoicePasses } from './voice_passes';

/** Connections of one student, lost ones included until the backend notices. */
const mostPhones = 10;

/** A phone follows one room at a time, since the events of members name none. */
interface Follower {
  signIn: string;
  student: string;
  roomId?: string;
}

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
  const [study, voice] = [server.of('/study'), server.of('/voice')];
  limitConnections(server, [study, voice]);
  followRooms(study, rooms, tokens);
  voiceChannels(voice, passes, rooms, tokens);
}

function isAllowed({ origin, host }: { origin?: string; host?: string }): boolean {
  return !origin || isLocal(origin, new URL(`http://${host}`).hostname);
}

function followRooms(study: Namespace, rooms: StudyRooms, tokens: Tokens): void {
  rooms.messages.subscribe(({ roomId, studentId, event, payload }) => {
    study.to(studentId ? seatOf(roomId, studentId) : roomId).emit(event, payload);
  });
  rooms.departures.subscribe(({ roomId, studentId }) => {
    for (const phone of phonesIn(study, seatOf(roomId, studentId))) leave(phone, rooms);
  });
  openLine<Follower>(study, tokens, {
    admit(token) {
      const { id: signIn, student_id: student } = tokens.signInOf(`Bearer ${token}`);
      return { signIn, student };
    },
    connect(phone) {
      const { student: studentId } = phone.data;
      phone.join(studentId);
      const [oldest, ...others] = phonesIn(study, studentId);
      if (others.length >= mostPhones) oldest!.disconnect(true);
      phone.emit('auth_success', { userId: studentId });
      return {
        disconnect: () => leave(phone, rooms),
        join_room(payload) {
          const number = text(payload, 'roomId').toUpperCase();
          const notes = phone.data.roomId === number ? [] : follow(phone, rooms, number);
          const tick = rooms.tick(number);
          if (tick) phone.emit('timer.tick', tick);
          for (const note of notes) phone.emit('note_received', note);
        },
        leave_room(payload) {
          if (phone.data.roomId === text(payload, 'roomId').toUpperCase()) leave(phone, rooms);
        },
        send_note(payload) {
          const note = { toUserId: text(payload, 'toUserId'), content: text(payload, 'content') };
          rooms.sendNote(studentId, roomOf(phone), note);
        },
        update_avatar(payload) {
          const avatar = { avatarType: text(payload, 'avatarType'), avatarData: text(payload, 'avatarData') };
          rooms.changeAvatar(studentId, roomOf(phone), avatar);
        },
        'presence.ping'() {
          if (phone.data.roomId) rooms.hear(studentId, phone.data.roomId);
          phone.emit('presence.pong');
        },
      };
    },
  });
}

/** Answers the notes that the phone has missed. */
function follow(phone: Phone<Follower>, rooms: StudyRooms, roomId: string): object[] {
  leave(phone, rooms);
  const { student: studentId } = phone.data;
  const notes = rooms.connect(studentId, roomId);
  phone.data.roomId = roomId;
  phone.join([roomId, seatOf(roomId, studentId)]);
  return notes;
}

function leave(phone: Phone<Follower>, rooms: StudyRooms): void {
  const { roomId, student: studentId } = phone.data;
  if (!roomId) return;
  phone.data.roomId = undefined;
  phone.leave(roomId);
  phone.leave(seatOf(roomId, studentId));
  rooms.disconnect(studentId, roomId);
}

function roomOf(phone: Phone<Follower>): string {
  if (!phone.data.roomId) throw new Refusal('您不在此房间中');
  return phone.data.roomId;
}

/** Empty where the phone has sent anything else. */
function text(payload: unknown, name: string): string {
  const value: unknown = Object(payload)[name];
  return typeof value === 'string' ? value : '';
}
