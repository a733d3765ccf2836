import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { startSettings } from '../scripts/env_files.mjs';
import { checkWritable, stop } from '../scripts/setup.mjs';
import { type Backend, createBackend } from './backend';
import { type ModelEndpoint, tryModel } from './model_endpoint';
import { Reserve } from './reserve';
import type { BackendSettings } from './settings';

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));
const settings = startSettings();
/** Some terminals take the blank before "&&" for a part of the value. */
const setting = (name: string) => settings[name]?.trim();

function modelFromSettings(): ModelEndpoint | undefined {
  const MODEL_BASE_URL = setting('MODEL_BASE_URL');
  const MODEL_API_KEY = setting('MODEL_API_KEY');
  const MODEL_NAME = setting('MODEL_NAME');
  const MODEL_VISION_NAME = setting('MODEL_VISION_NAME');
  if (!MODEL_BASE_URL) return undefined;
  const address = URL.canParse(MODEL_BASE_URL) ? new URL(MODEL_BASE_URL) : null;
  if (!address?.protocol.startsWith('http')) stop('MODEL_BASE_URL must begin with http:// or https://.');
  if (address.username || address.password) stop('MODEL_BASE_URL may hold no password; MODEL_API_KEY is for that.');
  if (/[^!-~]/.test(MODEL_API_KEY ?? '')) stop('MODEL_API_KEY holds a space, a line break or the like.');
  if (!MODEL_NAME) stop('MODEL_BASE_URL is set; name the model in MODEL_NAME too.');
  return {
    baseUrl: MODEL_BASE_URL,
    apiKey: MODEL_API_KEY,
    textModel: MODEL_NAME,
    visionModel: MODEL_VISION_NAME || MODEL_NAME,
  };
}

async function openBackend(changes: Partial<BackendSettings>): Promise<Backend> {
  try {
    return await createBackend(changes);
  } catch (error) {
    if ((error as Error).name !== 'SQLite3Error') throw error;
    if (new Reserve(changes.dataFile!).isDiskFull())
      stop(`The disk is full. Make some room beside ${changes.dataFile}.`);
    stop(
      `${changes.dataFile} is damaged or belongs to another user: ${(error as Error).message}.\n` +
        'Move it away, and a new one is made. Accounts and study rooms lie in it, but no notes.',
    );
  }
}

/** Listens on the wanted port or on the next free one. */
async function listen(backend: Backend, wanted: number): Promise<void> {
  for (let port = wanted; ; port++) {
    try {
      await backend.listen(port);
      if (port !== wanted) {
        console.log(`\nPort ${wanted} is taken. Notes belong to an address: those made there do not show here.`);
      }
      return;
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code === 'EADDRINUSE' && port < Math.min(wanted + 20, 65_535)) continue;
      if (code === 'EADDRINUSE') stop(`The ports from ${wanted} to ${port} are taken. Name another one in PORT.`);
      if (code === 'EACCES') stop(`This user may not listen on port ${port}. Name one above 1023 in PORT.`);
      stop(`HOST is no address of this machine: ${backend.settings.host} (${code}).`);
    }
  }
}

const port = Number(setting('PORT') || 4173);
if (!Number.isInteger(port) || port < 0 || port > 65_535) stop('PORT must be a number from 0 to 65535.');
if (!existsSync(inProject('dist/index.html'))) stop('The application is not built yet. Run "npm start".');

const model = modelFromSettings();
const dataFolder = resolve(setting('DATA_FOLDER') || inProject('.local'));
checkWritable(dataFolder);
const backend = await openBackend({
  host: setting('HOST') || '127.0.0.1',
  dataFile: join(dataFolder, 'backend.sqlite'),
  staticFolder: inProject('dist'),
  deliverCode: (phone, code) => console.log(`SMS code for ${phone.slice(0, 3)}****${phone.slice(7)}: ${code}`),
  model,
});
await listen(backend, port);
console.log(`
  The study companion is ready: open ${backend.url.replace('[::]', '127.0.0.1')}

  Sign in with a mobile number such as 13800138000; the SMS code appears here.
  Model: ${model ? `${model.textModel} (photos: ${model.visionModel})` : 'built-in practice tutor (for a real one set MODEL_BASE_URL, see README)'}
  Stop with Ctrl+C.
`);
if (model) {
  void tryModel(model).then((trouble) => {
    console.log(trouble ? `  The model gives no answer: ${trouble}.\n` : '  The model answers.\n');
  });
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    backend.close().finally(() => process.exit(0));
  });
}
