import { existsSync, readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import { stop } from './setup.mjs';

/** Windows' editor likes to add the second ending. */
const ownFiles = ['.env', '.env.txt'];

/** A byte order mark, or the two bytes for each character that PowerShell writes, would hide what stands there. */
function readFile(name) {
  const path = new URL(`../${name}`, import.meta.url);
  if (!existsSync(path)) return {};
  const bytes = readFileSync(path);
  const encoding = bytes[0] === 0xff && bytes[1] === 0xfe ? 'utf-16le' : 'utf-8';
  return parseEnv(new TextDecoder(encoding).decode(bytes));
}

/** What `npm start` is told by the environment or, where that says nothing, by this machine's own `.env`. */
export function startSettings() {
  return Object.assign({}, ...ownFiles.map(readFile), process.env);
}

const isAddress = /^VITE_(API|STUDY|UPDATE|FILES)_|^VITE_(DOCUMENT_SITE|DOWNLOAD_PAGE|CUSTOMER_SERVICE)$/;

/**
 * What is built into the page: the repository's `deployment.env`, changed by the settings above. Only names that begin with
 * "VITE_" get there, so the key of a model never does.
 */
export function deploymentValues() {
  const common = readFile('deployment.env');
  if (Object.keys(common).length === 0)
    stop('The file "deployment.env" is missing or empty. It belongs to this folder.');
  const alien = Object.keys(common).find((name) => !name.startsWith('VITE_'));
  if (alien !== undefined) {
    // After a merge that is not finished, what git has written there counts as a part of the name.
    stop(
      `The file "deployment.env" holds "${alien.split('\n')[0]}", but git hands it on to everybody.\n` +
        'Only names that begin with "VITE_" may stand there. Move all others, such as the key of a model, to ".env".',
    );
  }
  const values = Object.entries({ ...common, ...startSettings() }).filter(([name]) => name.startsWith('VITE_'));
  for (const [name, value] of values) {
    if (!isAddress.test(name) || value === '') continue;
    if (!/^https?:\/\/./.test(value) || !URL.canParse(value))
      stop(`${name} must begin with https://, but is "${value}".`);
  }
  return Object.fromEntries(values);
}
