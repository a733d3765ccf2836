import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { EventService, ReviewProgressEvent } from './event_service';

test('events reach those who listen when they are sent, after the sender has gone on', async () => {
  await testWorld();
  const events = new EventService();
  const received: unknown[] = [];
  events.onNoteDeleted(1);
  events.onNoteDeletedStream.subscribe((id) => received.push(id));
  events.stream.subscribe((event) => received.push(event));
  events.onNoteDeleted(2);
  events.onNoteDeleted(3);
  expect(received).toEqual([]);
  await Promise.resolve();
  expect(received).toEqual([2, 3]);

  const progress = new ReviewProgressEvent(['7']);
  events.emit(progress);
  await Promise.resolve();
  expect(received.pop()).toBe(progress);

  events.onClose();
  events.emit(progress);
  await Promise.resolve();
  expect(received).toEqual([2, 3]);
});
