/*
 * Awaits the installation before building: if it rejects, no build begins.
 */
import { buildApplication, installPackages } from './setup.mjs';

await installPackages();
await buildApplication();
console.log('The application lies in "dist".');
