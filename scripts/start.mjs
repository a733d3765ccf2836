import { buildApplication, installPackages } from './setup.mjs';

// npm passes a SIGTERM to a shell that dies alone. This would go on, and the next start get another port.
const { ppid } = process;
if (process.env.npm_command) setInterval(() => process.ppid === ppid || process.kill(process.pid, 'SIGTERM'), 500);

await installPackages();
await buildApplication();
const { tsImport } = await import('tsx/esm/api');
await tsImport('../server/main.ts', import.meta.url);
