import { installChromium, installPackages, runTool } from './setup.mjs';

installPackages();
installChromium();
runTool('tsc', ['--noEmit']);
// The import directions follow the list of features.
await import('./write_biome_config.mjs');
runTool('biome', ['check', '--error-on-warnings']);
// The whole-application tests walk through the built application.
runTool('vite', ['build', '--logLevel', 'warn']);
runTool('vitest', ['run', ...process.argv.slice(2)]);
