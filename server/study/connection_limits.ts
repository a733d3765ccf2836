import type { Namespace, Server, Socket } from 'socket.io';
import { passedTime } from '../passed_time';

type Connection = Socket['conn'];

const messagePeriod = 10_000;
/**
 * Far more than a phone has reason to send: a call between two takes up to thirty signals, and nine phones that lose their
 * network call each other anew.
 */
const mostMessages = 500;
/** Of those who haven't signed in. Each is kept for a minute, and half a million would fill the memory. */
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
  });
  for (const namespace of namespaces) namespace.on('connection', ({ conn }) => strangers.delete(conn));
}
