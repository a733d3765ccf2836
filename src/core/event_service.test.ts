/*
 * Pins the timing of `EventService`: an event sent before anyone subscribes is lost, later ones
 * arrive in order but not during `emit`, and nothing arrives after `onClose`.
 */
import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { EventService, ReviewProgressEvent } from './event_service';

test('events reach those who listen when they are sent, after the sender has gone on', async () => {
  await testWorld();
  const events = new EventService();
  const received: unknown[] = [];
  const [early, first, second] = ['1', '2', '3'].map((id) => new ReviewProgressEvent([id])) as [object, object, object];
  events.emit(early);
  events.stream.subscribe((event) => received.push(event));
  events.emit(first);
  events.emit(second);
  expect(received).toEqual([]);
  // One microtask turn is enough, since `asapScheduler` delivers in a microtask.
  await Promise.resolve();
  expect(received).toEqual([first, second]);

  events.onClose();
  events.emit(early);
  await Promise.resolve();
  expect(received).toEqual([first, second]);
});
