import { installChromium, installPackages, runTool } from './setup.mjs';

installPackages();
installChromium();
runTool('tsc', ['--noEmit']);
runTool('biome', ['check', '--error-on-warnings']);
// The whole-application tests walk through the built application.
runTool('vite', ['build', '--logLevel', 'warn']);
runTool('vitest', ['run', ...process.argv.slice(2)]);
