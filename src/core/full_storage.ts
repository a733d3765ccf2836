import { isStorageFull, reasonOf } from '@/base/log';
import { navigator } from './navigator';

/**
 * Tells the student of a full phone where whoever wanted to store something learns only that it failed. Hundreds of
 * writes may fail at once, so one notice stands for all.
 */
export function tellOfFullStorage(error: unknown): void {
  if (isStorageFull(error)) navigator.snackbar('提示', reasonOf(error), { tone: 'error', once: true });
}
