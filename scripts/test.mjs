import { installChromium, installPackages, runOrExit } from './setup.mjs';

installPackages();
installChromium();
const bin = (name) => `node_modules/.bin/${name}`;
runOrExit(bin('tsc'), ['--noEmit']);
runOrExit(bin('biome'), ['check', '--error-on-warnings']);
// The whole-application tests walk through the built application.
runOrExit(bin('vite'), ['build', '--logLevel', 'warn']);
runOrExit(bin('vitest'), ['run', ...process.argv.slice(2)]);
