import { readdirSync } from 'node:fs';
import { installChromium, installPackages, runOrExit } from './setup.mjs';

installPackages();
installChromium();
runOrExit('node_modules/.bin/vite', ['build', '--logLevel', 'warn']);
const wanted = process.argv.slice(2);
const files = readdirSync(new URL('../bench', import.meta.url))
  .filter((name) => name.endsWith('.bench.ts'))
  .sort();
for (const file of files) {
  if (wanted.length > 0 && !wanted.some((word) => file.includes(word))) continue;
  runOrExit('node_modules/.bin/tsx', [`bench/${file}`]);
}
