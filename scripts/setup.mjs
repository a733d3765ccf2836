import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium } from './chromium.mjs';

const root = new URL('..', import.meta.url);
const stamp = new URL('node_modules/.installed', root);
/** On Windows the tools are command files, which only its shell runs. */
const shell = process.platform === 'win32';

function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) throw error;
  return status ?? 1;
}

/** Runs a tool that came with the packages; a failure ends this process too. */
export function runTool(name, args) {
  const status = run(join('node_modules', '.bin', name), args, { shell });
  if (status !== 0) process.exit(status);
}

export function stop(message) {
  console.error(`\n${message}\n`);
  process.exit(1);
}

/** Installs the packages of the lock file, unless exactly these are installed already. */
export function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`Node.js 20.19 or newer is needed; this is ${process.versions.node}. Install it from https://nodejs.org`);
  }
  const wanted = createHash('sha256')
    .update(readFileSync(new URL('package-lock.json', root)))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing packages …');
  // Only errors: the SQLite package asks for a newer Node.js than it needs, which would greet every newcomer.
  if (run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { shell }) !== 0) {
    stop('The packages could not be installed. Check the network connection, then run the command again.');
  }
  writeFileSync(stamp, wanted);
}

/** Tests run in a real Chromium. Where the system's package tool may be used, it is installed. */
export function installChromium() {
  if (findChromium()) return;
  if (process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …');
    run('apt-get', ['update', '-qq']);
    run('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-noto-cjk'], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  }
  if (!findChromium()) {
    stop(
      'The tests need Chromium. Install it (Debian and Ubuntu: "sudo apt install chromium") ' +
        'or name an installed one in the variable CHROMIUM_PATH.',
    );
  }
}
