import { Draft } from '@/core/drafts';

interface KeptSession {
  /** Of its row in the log; 0 for none. */
  id: number;
  /** The page on which it goes on; empty for any. */
  path: string;
}

/** What the next start has to know of the running session, should the phone end it with the application. */
export const keptSession = () => new Draft<KeptSession>('focus-session', { id: 0, path: '' });
