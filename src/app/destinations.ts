import type { Destination, DrawerIndex } from '@/core/navigation_controller';
import { placeholder } from './placeholder_page';

/** The main pages under the drawer, in the form without a way back. */
export const destinations: Record<DrawerIndex, Destination> = {
  HOME: { load: async () => ({ view: (await import('@/modules/note/library/note_list_view')).NoteListView }) },
  Me: { load: async () => (await import('@/modules/account/profile_view')).tab },
  Tools: { load: placeholder('工具', true) },
  MistakeBook: { load: placeholder('错题本', true) },
  FlashcardSummary: { load: placeholder('题库', true) },
  MyUploads: { load: placeholder('我的上传', true) },
  Statistcs: { load: placeholder('数据', true) },
};
