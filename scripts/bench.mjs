/*
 * Prepares packages, browser and build, then runs the benchmarks in order of name; words on the
 * command line select files whose names contain one of them.
 */
import { readdirSync } from 'node:fs';
import { buildApplication, installChromium, installPackages, runTool } from './setup.mjs';

await installPackages();
installChromium();
await buildApplication();
const wanted = process.argv.slice(2);
const files = readdirSync(new URL('../bench', import.meta.url))
  .filter((name) => name.endsWith('.bench.ts'))
  .sort();
for (const file of files) {
  if (wanted.length > 0 && !wanted.some((word) => file.includes(word))) continue;
  runTool('tsx', [`bench/${file}`]);
}
