import type { Namespace } from 'socket.io';
import type { Tokens } from '../tokens';
import { openLine, type Phone, phonesIn, seatOf } from './connections';
import type { StudyRooms } from './study_rooms';
import type { VoicePass, VoicePasses } from './voice_passes';

/**
 * Brings together those who talk in one break: each hears who is there, who comes and who goes, and they pass each other
 * the signals by which two phones connect. The voices themselves don't come by here.
 *
 * A phone shows its pass when it connects, and a new one ("renew") before that ends. It gets "members" with their ids,
 * "joined" and "left" with one id, and "signal" from another member, which names its call. Whoever leaves the room or
 * signs out is out, and "left" has the others end the call.
 */
export function voiceChannels(voice: Namespace, passes: VoicePasses, rooms: StudyRooms, tokens: Tokens): void {
  rooms.departures.subscribe(({ roomId, studentId }) => voice.in(seatOf(roomId, studentId)).disconnectSockets());
  openLine<VoicePass>(voice, tokens, {
    admit: (token) => passes.read(token),
    connect(phone) {
      const { channel, student, roomId } = phone.data;
      const seat = seatOf(roomId, student);
      // A phone that comes back after a gap takes the place of its lost connection.
      voice.in(seat).disconnectSockets();
      const others = phonesIn(voice, channel).map(({ data }) => (data as VoicePass).student);
      phone.emit('members', { members: others });
      // Signals stay within the channel: only there the others hear who has left.
      phone.join([channel, seat, seatOf(channel, student)]);
      phone.to(channel).emit('joined', { member: student });
      let end = endWithPass(phone);
      return {
        renew(token) {
          const pass = passes.read(token);
          if (pass.channel !== channel || pass.student !== student) return;
          clearTimeout(end);
          phone.data = pass;
          end = endWithPass(phone);
        },
        signal(signal) {
          const { to, data } = Object(signal);
          const passedOn = readSignal(data);
          if (passedOn && typeof to === 'string') {
            phone.to(seatOf(channel, to)).emit('signal', { from: student, data: passedOn });
          }
        },
        disconnect() {
          clearTimeout(end);
          voice.to(channel).emit('left', { member: student });
        },
      };
    },
  });
}

/** Anything else would only trouble the phone that gets it. */
function readSignal(data: unknown): object | null {
  const { call, description, candidate } = Object(data);
  const name = typeof call === 'string' ? { call } : {};
  if (isObject(description) && 'type' in description) return { ...name, description };
  return isObject(candidate) ? { ...name, candidate } : null;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const endWithPass = (phone: Phone<VoicePass>) => setTimeout(() => phone.disconnect(), phone.data.left);
