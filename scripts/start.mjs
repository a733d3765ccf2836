import { installPackages, runOrExit } from './setup.mjs';

installPackages();
runOrExit('node_modules/.bin/vite', ['build', '--logLevel', 'warn']);
runOrExit('node_modules/.bin/tsx', ['server/main.ts', ...process.argv.slice(2)]);
