import { fileURLToPath } from 'node:url';
import { normalizePath } from 'vite';

const idOf = (path) => normalizePath(fileURLToPath(new URL(path, import.meta.url)));
const modules = new Map();

/** Whether the module comes together with this one. */
function comesWith(entry, id, build) {
  if (!modules.has(entry)) {
    const found = new Set([entry]);
    for (const module of found) for (const next of build.getModuleInfo(module)?.importedIds ?? []) found.add(next);
    modules.set(entry, found);
  }
  return modules.get(entry).has(id);
}

const start = idOf('../src/app/start.ts');
const main = idOf('../src/app/main.tsx');

/**
 * Each icon would be a file of its own, and a page would wait for dozens of them over a slow line. As soon as there is one
 * group, what the first page loads must be one, too, or it would fall into a hundred files. What says that it doesn't come
 * must be there without it.
 */
export const fileGroups = [
  { name: (id, build) => (id !== start && comesWith(start, id, build) ? 'start' : null), priority: 2 },
  { name: (id, build) => (comesWith(main, id, build) ? 'main' : null), priority: 1 },
  { name: 'icons', test: /icons-material/ },
];
