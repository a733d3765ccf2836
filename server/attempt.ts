import { log } from '@/base/log';

/** For steps whose failure nobody awaits, such as those of timers: it costs only this step, never the whole backend. */
export function attempt(failure: string, step: () => void): void {
  try {
    step();
  } catch (error) {
    log(failure, error);
  }
}
