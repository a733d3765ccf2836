import type { Namespace, Socket } from 'socket.io';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { Tokens } from '../tokens';
import { endWithSignIn, limitMessages, phonesIn, seatOf } from './connections';
import type { StudyRooms } from './study_rooms';
import type { VoicePass, VoicePasses } from './voice_passes';

/** A call between two phones takes up to thirty signals, and nine phones that lose their network call each other anew. */
const mostMessages = 500;

/**
 * Brings together those who talk in one break: each hears who is there, who comes and who goes, and they pass each other
 * the signals by which two phones connect. The voices themselves don't come by here.
 *
 * A phone shows its pass when it connects, and a new one ("renew") before that ends. It gets "members" with their ids,
 * "joined" and "left" with one id, and "signal" from another member. Whoever leaves the room or signs out is out, and
 * "left" has the others end the call.
 */
export function voiceChannels(voice: Namespace, passes: VoicePasses, rooms: StudyRooms, tokens: Tokens): void {
  voice.use((socket, next) => {
    try {
      const pass = passes.read(socket.handshake.auth.token);
      socket.data.pass = pass;
      next(pass ? undefined : new Error('UNAUTHORIZED'));
    } catch (error) {
      log('❌ 无法检查语音Token: ', error);
      next(new Error('SERVER_ERROR'));
    }
  });
  rooms.departures.subscribe(({ roomId, studentId }) => voice.in(seatOf(roomId, studentId)).disconnectSockets());
  voice.on('connection', (socket) => {
    const { channel, student, roomId, signIn } = socket.data.pass as VoicePass;
    limitMessages(socket, signIn, mostMessages);
    const seat = seatOf(roomId, student);
    // A phone that comes back after a gap takes the place of its lost connection.
    voice.in(seat).disconnectSockets();
    endWithSignIn(socket, signIn, tokens);
    const others = phonesIn(voice, channel).map((phone) => (phone.data.pass as VoicePass).student);
    socket.emit('members', { members: others });
    // Signals stay within the channel: only there the others hear who has left.
    socket.join([channel, seat, seatOf(channel, student)]);
    socket.to(channel).emit('joined', { member: student });
    let end = endWithPass(socket);
    socket.on('renew', (token) => {
      const pass = passes.read(token);
      if (pass?.channel !== channel || pass.student !== student) return;
      clearTimeout(end);
      socket.data.pass = pass;
      end = endWithPass(socket);
    });
    socket.on('signal', (signal) => {
      const data = readSignal(signal?.data);
      if (data && typeof signal.to === 'string') {
        socket.to(seatOf(channel, signal.to)).emit('signal', { from: student, data });
      }
    });
    socket.on('disconnect', () => {
      clearTimeout(end);
      voice.to(channel).emit('left', { member: student });
    });
  });
}

/** Anything else would only trouble the phone that gets it. */
function readSignal(data: unknown): object | null {
  const { description, candidate } = Object(data);
  if (isObject(description) && 'type' in description) return { description };
  return isObject(candidate) ? { candidate } : null;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function endWithPass(socket: Socket): NodeJS.Timeout {
  return setTimeout(() => socket.disconnect(), socket.data.pass.end - clock.now().getTime());
}
