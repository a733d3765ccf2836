/*
 * Offers the actions behind the study tools as functions without arguments, ready to be used as
 * tap handlers. Each is wrapped by tool(), which gives a light haptic tap and then opens its
 * target.
 */
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { writeNote } from '@/modules/note/create/new_notes';
import { showSolvingMenu } from '@/modules/note/library/photo_menu';
import { Haptics } from '@/platform/haptics';

/** What a student reaches for while studying. Each opens above the study page, where the time goes on. */
const tool = (open: () => void) => () => {
  registry.find(Haptics).tap('light');
  open();
};

/**
 * A constant only so that the routes below can pass it in shorthand. The chat gets a different
 * argument, which turns its floating timer off.
 */
const fromStudyRoom = true;

export const openPhotoSolver = tool(showSolvingMenu);
export const openNoteInput = tool(writeNote);
export const openChat = tool(() => navigator.toNamed('/chat', { arguments: { showFloatingTimer: false } }));
export const openErrorBook = tool(() =>
  navigator.toNamed('/flashcard_summary/mistake_book', { arguments: { fromStudyRoom } }),
);
export const openNotes = tool(() => navigator.toNamed('/notes', { arguments: { fromStudyRoom } }));
export const openGradeInput = tool(() =>
  navigator.toNamed('/tools', { arguments: { fromStudyRoom, initialToolIndex: 1 } }),
);
export const openCalculator = tool(() =>
  navigator.toNamed('/tools', { arguments: { fromStudyRoom, initialToolIndex: 2 } }),
);
