import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { stop } from './setup.mjs';

// As somebody does who has just got this folder: "npm start", open the address that appears, Ctrl+C.
const application = spawn('npm', ['start'], {
  env: { ...process.env, PORT: '0' },
  stdio: ['ignore', 'pipe', 'inherit'],
  // Ctrl+C reaches a whole group of processes, and must not reach this one.
  detached: true,
});

function giveUp(reason) {
  try {
    process.kill(-application.pid, 'SIGKILL');
  } catch {
    // The group has ended; what still runs has left it.
  }
  stop(`"npm start" has failed: ${reason}`);
}
// Who interrupts this script means the application, too.
process.once('SIGINT', () => {
  process.kill(-application.pid, 'SIGINT');
  process.kill(process.pid, 'SIGINT');
});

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
  limit = setTimeout(giveUp, 10_000, 'ten seconds after Ctrl+C it was still running.');
  process.kill(-application.pid, 'SIGINT');
}
clearTimeout(limit);
if (!isOpened) stop('"npm start" has failed: it ended before there was a page.');
console.log('"npm start" showed the page and ended at Ctrl+C.\n');
