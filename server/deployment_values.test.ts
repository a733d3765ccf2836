/*
 * Runs `deploymentValues` in a Node process of its own for each `deployment.env`, so that a
 * refusal can be checked by its exit status and printed text. The scripts are copied to a
 * temporary folder, where `read` overwrites the file each time, and the project's own settings
 * stay untouched.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';

let folder: string;

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  cpSync(fileURLToPath(new URL('../scripts', import.meta.url)), join(folder, 'scripts'), { recursive: true });
});
afterAll(() => rmSync(folder, { recursive: true }));

/** What a build with this `deployment.env` says, and how it ends. */
function read(text: string) {
  writeFileSync(join(folder, 'deployment.env'), text);
  const script = `import { deploymentValues } from './scripts/env_files.mjs'; console.log(deploymentValues().VITE_NAME);`;
  // Code given with `--eval` resolves its relative import from `cwd`, and the empty environment
  // keeps the variables of the test run out.
  const { status, stdout, stderr } = spawnSync(process.execPath, ['--input-type=module', '--eval', script], {
    cwd: folder,
    env: {},
    encoding: 'utf8',
  });
  // Both outputs are joined, so a secret printed on either one is found.
  return { status, text: stdout + stderr };
}

test.each([
  ['MODEL_API_KEY', 'VITE_NAME=a\nMODEL_API_KEY=secret'],
  ['PORT', '# This machine\nexport PORT = "secret"\nVITE_NAME=a'],
  ['<<<<<<< Updated upstream', '<<<<<<< Updated upstream\nVITE_NAME=a\n=======\nMODEL_API_KEY=secret\n>>>>>>> Stashed'],
])('what belongs to one machine ends the start, and is named without its value: %s', (name, file) => {
  const { status, text } = read(file);
  expect(status).toBe(1);
  expect(text).toContain(`"${name}"`);
  expect(text).toContain('".env"');
  expect(text).not.toContain('secret');
});

test('what is meant for everybody goes into the page', () => {
  expect(read('VITE_NAME=a')).toEqual({ status: 0, text: 'a\n' });
});
