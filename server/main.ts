import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { checkWritable, stop } from '../scripts/setup.mjs';
import { type Backend, createBackend } from './backend';
import type { ModelEndpoint } from './model_endpoint';

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

function modelFromEnvironment(): ModelEndpoint | undefined {
  const { MODEL_BASE_URL, MODEL_API_KEY, MODEL_NAME, MODEL_VISION_NAME } = process.env;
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

const port = Number(process.env.PORT || 4173);
if (!Number.isInteger(port) || port < 0 || port > 65_535) stop('PORT must be a number from 0 to 65535.');
if (!existsSync(inProject('dist/index.html'))) stop('The application is not built yet. Run "npm start".');

const model = modelFromEnvironment();
const dataFolder = resolve(process.env.DATA_FOLDER || inProject('.local'));
checkWritable(dataFolder);
const backend = await createBackend({
  host: process.env.HOST || '127.0.0.1',
  dataFile: join(dataFolder, 'backend.sqlite'),
  staticFolder: inProject('dist'),
  deliverCode: (phone, code) => console.log(`SMS code for ${phone.slice(0, 3)}****${phone.slice(7)}: ${code}`),
  model,
  testControls: false,
});
await listen(backend, port);
console.log(`
  The study companion is ready: open ${backend.url}

  Sign in with any mobile number; the SMS code appears here.
  Model: ${model ? `${model.textModel} (photos: ${model.visionModel})` : 'built-in practice tutor (see README to connect a real one)'}
  Stop with Ctrl+C.
`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => {
    backend.close().finally(() => process.exit(0));
  });
}
