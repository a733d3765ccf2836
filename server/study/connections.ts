import type { Namespace, Socket } from 'socket.io';
import { clock } from '@/base/clock';
import type { Tokens } from '../tokens';
import { turnOf } from '../turns';

const messagePeriod = 10_000;

/** Under this name a namespace knows the phones of one student in one room. */
export const seatOf = (roomId: string, studentId: string) => `${roomId} ${studentId}`;

/** Ends the connection when the sign-in ends under which it began. */
export function endWithSignIn(phone: Socket, signIn: string, tokens: Tokens): void {
  const ending = tokens.signOuts.subscribe((ended) => {
    if (ended === signIn) phone.disconnect(true);
  });
  phone.on('disconnect', () => ending.unsubscribe());
}

export function phonesIn(namespace: Namespace, name: string): Socket[] {
  return [...(namespace.adapter.rooms.get(name) ?? [])].flatMap((id) => namespace.sockets.get(id) ?? []);
}

/** A phone that sends without end would hold up all others. So would one that sends much at once: each has its turn. */
export function limitMessages(phone: Socket, signIn: string, most: number): void {
  let [since, count] = [0, 0];
  phone.use((_message, next) => {
    const now = clock.now().getTime();
    if (now - since > messagePeriod) [since, count] = [now, 0];
    if (++count > most) phone.disconnect(true);
    else void turnOf(signIn).then(() => next());
  });
}
