import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const { env } = process;
const onPath = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];
/** On Windows and macOS browsers lie where their installation puts them. */
const windowsFolders = [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].filter(Boolean);
const installed = {
  win32: ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'].flatMap((path) =>
    windowsFolders.map((folder) => join(folder, path)),
  ),
  darwin: ['Google Chrome', 'Microsoft Edge', 'Chromium'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
};

/** The browser that tests drive: CHROMIUM_PATH, or the first Chromium, Chrome or Edge found; null when there is none. */
export function findChromium() {
  const candidates = [
    env.CHROMIUM_PATH,
    ...(env.PATH ?? '').split(delimiter).flatMap((folder) => onPath.map((name) => join(folder, name))),
    ...(installed[process.platform] ?? []),
  ];
  for (const candidate of candidates) {
    if (!candidate) continue;
    try {
      accessSync(candidate, constants.X_OK);
      return candidate;
    } catch {
      // Not this one.
    }
  }
  return null;
}

/** Chromium refuses to start as root with its sandbox; for everybody else the sandbox stays on. */
export function chromiumArguments() {
  const quiet = [
    '--disable-gpu',
    '--disable-quic',
    '--no-first-run',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    // A microphone that keeps beeping, for whoever is allowed to use it.
    '--use-fake-device-for-media-stream',
  ];
  return process.getuid?.() === 0 ? [...quiet, '--no-sandbox'] : quiet;
}
