import type { Namespace, Socket } from 'socket.io';
import { clock } from '@/base/clock';

const messagePeriod = 10_000;

/** Under this name a namespace knows the phones of one student in one room. */
export const seatOf = (roomId: string, studentId: string) => `${roomId} ${studentId}`;

export function phonesIn(namespace: Namespace, name: string): Socket[] {
  return [...(namespace.adapter.rooms.get(name) ?? [])].flatMap((id) => namespace.sockets.get(id) ?? []);
}

/** A phone that sends without end would hold up all others. */
export function limitMessages(phone: Socket, most: number): void {
  let [since, count] = [0, 0];
  phone.use((_message, next) => {
    const now = clock.now().getTime();
    if (now - since > messagePeriod) [since, count] = [now, 0];
    if (++count > most) phone.disconnect(true);
    else next();
  });
}
