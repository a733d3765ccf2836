import { offerAction } from '@/modules/ai_sheets/offer_action';

interface FailureMessage {
  title: string;
  message: string;
}

/**
 * Stores what the student wants to keep of an answer; `store` gives null when it could not. The message then offers to
 * try the same again, and null is the answer when the student lets that pass.
 */
export async function storeAnswer<T>(store: () => Promise<T | null>, { title, message }: FailureMessage) {
  for (;;) {
    const stored = await store();
    const isLast =
      stored !== null || !(await offerAction(title, message, { label: '重试', duration: 6000, tone: 'error' }));
    if (isLast) return stored;
  }
}
