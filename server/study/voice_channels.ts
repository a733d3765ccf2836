import type { Namespace, Socket } from 'socket.io';
import { clock } from '@/base/clock';
import type { VoicePass, VoicePasses } from './voice_passes';

/**
 * Brings together those who talk in one break: each hears who is there, who comes and who goes, and they pass each other
 * the signals by which two phones connect. The voices themselves don't come by here.
 *
 * A phone shows its pass when it connects, and a new one ("renew") before that ends. It gets "members" with their ids,
 * "joined" and "left" with one id, and "signal" from another member.
 */
export function voiceChannels(voice: Namespace, passes: VoicePasses): void {
  voice.use((socket, next) => {
    const pass = passes.read(socket.handshake.auth.token);
    socket.data.pass = pass;
    next(pass ? undefined : new Error('UNAUTHORIZED'));
  });
  voice.on('connection', (socket) => {
    const { channel, student } = socket.data.pass as VoicePass;
    const seat = `${channel} ${student}`;
    // A phone that comes back after a gap takes the place of its lost connection.
    voice.in(seat).disconnectSockets();
    socket.emit('members', { members: [...new Set(othersIn(voice, channel, student))] });
    socket.join([channel, seat]);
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
      if (typeof signal?.to !== 'string') return;
      voice.to(`${channel} ${signal.to}`).emit('signal', { from: student, data: signal.data });
    });
    socket.on('disconnect', () => {
      clearTimeout(end);
      if (!voice.adapter.rooms.has(seat)) voice.to(channel).emit('left', { member: student });
    });
  });
}

function othersIn(voice: Namespace, channel: string, student: string): string[] {
  const ids = [...(voice.adapter.rooms.get(channel) ?? [])];
  return ids
    .flatMap((id) => (voice.sockets.get(id)?.data.pass as VoicePass | undefined)?.student ?? [])
    .filter((other) => other !== student);
}

function endWithPass(socket: Socket): NodeJS.Timeout {
  return setTimeout(() => socket.disconnect(), socket.data.pass.end - clock.now().getTime());
}
