import { when } from 'mobx';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';

interface OfferOptions extends Omit<SnackbarOptions, 'action'> {
  label: string;
  /** Takes the offer back, in words of observable state. */
  until?: () => boolean;
}

/** Offers to do something and answers whether the student wants it. No answer in time is a no. */
export async function offerAction(title: string, message: string, options: OfferOptions): Promise<boolean> {
  const { label, until = () => false, ...look } = options;
  let isWanted = false;
  const onTap = () => {
    isWanted = true;
  };
  const offer = navigator.snackbar(title, message, { position: 'bottom', ...look, action: { label, onTap } });
  await when(() => !navigator.snackbars.includes(offer) || until());
  offer.close();
  return isWanted;
}

const longestOffer = 10_000;

/**
 * Offers the student to come back to an answer that was left. Other messages and whatever opens above the page only
 * interrupt the offer, so that it lies over no button there.
 */
export async function offerAnswer(): Promise<boolean> {
  let isStudentGone = false;
  const leaving = registry.find(EventService).on(StudentLeftEvent, () => {
    isStudentGone = true;
  });
  let isInterrupted = false;
  let timeLeft = longestOffer;
  try {
    do {
      await when(() => isPageFree() && !(isInterrupted && navigator.snackbars.length > 0));
      // Without any page, the application is being ended.
      if (isStudentGone || !navigator.topPage) return false;
      const start = performance.now();
      const options = { label: '恢复', duration: timeLeft, until: () => !isPageFree() };
      if (await offerAction('', '回答尚未保存', options)) return !isStudentGone;
      isInterrupted = navigator.snackbars.length > 0 || !isPageFree();
      timeLeft -= performance.now() - start;
    } while (isInterrupted && timeLeft > 1000);
    return false;
  } finally {
    leaving.unsubscribe();
  }
}

/** Also of what is still moving out. */
const isPageFree = () => navigator.entries.every(({ kind }) => kind === 'page');
