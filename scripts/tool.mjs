// Runs one of the installed tools: "node scripts/run.cjs tool biome check".
import { installPackages, runTool } from './setup.mjs';

await installPackages();
const [name, ...args] = process.argv.slice(2);
runTool(name, args);
