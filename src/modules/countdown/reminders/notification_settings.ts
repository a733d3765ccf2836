import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { optional, readInteger, readText, type ValueMap } from '@/models/map_values';
import { Preferences } from '@/platform/preferences';

/** Which reminders become notifications, and how they are worded. No screen changes it. */
export interface NotificationSettings {
  readonly customMessage: string | null;
  allows(moment: Date): boolean;
}

/** What can't be read counts as not set. */
export function readNotificationSettings(): NotificationSettings {
  const text = registry.find(Preferences).getString('notification_settings');
  try {
    return settingsOf(text === null ? {} : JSON.parse(text));
  } catch (error) {
    log('❌ 加载通知设置失败: ', error);
    return settingsOf({});
  }
}

function settingsOf(map: ValueMap): NotificationSettings {
  const start = optional(map, 'quietHoursStart', readInteger);
  const end = optional(map, 'quietHoursEnd', readInteger);
  const isQuiet = (hour: number) => {
    if (start === null || end === null) return false;
    // Over midnight the quiet hours are those outside the others.
    return start <= end ? start <= hour && hour < end : hour >= start || hour < end;
  };
  const isWeekend = (moment: Date) => [0, 6].includes(moment.getDay());
  return {
    customMessage: optional(map, 'customMessage', readText),
    allows: (moment) =>
      map.enabled !== false && !isQuiet(moment.getHours()) && !(map.workdaysOnly === true && isWeekend(moment)),
  };
}
