import { type StudentsKind, studentsKindOf } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';

/** Null where no words of the student are in it. */
const names: Readonly<Record<StudentsKind, string | null>> = {
  new_note: '新笔记',
  'writing-question': '写给AI助手的问题',
  'writing-answer/*': 'AI助手的回答',
  'photo-answer/*': '拍照提问的解答',
  'note/*/waiting': null,
  'countdown/new-*/': '新倒数日',
  'chat/question': '写给AI陪读的问题',
  grades: '登记到一半的成绩',
  'new-subject': '新学科的名称',
  'new-group': '新分组的名称',
  nickname: '新昵称',
  'study-room/name': '新自习室的名称',
  'study-room/note/*': '小纸条',
  'study-room/unread-notes': null,
  'focus-session': null,
};

/** What is unsaved now and goes when the student signs out, as they know it. */
export const unsavedNames = (): string[] => [
  ...new Set(
    Draft.offered('').flatMap((draft) => {
      const kind = studentsKindOf(draft);
      return (kind && names[kind]) ?? [];
    }),
  ),
];
