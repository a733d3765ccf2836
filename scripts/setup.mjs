import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { accessSync, constants, existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { constants as osConstants } from 'node:os';
import { dirname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findChromium } from './chromium.mjs';
import { inTurn } from './in_turn.mjs';

const root = new URL('..', import.meta.url);
const stamp = new URL('node_modules/.installed', root);

function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) throw error;
  return status ?? 1;
}

/**
 * As `run`, for what has to end at once with this process. After Ctrl+C npm would go on for up to half a minute, a build for
 * seconds, and spoil the next attempt, which clears up by itself.
 */
async function runBriefly(command, args, options = {}) {
  const program = spawn(command, args, { cwd: root, stdio: 'inherit', ...options });
  const endings = ['SIGINT', 'SIGTERM', 'SIGHUP'];
  let ending;
  const interrupt = (signal) => {
    ending = signal;
    program.kill('SIGKILL');
  };
  for (const signal of endings) process.on(signal, interrupt);
  const [status, signal] = await once(program, 'exit');
  for (const signal of endings) process.off(signal, interrupt);
  if (ending) process.exit(128 + osConstants.signals[ending]);
  if (signal) stop(`The system has ended this by ${signal}. It may have too little memory left.`);
  return status;
}

/** Command and words that start npm. Its own script, known where npm has started this one, needs no shell on Windows. */
function npm(args) {
  const { npm_execpath: script = '' } = process.env;
  if (/npm-cli\.js$/.test(script)) return [process.execPath, [script, ...args]];
  return ['npm', args, { shell: process.platform === 'win32' }];
}

/** Tools that don't bear the name of their package. */
const packages = { biome: '@biomejs/biome', cap: '@capacitor/cli', tsc: 'typescript' };

function scriptOf(tool) {
  const folder = new URL(`node_modules/${packages[tool] ?? tool}/`, root);
  const { bin } = JSON.parse(readFileSync(new URL('package.json', folder), 'utf8'));
  return fileURLToPath(new URL(typeof bin === 'string' ? bin : bin[tool], folder));
}

/** Runs a tool that came with the packages, on this same Node.js; a failure ends this process too. */
export function runTool(name, args) {
  const status = run(process.execPath, [scriptOf(name), ...args]);
  if (status !== 0) process.exit(status);
}

/** As `runTool`, on Node.js 24: where an older one runs, a package brings it along. */
export function runToolOnNode24(name, args) {
  if (Number.parseInt(process.versions.node, 10) >= 24) return runTool(name, args);
  const system = `${process.platform.replace('win32', 'win')}-${process.arch}`;
  // The package `node` only picks one of these by a script, and newer versions of npm run none.
  const program = system === 'darwin-arm64' ? `node-bin-${system}` : `node-${system}`;
  const status = run(...npm(['exec', '--yes', `--package=${program}@24`, '--', name, ...args]));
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
  if (!statSync(existing).isDirectory()) stop(`${existing} is a file, but a folder is needed there.`);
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
export async function installPackages() {
  const folder = fileURLToPath(root);
  const [sign] = folder.match(/[#?*]/) ?? [];
  if (sign) stop(`The path ${folder} holds a "${sign}", which the build can't read. Rename that folder.`);
  const lock = readFileSync(new URL('package-lock.json', root));
  // Some packages are made for one system, one processor or one Node.js.
  const wanted = [
    createHash('sha256').update(lock).digest('hex'),
    process.platform,
    process.arch,
    process.versions.modules,
  ].join(' ');
  // Other npm commands leave the tools out, or remove them, where NODE_ENV says "production".
  const isInstalled = () =>
    existsSync(new URL('node_modules/vite', root)) && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted;
  if (isInstalled()) return;
  for (const folder of ['.', 'node_modules']) checkWritable(folder);
  await inTurn(async () => {
    if (isInstalled()) return;
    console.log('Installing packages …');
    rmSync(stamp, { force: true });
    // Only errors: some packages ask for a newer Node.js than is needed here, which would greet every newcomer.
    const [command, args, options] = npm(['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']);
    const status = await runBriefly(command, args, options);
    if (status !== 0) stop('The packages could not be installed. What stands above says why.');
    checkRoom();
    writeFileSync(stamp, wanted);
  });
}

/** On a full disk npm leaves files empty and reports a success. What is left then is less than its largest file. */
function checkRoom() {
  try {
    writeFileSync(stamp, Buffer.alloc(100 * 2 ** 20));
  } catch (error) {
    rmSync(stamp, { force: true });
    stop(`The packages are incomplete, since the disk is full (${error.code}). They need about 1.5 GB.`);
  }
}

/** Writes the application to `dist/`. */
export async function buildApplication() {
  for (const folder of ['.', 'node_modules/.vite-temp', 'dist', 'dist/assets']) checkWritable(folder);
  await inTurn(async () => {
    const status = await runBriefly(process.execPath, [scriptOf('vite'), 'build', '--logLevel', 'warn']);
    if (status !== 0) process.exit(status);
  });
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
      'The tests need Chromium, Chrome or Edge. Install one (Debian and Ubuntu: "sudo apt install chromium") ' +
        'or name an installed one in the variable CHROMIUM_PATH.',
    );
  }
}
