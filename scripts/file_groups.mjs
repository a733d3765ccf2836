import { fileURLToPath } from 'node:url';

const main = fileURLToPath(new URL('../src/app/main.tsx', import.meta.url));
const firstModules = new Set();

/** Whether a module loads with the first page. */
function isInMain(id, build) {
  if (firstModules.size === 0) {
    const pending = [main];
    for (const id of pending) {
      if (firstModules.has(id)) continue;
      firstModules.add(id);
      pending.push(...(build.getModuleInfo(id)?.importedIds ?? []));
    }
  }
  return firstModules.has(id);
}

/**
 * Each icon would be a file of its own, and a page would wait for dozens of them over a slow line. As soon as there is one
 * group, what the first page loads must be one, too, or it would fall into a hundred files.
 */
export const fileGroups = [
  { name: (id, build) => (isInMain(id, build) ? 'main' : null), priority: 1 },
  { name: 'icons', test: /icons-material/ },
];
