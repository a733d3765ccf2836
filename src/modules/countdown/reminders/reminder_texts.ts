/*
 * Holds the wording of countdown reminders and the notification channel of each type that can
 * remind. The service looks up the channel first and drops countdowns without one; it then calls
 * reminderTexts with the days left on the day in question, so the same reminder can be worded anew
 * for a later day. The texts depend on nothing but the arguments and the tables here.
 */
import type { CountdownModel } from '@/models/countdown_model';
import { CountdownType, typeLooks } from '@/models/countdown_type';
import type { NotificationChannel } from '@/platform/local_notifications';

/**
 * Makes one entry of the map, so that key and channel id come from the same type: exam gives
 * exam_channel.
 */
const channel = (
  type: CountdownType,
  name: string,
  description: string,
  importance: NotificationChannel['importance'],
  sound: NotificationChannel['sound'],
): [CountdownType, NotificationChannel] => [
  type,
  { id: `${type}_channel`, name: `${name}提醒`, description: `${description}提醒`, importance, sound },
];

/** A countdown of one's own type never reminds. */
export const channels: ReadonlyMap<CountdownType, NotificationChannel> = new Map([
  channel(CountdownType.exam, '考试', '重要考试的倒数日', 'max', 'exam_reminder'),
  channel(CountdownType.birthday, '生日', '生日倒数日', 'high', 'birthday_reminder'),
  channel(CountdownType.travel, '旅行', '旅行倒数日', 'high', 'travel_reminder'),
  channel(CountdownType.deadline, '截止', '重要截止日期', 'max', 'urgent_reminder'),
  channel(CountdownType.anniversary, '纪念日', '特殊纪念日', 'high', 'romantic_reminder'),
  channel(CountdownType.holiday, '节日', '节日倒数日', 'high', 'festival_reminder'),
  channel(CountdownType.event, '活动', '活动倒数日', 'high', 'event_reminder'),
]);

/**
 * One text for each stretch of days: 0 or fewer, exactly 1, 2 to 7, and more than 7.
 */
interface Encouragement {
  readonly today: string;
  readonly tomorrow: string;
  readonly week: string;
  readonly normal: string;
}

/**
 * Partial on purpose: a type that is missing here gets the texts of anyDay.
 */
const encouragements: Readonly<Partial<Record<CountdownType, Encouragement>>> = {
  exam: {
    today: '考试日到了，相信自己的实力！🌟',
    tomorrow: '明天就考试了，放松心情，正常发挥！💪',
    week: '最后冲刺阶段，每分每秒都很宝贵！📖',
    normal: '离考试还有一段时间，制定好复习计划！📚',
  },
  birthday: {
    today: '生日快乐！愿所有美好都如期而至！🎂',
    tomorrow: '明天就是生日了，提前祝福！🎉',
    week: '生日快到了，开始准备庆祝吧！🎈',
    normal: '期待生日的到来，美好的日子值得等待！🎁',
  },
  travel: {
    today: '旅行开始啦！享受美妙的旅程！✈️',
    tomorrow: '明天就出发了，检查一下行李吧！🧳',
    week: '旅行即将开始，期待值拉满！🗺️',
    normal: '开始规划美好的旅行路线吧！🌎',
  },
  deadline: {
    today: '截止日期到了，最后检查一遍！⏰',
    tomorrow: '明天就截止了，抓紧时间完成！🚨',
    week: '时间紧迫，需要加快进度了！⚡',
    normal: '合理安排时间，避免最后匆忙！📋',
  },
};

const anyDay: Encouragement = {
  today: '重要的日子到了！🌟',
  tomorrow: '明天就是特殊的一天！💫',
  week: '期待的日子快到了！✨',
  normal: '美好的日子值得期待！🌈',
};

/** What the student reads so many days before. A message of their own takes the place of the usual title. */
export function reminderTexts({ type, title }: CountdownModel, days: number, customMessage: string | null) {
  const { name, emoji } = typeLooks[type];
  const texts = encouragements[type] ?? anyDay;
  // The order matters, as each test relies on the earlier ones having failed: 7 days give week, 8
  // give normal.
  const encouragement = days <= 0 ? texts.today : days === 1 ? texts.tomorrow : days <= 7 ? texts.week : texts.normal;
  // An empty message counts as none, just like null.
  if (!customMessage) {
    return { title: `${emoji} ${name}倒计时 ${timeUntil(days)}`, body: `${title}\n${encouragement}` };
  }
  const values: Record<string, string> = { title, days: String(days), type: name, emoji };
  // Other words in braces stay as they are. The replacement is a function, so a dollar sign in a
  // title is taken literally. The body leaves out the countdown's title, which then appears only
  // where the message has {title}.
  return {
    title: customMessage.replace(/\{(title|days|type|emoji)\}/g, (_, key: string) => values[key]!),
    body: encouragement,
  };
}

/**
 * Months are counted as 30 days whatever the calendar says: 29 gives 还有29天, 60 gives 还有2个月 and 65
 * gives 还有2个月5天.
 */
function timeUntil(days: number): string {
  if (days <= 0) return '今天';
  if (days === 1) return '明天';
  if (days < 30) return `还有${days}天`;
  const rest = days % 30;
  return `还有${Math.floor(days / 30)}个月${rest > 0 ? `${rest}天` : ''}`;
}
