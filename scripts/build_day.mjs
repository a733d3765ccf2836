import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const sources = ['src', 'assets', 'index.html', 'package.json'];

/**
 * Tells the application since when this version can exist: a phone whose clock shows an earlier day is wrong. It is the day
 * of the last change, since another day in the same version would have every phone load it anew.
 */
export const buildDay = () => ({
  name: 'build-day',
  apply: 'build',
  config() {
    const day = lastChange();
    return day ? { define: { BUILD_DAY: JSON.stringify(day) } } : {};
  },
});

/** Null for a copy of the source without its history. */
function lastChange() {
  try {
    const cwd = fileURLToPath(new URL('..', import.meta.url));
    const options = { cwd, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] };
    const time = 1000 * Number(execFileSync('git', ['log', '-1', '--format=%ct', '--', ...sources], options));
    // Whoever made the change may have had a wrong clock, too.
    if (time <= 0 || time > Date.now()) return null;
    // Where the day begins last, the one before still lasted.
    return new Date(time - 12 * 3_600_000).toISOString().slice(0, 10);
  } catch {
    return null;
  }
}
