import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';

/** Holds the number of the process that is installing or building. */
const turn = new URL('../.at-work', import.meta.url);

/** One that was killed leaves its number behind. */
function processAtWork() {
  try {
    const number = Number.parseInt(readFileSync(turn, 'utf8'), 10);
    process.kill(number, 0);
    // Long after, another program may bear the number.
    return Date.now() - statSync(turn).mtimeMs < 15 * 60_000 ? number : null;
  } catch {
    return null;
  }
}

/** Two commands at once would take each other's files away: the second waits. */
export async function inTurn(work) {
  let isTold = false;
  // Of two that find nobody, the one that writes last is next.
  for (let number = processAtWork(); number !== process.pid; number = processAtWork()) {
    if (number === null) {
      // It may be another user's.
      rmSync(turn, { force: true });
      writeFileSync(turn, `${process.pid}`);
    } else if (!isTold) console.log('Another command is at work in this folder. This one goes on after it …');
    isTold = number !== null;
    await pause(100);
  }
  const free = () => rmSync(turn, { force: true });
  process.once('exit', free);
  await work();
  process.off('exit', free);
  free();
}
