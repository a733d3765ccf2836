/*
 * Checks that the text before the first "|" of a payload chooses the handler, not the order of
 * listening.
 */
import { expect, test } from 'vitest';
import { MemoryNotifications } from './memory_platform';

test('a tap goes to the feature that the notification names, whoever asked last', () => {
  const notifications = new MemoryNotifications();
  const heard: string[] = [];
  const stop = notifications.onTap('countdown_reminder', (payload) => heard.push(payload));
  notifications.onTap('other', () => heard.push('other'));
  const channel = { id: '', name: '', description: '', importance: 'high', sound: '' } as const;
  const notification = { id: 1, channel, title: '高考', body: '' };
  // Without a payload the tap is dropped.
  notifications.reportTap(notification);
  notifications.reportTap({ ...notification, payload: 'countdown_reminder|7|高考|加油' });
  stop();
  // Nobody listens any more, so this one is kept aside and `heard` stays at one entry.
  notifications.reportTap({ ...notification, payload: 'countdown_reminder|8|中考' });
  expect(heard).toEqual(['countdown_reminder|7|高考|加油']);
});
