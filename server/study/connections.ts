import type { Namespace, Socket } from 'socket.io';
import { log } from '@/base/log';
import { turnOf, waitingOf } from '../limits/turns';
import { Refusal } from '../replies';
import type { Tokens } from '../tokens';

/** Under this name a namespace knows the phones of one student in one room. */
export const seatOf = (roomId: string, studentId: string) => `${roomId} ${studentId}`;

export function phonesIn(namespace: Namespace, name: string): Socket[] {
  return [...(namespace.adapter.rooms.get(name) ?? [])].flatMap((id) => namespace.sockets.get(id) ?? []);
}

/** Messages of one student that wait for their turn, also those of phones that have gone since. Each may be large. */
const mostWaiting = 1000;

/** A student's phone, with what is known of it. */
export type Phone<Data> = Socket & { data: Data };

interface Line<Data> {
  /** What is known of a phone that shows this token. Refuses strangers. */
  admit: (token: unknown) => Data;
  /** A phone has connected. Answers what is done with each event that comes from it, "disconnect" included. */
  connect: (phone: Phone<Data>) => Record<string, (payload: unknown) => void>;
}

/**
 * The only way to hear phones. Whatever one sends, and whatever the disk refuses meanwhile, costs this phone an answer, and
 * never the backend. The connection ends with the sign-in under which it began.
 */
export function openLine<Data extends { signIn: string; student: string }>(
  namespace: Namespace,
  tokens: Tokens,
  { admit, connect }: Line<Data>,
): void {
  namespace.use((phone, next) => {
    try {
      phone.data = admit(phone.handshake.auth.token);
      next();
    } catch (error) {
      if (!(error instanceof Refusal)) log('❌ 无法检查登录: ', error);
      next(new Error(error instanceof Refusal ? 'UNAUTHORIZED' : 'SERVER_ERROR'));
    }
  });
  namespace.on('connection', (phone: Phone<Data>) => {
    const { signIn, student } = phone.data;
    // Whoever sends much at once would hold up all others.
    phone.use((_message, next) => {
      if (waitingOf(student) < mostWaiting) void turnOf(student).then(() => next());
      else phone.conn.close(true);
    });
    const ending = tokens.signOuts.subscribe((ended) => {
      if (ended === signIn) phone.disconnect(true);
    });
    phone.on('disconnect', () => ending.unsubscribe());
    const listen = () => {
      for (const [event, handle] of Object.entries(connect(phone))) {
        phone.on(event, (payload) => attempt(phone, event, () => handle(payload)));
      }
    };
    if (!attempt(phone, 'connection', listen)) phone.disconnect(true);
  });
}

/** Answers whether nothing failed. */
function attempt(phone: Socket, event: string, step: () => void): boolean {
  try {
    step();
    return true;
  } catch (error) {
    const isExpected = error instanceof Refusal;
    if (!isExpected) log(`❌ 处理自习室事件 ${event} 失败: `, error);
    phone.emit('error', { code: 'REFUSED', message: isExpected ? error.message : '服务暂时不可用，请稍后重试' });
    return false;
  }
}
