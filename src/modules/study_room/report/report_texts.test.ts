import { expect, test } from 'vitest';
import type { StudyRoomReportData } from '../session/study_room_report_data';
import { pageTexts, pictureTexts, timeText } from './report_texts';

const report: StudyRoomReportData = {
  roomName: '晨读',
  isCompleted: true,
  actualDuration: 3_600_000,
  memberCount: 3,
  focusMinutes: 25,
  noteCount: 2,
  flashcardCount: 3,
  endedAt: new Date(2027, 2, 5, 8).getTime(),
};

test('the letter names room, company, time and what the student has achieved', () => {
  expect([40_000, 59 * 60_000, 3_600_000, 125 * 60_000].map(timeText)).toEqual([
    '0分钟',
    '59分钟',
    '1小时',
    '2小时5分钟',
  ]);
  expect(pageTexts(report)).toMatchObject({
    room: '今日，我与2位伙伴在「晨读」自习室中共同学习，专注时间共计1小时。',
    results: '个人收获颇丰：专注学习25分钟，记录学习笔记2篇，整理记忆题卡3张。',
    date: '2027年3月5日',
  });
  expect(pictureTexts({ ...report, memberCount: 1, flashcardCount: 0 })).toMatchObject({
    room: '今日，我在「晨读」中专注学习1小时。',
    results: '个人专注25分钟，记录笔记2篇。',
  });
  const alone = { ...report, memberCount: 1 };
  for (const { closing } of [pageTexts(alone), pictureTexts(alone)]) expect(closing).not.toMatch(/同伴|团队|一起/);
  expect(pageTexts({ ...report, focusMinutes: 0, noteCount: 0, flashcardCount: 0 }).results).toBeNull();
});
