import { navigator, type PageHandle } from '@/core/navigator';

/** Where the members of a room study together. */
export function openStudyPage(roomId: string): PageHandle<unknown, { roomId: string }> {
  return navigator.to(async () => (await import('./study_page')).page, {
    name: 'StudyRoomMultiStudyPage',
    arguments: { roomId },
  });
}
