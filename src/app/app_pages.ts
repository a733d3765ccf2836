import type { RouteEntry } from '@/core/navigator';
import { placeholder } from './placeholder_page';
import { authMiddleware, loginCheckMiddleware } from './route_guards';

/** Real notes of all subjects in every form of Markdown view. */
const developmentPage: RouteEntry = {
  name: '/gallery',
  load: async () => ({ view: (await import('@/markdown/gallery/markdown_gallery_page')).MarkdownGalleryPage }),
};

/** The one table of named pages. Every page loads on demand. */
export const appPages: readonly RouteEntry[] = [
  {
    name: '/auth/login',
    load: async () => (await import('@/modules/account/login_page')).page,
    duration: 300,
    guards: [loginCheckMiddleware],
  },
  {
    name: '/user/profile',
    load: async () => (await import('@/modules/account/user_profile_page')).page,
    transition: 'slide-left',
  },
  { name: '/', load: async () => ({ view: (await import('./navigation_screen')).NavigationScreen }) },
  { name: '/statistics', load: placeholder('数据'), guards: [authMiddleware] },
  { name: '/chat', load: placeholder('AI陪读'), transition: 'slide-up', duration: 400, guards: [authMiddleware] },
  { name: '/settings', load: async () => (await import('@/modules/account/profile_view')).page },
  {
    name: '/subject-tag-management',
    load: async () => (await import('@/modules/account/subject_tags_management_view')).page,
  },
  {
    name: '/note-saved-success',
    load: async () => (await import('@/modules/note/create/note_saved_success_page')).page,
    duration: 400,
  },
  {
    name: '/notes',
    load: async () => ({ view: (await import('@/modules/note/library/note_list_view')).NoteListView }),
  },
  { name: '/note', load: async () => (await import('@/modules/note/detail/note_detail_view')).page },
  {
    name: '/keyword_explorer',
    load: async () => (await import('@/modules/note/keywords/keyword_explorer_view')).page,
  },
  { name: '/history/search', load: placeholder('搜索聊天记录'), transition: 'slide-left' },
  { name: '/note/search', load: placeholder('搜索笔记'), transition: 'slide-left' },
  { name: '/review', load: placeholder('复习') },
  { name: '/thought_input', load: placeholder('记录想法') },
  { name: '/review_immersive', load: placeholder('沉浸复习') },
  { name: '/review_summary', load: placeholder('复习总结') },
  { name: '/note_review_plan', load: placeholder('复习计划'), transition: 'slide-left' },
  { name: '/group_detail', load: placeholder('笔记分组') },
  { name: '/flashcard_summary/mistake_book', load: placeholder('错题本') },
  { name: '/flashcard_summary', load: placeholder('题库') },
  { name: '/supplement-detail', load: placeholder('补充内容'), transition: 'slide-left', duration: 250 },
  { name: '/my_uploads', load: placeholder('我的上传'), transition: 'slide-left', duration: 250 },
  { name: '/grade-input', load: placeholder('录入成绩'), transition: 'slide-left', duration: 300 },
  { name: '/time-wall', load: placeholder('时光墙'), transition: 'slide-left', guards: [authMiddleware] },
  { name: '/countdown/detail', load: placeholder('倒数日') },
  { name: '/study-room', load: placeholder('自习室'), guards: [authMiddleware] },
  { name: '/study-room/create', load: placeholder('创建自习室') },
  { name: '/study-room/solo-study/:roomId', load: placeholder('自习') },
  { name: '/tools', load: placeholder('工具') },
  ...(import.meta.env.DEV ? [developmentPage] : []),
];
