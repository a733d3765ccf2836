import { when } from 'mobx';
import { navigator } from '@/core/navigator';

interface FailureMessage {
  title: string;
  message: string;
}

const patience = 6000;

/**
 * Stores what the student wants to keep of an answer; `store` gives null when it could not. The message then offers to
 * try the same again, and null is the answer when the student lets that pass.
 */
export async function storeAnswer<T>(store: () => Promise<T | null>, failure: FailureMessage): Promise<T | null> {
  for (;;) {
    const stored = await store();
    if (stored !== null || !(await wantsRetry(failure))) return stored;
  }
}

function wantsRetry({ title, message }: FailureMessage): Promise<boolean> {
  return new Promise((resolve) => {
    const action = { label: '重试', onTap: () => resolve(true) };
    const offer = navigator.snackbar(title, message, { position: 'bottom', duration: patience, tone: 'error', action });
    void when(() => !navigator.snackbars.includes(offer)).then(() => resolve(false));
  });
}
