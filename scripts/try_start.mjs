import { execFileSync, spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { stop } from './setup.mjs';

const temporary = mkdtempSync(join(tmpdir(), 'start-'));

/**
 * As somebody does who has just got this folder: "npm start", open the address that appears, end it. `end` gets the
 * number of the process and does that.
 */
async function tryStart(way, end, { folder = '.', settings }) {
  const application = spawn('npm', ['start'], {
    cwd: folder,
    env: { ...process.env, ...settings },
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
    // For 0 the system chooses one far above the usual ones.
    if (new URL(address).port < 10_000) giveUp('it did not heed the setting PORT.');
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
  console.log(`"npm start" showed the page and ended at ${way}.\n`);
}

/** What is committed, as somebody on Windows may have it: with its line ends, in a folder named as students name theirs. */
function cloneForWindows() {
  const folder = join(temporary, '学习 app 1');
  // Whoever owns the folder that this script lies in.
  const config = join(temporary, 'gitconfig');
  writeFileSync(config, '[safe]\n\tdirectory = *\n');
  const git = (...words) => execFileSync('git', words, { env: { ...process.env, GIT_CONFIG_GLOBAL: config } });
  git('clone', '--quiet', '--no-checkout', '.', folder);
  // Goes before the file in the repository, which asks for our own line ends on Windows, too.
  writeFileSync(join(folder, '.git/info/attributes'), '* text=auto eol=crlf\n');
  git('-C', folder, 'checkout', '--quiet');
  return folder;
}

const settings = { PORT: '0', DATA_FOLDER: temporary };
await tryStart('Ctrl+C', (pid) => process.kill(-pid, 'SIGINT'), { settings });

const folder = cloneForWindows();
const lines = Object.entries({ ...settings, MODEL_API_KEY: 'key-of-a-model' }).map(
  ([name, value]) => `${name}=${value}`,
);
writeFileSync(join(folder, '.env'), lines.join('\r\n'));
// What a service manager sends reaches npm alone.
const endNpm = (pid) => process.kill(pid, 'SIGTERM');
await tryStart('SIGTERM', endNpm, { folder, settings: { PORT: undefined, DATA_FOLDER: undefined } });
for (const file of readdirSync(join(folder, 'dist'), { recursive: true, withFileTypes: true })) {
  if (!file.isFile() || !readFileSync(join(file.parentPath, file.name)).includes('key-of-a-model')) continue;
  stop(`${file.name} gives the key of the model to everybody.`);
}
rmSync(temporary, { recursive: true });
