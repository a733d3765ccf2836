import type { RouteEntry } from '@/core/navigator';
import { placeholder } from './placeholder_page';
import { authMiddleware } from './route_guards';

/** The one table of named pages. Every page loads on demand. */
export const appPages: readonly RouteEntry[] = [
  { name: '/auth/login', load: placeholder('登录'), duration: 300 },
  { name: '/user/profile', load: placeholder('个人资料'), transition: 'slide-left' },
  { name: '/', load: async () => ({ view: (await import('./navigation_screen')).NavigationScreen }) },
  { name: '/statistics', load: placeholder('数据'), guards: [authMiddleware] },
  { name: '/chat', load: placeholder('AI陪读'), transition: 'slide-up', duration: 400, guards: [authMiddleware] },
  { name: '/settings', load: placeholder('我的') },
  { name: '/subject-tag-management', load: placeholder('学科标签管理') },
  { name: '/note-saved-success', load: placeholder('笔记已保存'), duration: 400 },
  { name: '/notes', load: placeholder('笔记') },
  { name: '/note', load: placeholder('笔记详情') },
  { name: '/keyword_explorer', load: placeholder('关键词') },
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
];
