import { fullDate } from '@/base/time_texts';
import type { StudyRoomReportData } from '../session/study_room_report_data';

/** The sentences of a report. The shared picture has less room for them than the letter on the page. */
export interface ReportTexts {
  readonly room: string;
  /** Null when there is nothing to tell. */
  readonly results: string | null;
  readonly closing: string;
  /** "今日" means this day, whenever the student looks at the report. */
  readonly date: string;
}

/** Whole minutes, from an hour on with the hours apart. */
export function timeText(milliseconds: number): string {
  const minutes = Math.trunc(milliseconds / 60_000);
  const [hours, rest] = [Math.trunc(minutes / 60), minutes % 60];
  if (hours === 0) return `${minutes}分钟`;
  return rest > 0 ? `${hours}小时${rest}分钟` : `${hours}小时`;
}

export function pageTexts(report: StudyRoomReportData): ReportTexts {
  const { roomName, memberCount } = report;
  const time = timeText(report.actualDuration);
  return {
    room:
      memberCount > 1
        ? `今日，我与${memberCount - 1}位伙伴在「${roomName}」自习室中共同学习，专注时间共计${time}。`
        : `今日，我在「${roomName}」中专注学习，投入时间共计${time}。`,
    results: resultsText(report, '个人收获颇丰：', ['专注学习', '记录学习笔记', '整理记忆题卡']),
    closing: letterClosing(report),
    date: dateText(report),
  };
}

export function pictureTexts(report: StudyRoomReportData): ReportTexts {
  const { roomName, memberCount, isCompleted } = report;
  const time = timeText(report.actualDuration);
  return {
    room:
      memberCount > 1
        ? `今日，我与${memberCount - 1}位伙伴在「${roomName}」自习室中共同学习${time}。`
        : `今日，我在「${roomName}」中专注学习${time}。`,
    results: resultsText(report, '个人', ['专注', '记录笔记', '整理题卡']),
    closing: isCompleted && memberCount > 1 ? '一起学习，收获满满！' : '每分努力都值得珍视！',
    date: dateText(report),
  };
}

const dateText = ({ endedAt }: StudyRoomReportData) => fullDate(new Date(endedAt));

function letterClosing({ memberCount, isCompleted }: StudyRoomReportData): string {
  if (memberCount <= 1) return '每一分钟的努力都值得珍视。';
  return isCompleted
    ? '与同伴相伴学习，互相激励，收获满满。团队的力量让学习变得更加充实而有意义。'
    : '虽未完全按计划完成，但每一分钟的努力都值得珍视。与同伴一起学习的时光弥足珍贵。';
}

function resultsText(
  { focusMinutes, noteCount, flashcardCount }: StudyRoomReportData,
  beginning: string,
  [focus, notes, cards]: [string, string, string],
): string | null {
  const results = [
    focusMinutes > 0 && `${focus}${focusMinutes}分钟`,
    noteCount > 0 && `${notes}${noteCount}篇`,
    flashcardCount > 0 && `${cards}${flashcardCount}张`,
  ].filter(Boolean);
  return results.length > 0 ? `${beginning}${results.join('，')}。` : null;
}
