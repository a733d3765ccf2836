import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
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

/** As `runTool`, on Node.js 24: where an older one runs, a package brings it along. */
export function runToolOnNode24(name, args) {
  if (Number.parseInt(process.versions.node, 10) >= 24) return runTool(name, args);
  const system = `${process.platform.replace('win32', 'win')}-${process.arch}`;
  // The package `node` only picks one of these by a script, and newer versions of npm run none.
  const program = system === 'darwin-arm64' ? `node-bin-${system}` : `node-${system}`;
  const status = run('npm', ['exec', '--yes', `--package=${program}@24`, '--', name, ...args], { shell });
  if (status !== 0) process.exit(status);
}

/** @returns {never} */
export function stop(message) {
  console.error(`\n${message}\n`);
  process.exit(1);
}

/** For a folder that is about to be written, or made. "sudo" leaves some behind that only it may write. */
export function checkWritable(folder) {
  let existing = resolve(fileURLToPath(root), folder);
  while (!existsSync(existing)) existing = dirname(existing);
  try {
    accessSync(existing, constants.W_OK);
  } catch {
    stop(
      `This user may not write to ${existing}. Make the folder yours, or start as the user who owns it.\n` +
        'If "sudo" was used here before, type: sudo chown -R "$USER" .',
    );
  }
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
  // Other npm commands leave the tools out, or remove them, where NODE_ENV says "production".
  const hasTools = existsSync(new URL('node_modules/vite', root));
  if (hasTools && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  checkWritable('node_modules');
  console.log('Installing packages …');
  // Only errors: some packages ask for a newer Node.js than is needed here, which would greet every newcomer.
  if (run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], { shell }) !== 0) {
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
