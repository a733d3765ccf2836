import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { stop } from './setup.mjs';

/**
 * As somebody does who has just got this folder: "npm start", open the address that appears, end it. `end` gets the
 * number of the process and does that.
 */
async function tryStart(way, end) {
  const folder = mkdtempSync(join(tmpdir(), 'start-'));
  const application = spawn('npm', ['start'], {
    env: { ...process.env, PORT: '0', DATA_FOLDER: folder },
    stdio: ['ignore', 'pipe', 'inherit'],
    // Ctrl+C reaches a whole group of processes, and must not reach this one.
    detached: true,
  });

  const giveUp = (reason) => {
    try {
      process.kill(-application.pid, 'SIGKILL');
    } catch {
      // The group has ended; what still runs has left it.
    }
    stop(`"npm start" has failed: ${reason}`);
  };
  // Who interrupts this script means the application, too.
  const interrupt = () => {
    process.kill(-application.pid, 'SIGINT');
    process.kill(process.pid, 'SIGINT');
  };
  process.once('SIGINT', interrupt);

  let isOpened = false;
  // The first start installs the packages.
  let limit = setTimeout(giveUp, 10 * 60_000, 'there was no page after ten minutes.');
  // The output ends with the last process that holds it, so nothing is left behind then.
  for await (const line of createInterface(application.stdout)) {
    console.log(line);
    const address = line.match(/open (http\S+)/)?.[1];
    if (!address) continue;
    const answer = await fetch(address).catch((error) => error);
    if (!answer.ok) giveUp(`${address} gave no page, but ${answer.status ?? answer.cause}.`);
    isOpened = true;
    clearTimeout(limit);
    limit = setTimeout(giveUp, 10_000, `ten seconds after ${way} it was still running.`);
    end(application.pid);
  }
  clearTimeout(limit);
  process.off('SIGINT', interrupt);
  if (!isOpened) stop('"npm start" has failed: it ended before there was a page.');
  rmSync(folder, { recursive: true });
  console.log(`"npm start" showed the page and ended at ${way}.\n`);
}

await tryStart('Ctrl+C', (pid) => process.kill(-pid, 'SIGINT'));
// What a service manager sends reaches npm alone.
await tryStart('SIGTERM', (pid) => process.kill(pid, 'SIGTERM'));
