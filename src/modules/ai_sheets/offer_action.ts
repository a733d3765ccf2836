import { observable, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { navigator } from '@/core/navigator';
import { offerPatiently } from '@/core/patient_offer';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';
import { NoteProvider } from '@/data/note/note_provider';

interface OfferOptions extends Omit<SnackbarOptions, 'action'> {
  label: string;
}

/** Offers to do something and answers whether the student wants it. No answer in time is a no. */
export async function offerAction(title: string, message: string, { label, ...look }: OfferOptions): Promise<boolean> {
  let isWanted = false;
  const onTap = () => {
    isWanted = true;
  };
  const offer = navigator.snackbar(title, message, { position: 'bottom', ...look, action: { label, onTap } });
  await when(() => !navigator.snackbars.includes(offer));
  return isWanted;
}

interface AnswerOffer {
  /** The note that the answer belongs to: the offer ends with it. */
  noteId?: number;
  /** It is found among the unsaved ones, so the offer ends when the student goes on to something else. */
  isKept: boolean;
  /** What else ends the offer; asked whenever something above the page has closed. */
  isOver?: () => boolean;
  message?: string;
}

/**
 * Offers the student to come back to an answer that was left, or to what else `message` tells of. Other messages and
 * whatever opens above the page only interrupt the offer, so that it lies over no button there.
 */
export async function offerAnswer(offer: AnswerOffer): Promise<boolean> {
  const { noteId, isKept, message = '回答尚未保存' } = offer;
  const isLost = observable.box(false);
  const lose = () => runInAction(() => isLost.set(true));
  const cleanups = new Cleanups();
  if (noteId !== undefined) {
    const changes = registry.find(NoteProvider).onNote(noteId);
    cleanups.add(changes.subscribe((note) => note === null && lose()));
  }
  const place = navigator.top;
  // Without any page, the application is being ended.
  const isOver = () =>
    isLost.get() || !navigator.topPage || (isKept && navigator.top !== place) || (offer.isOver?.() ?? false);
  try {
    return await offerPatiently(message, { label: '恢复', isFree: isPageFree, isOver });
  } finally {
    cleanups.run();
  }
}

/** Also of what is still moving out. */
export const isPageFree = () => navigator.entries.every(({ kind }) => kind === 'page');
