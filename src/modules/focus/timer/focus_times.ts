/*
 * Turns the milliseconds of a session into a short text and into the share that has passed,
 * cutting off fractions instead of rounding.
 */
import { formatTimeLeft, twoDigits } from '@/base/time_texts';

const second = 1000;
const minute = 60 * second;

/** "24:07", "1h05m", and "4h+" from five hours. */
export function formatTime(duration: number): string {
  const minutes = Math.trunc(duration / minute);
  const hours = Math.trunc(minutes / 60);
  if (hours > 4) return '4h+';
  if (hours > 0) return `${hours}h${twoDigits(minutes % 60)}m`;
  return formatTimeLeft(Math.trunc(duration / second));
}

/** From 0 to 1. */
export function progressOf(setDuration: number, remainingTime: number): number {
  const seconds = Math.trunc(setDuration / second);
  // A set duration below one second gives 0 instead of a division by zero.
  return seconds > 0 ? 1 - Math.trunc(remainingTime / second) / seconds : 0;
}
