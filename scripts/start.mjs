import { checkWritable, installPackages, runTool } from './setup.mjs';

const { ppid } = process;
installPackages();
// Where the build writes.
for (const folder of ['node_modules/.vite-temp', 'dist', 'dist/assets']) checkWritable(folder);
runTool('vite', ['build', '--logLevel', 'warn']);

// npm passes a SIGTERM to a shell that dies alone. The backend would go on, and the next one get another port.
if (process.env.npm_command) setInterval(() => process.ppid === ppid || process.kill(process.pid, 'SIGTERM'), 500);
const { tsImport } = await import('tsx/esm/api');
await tsImport('../server/main.ts', import.meta.url);
