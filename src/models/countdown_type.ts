/** Stored by name, like the other two. */
export enum CountdownType {
  exam = 'exam',
  birthday = 'birthday',
  travel = 'travel',
  event = 'event',
  deadline = 'deadline',
  anniversary = 'anniversary',
  holiday = 'holiday',
  custom = 'custom',
}

/** The mood of the wait. */
export enum EmotionalCategory {
  anxiety = 'anxiety',
  expectation = 'expectation',
  planning = 'planning',
}

/** By which calendar a yearly countdown comes round. */
export enum CalendarType {
  gregorian = 'gregorian',
  lunar = 'lunar',
}

/** How the student knows each type. */
export const typeLooks: Readonly<Record<CountdownType, { name: string; emoji: string; color: string }>> = {
  exam: { name: '考试', emoji: '📚', color: '#6366F1' },
  birthday: { name: '生日', emoji: '🎂', color: '#EC4899' },
  travel: { name: '旅行', emoji: '✈️', color: '#10B981' },
  event: { name: '活动', emoji: '🎉', color: '#F59E0B' },
  deadline: { name: '截止日', emoji: '⏰', color: '#EF4444' },
  anniversary: { name: '纪念日', emoji: '💖', color: '#8B5CF6' },
  holiday: { name: '节日', emoji: '🎊', color: '#06B6D4' },
  custom: { name: '自定义', emoji: '📝', color: '#6B7280' },
};
