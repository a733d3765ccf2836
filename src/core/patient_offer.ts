import { observable, runInAction, when } from 'mobx';
import { EventService, StudentLeftEvent } from './event_service';
import { navigator } from './navigator';
import { registry } from './registry';

const longestOffer = 10_000;

/** Both in words of observable state. */
interface OfferOptions {
  /** Without it the message only tells something. */
  label?: string;
  /** Whether the offer would lie over nothing that the student needs. */
  isFree: () => boolean;
  /** Takes the offer back for good. */
  isOver: () => boolean;
}

/**
 * Offers to do something, for ten seconds in all, and answers whether the student wants it. It waits for its turn, and
 * other messages and whatever else has the student's eyes only interrupt it. It ends with the sign-out.
 */
export async function offerPatiently(message: string, { label, isFree, isOver }: OfferOptions): Promise<boolean> {
  const hasLeft = observable.box(false);
  const leaving = registry.find(EventService).on(StudentLeftEvent, () => runInAction(() => hasLeft.set(true)));
  const isEnded = () => hasLeft.get() || isOver();
  let isWanted = false;
  const onTap = () => {
    isWanted = true;
  };
  let timeLeft = longestOffer;
  while (!isWanted && timeLeft > 1000) {
    await when(() => isEnded() || (isFree() && navigator.snackbars.length === 0));
    if (isEnded()) break;
    const start = performance.now();
    const action = label ? { label, onTap } : undefined;
    const offer = navigator.snackbar('', message, { position: 'bottom', duration: timeLeft, action });
    await when(() => !navigator.snackbars.includes(offer) || isEnded() || !isFree());
    offer.close();
    const isInterrupted = navigator.snackbars.length > 0 || !isFree();
    timeLeft = isInterrupted ? timeLeft - (performance.now() - start) : 0;
  }
  leaving.unsubscribe();
  return isWanted && !isEnded();
}
