import { installPackages, runTool } from './setup.mjs';

installPackages();
runTool('vite', ['build', '--logLevel', 'warn']);
runTool('tsx', ['server/main.ts', ...process.argv.slice(2)]);
