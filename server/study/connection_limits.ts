import type { Namespace, Server, Socket } from 'socket.io';
import { passedTime } from '../passed_time';

type Connection = Socket['conn'];

const messagePeriod = 10_000;
/**
 * Far more than a phone has reason to send: a call between two takes up to thirty signals, and nine phones that lose their
 * network call each other anew.
 */
const mostMessages = 500;
/** Characters on their way to one phone. One that reads nothing stays connected as long as it gives signs of life. */
const mostUnread = 500_000;
/** Of those who aren't signed in. Each is kept for a minute, and half a million would fill the memory. */
const mostStrangers = 5000;

/** What holds for every connection before anything that comes over it is read. */
export function limitConnections(server: Server, namespaces: readonly Namespace[]): void {
  const strangers = new Set<Connection>();
  server.engine.on('connection', (connection: Connection) => {
    const [oldest] = strangers;
    if (strangers.size >= mostStrangers) oldest!.close(true);
    strangers.add(connection);
    connection.once('close', () => strangers.delete(connection));
    let [since, count] = [0, 0];
    connection.on('packet', () => {
      const now = passedTime();
      if (now - since > messagePeriod) [since, count] = [now, 0];
      if (++count > mostMessages) connection.close(true);
    });
    let unread = 0;
    connection.on('packetCreate', ({ data }) => {
      unread += data?.length ?? 0;
      if (unread > mostUnread) connection.close(true);
    });
    connection.on('flush', () => {
      unread = 0;
    });
  });
  for (const namespace of namespaces) {
    namespace.on('connection', (phone) => {
      strangers.delete(phone.conn);
      // Whoever goes and leaves the connection open is none of the student's phones any more.
      phone.once('disconnect', () => phone.conn.readyState === 'open' && strangers.add(phone.conn));
    });
  }
}
