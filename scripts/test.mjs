import { buildApplication, installChromium, installPackages, runTool } from './setup.mjs';

// Whatever a terminal says: React's tools for tests are left out of what it gives to students.
process.env.NODE_ENV = 'test';
await installPackages();
installChromium();
runTool('tsc', ['--noEmit']);
// The import directions follow the list of features.
await import('./write_biome_config.mjs');
runTool('biome', ['check', '--error-on-warnings']);
// What nothing uses is deleted.
runTool('knip', []);
// The whole-application tests walk through the built application.
await buildApplication();
runTool('vitest', ['run', ...process.argv.slice(2)]);
