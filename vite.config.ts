import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defaultClientConditions, defineConfig, type Plugin } from 'vite';
import { buildDay } from './scripts/build_day.mjs';
import { synonymDatabase } from './scripts/build_synonyms.mjs';
import { contentSecurityPolicy } from './scripts/content_security_policy.mjs';
import { earlyParts } from './scripts/early_parts.mjs';
import { deploymentValues, startSettings } from './scripts/env_files.mjs';
import { fileGroups } from './scripts/file_groups.mjs';
import { offlineWorker } from './scripts/offline_worker.mjs';

const values = deploymentValues();
const backend = `http://127.0.0.1:${startSettings().PORT || 4173}`;

/** Without this preference the development server's application would talk to the production hosts. */
const localBackend: Plugin = {
  name: 'local-backend',
  apply: (_config, { command }) => command === 'serve' && !process.env.VITEST,
  transformIndexHtml: () => [
    { tag: 'meta', attrs: { name: 'preference:environment', content: 'development' }, injectTo: 'head' },
  ],
};

/** Whatever a developer's terminal says: else React would check itself, and nothing would open without a network. */
const forStudents: Plugin = {
  name: 'for-students',
  apply: 'build',
  config: () => {
    process.env.NODE_ENV = 'production';
  },
};

/** On a busy machine a newcomer would read how long each step took. */
const checks = { pluginTimings: false };

export default defineConfig({
  plugins: [
    forStudents,
    buildDay(),
    react(),
    synonymDatabase(),
    contentSecurityPolicy(values),
    offlineWorker(),
    earlyParts(),
    localBackend,
  ],
  // Vite's own reading of such files knows none that `.env` goes before.
  envDir: false,
  define: Object.fromEntries(
    Object.entries(values).map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)]),
  ),
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
    // RxJS would come as written for browsers without classes.
    conditions: ['es2015', ...defaultClientConditions],
  },
  publicDir: 'assets/public',
  // SQLite loads its own WebAssembly file relative to its module, which pre-bundling would break. The package for HEIC is
  // first met when such a photo comes, and bundling it then would load the page again.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm', 'heic-to'] },
  worker: { format: 'es', rolldownOptions: { checks } },
  // Older targets would have `light-dark()` rewritten to colours that ignore the theme's own choice. For Chrome alone,
  // `animation-timeline` would go into the `animation` shorthand, which Chrome then rejects. Safari brings the prefixes that
  // it needs, as for `user-select`.
  build: {
    target: 'es2023',
    cssTarget: ['chrome123', 'firefox128', 'safari17.5'],
    chunkSizeWarningLimit: 1300,
    rolldownOptions: { checks, output: { codeSplitting: { groups: fileGroups } } },
  },
  server: {
    host: '127.0.0.1',
    // `npm start` in another terminal answers these.
    proxy: {
      '/api': backend,
      '/documents': backend,
      '/socket.io': { target: backend, ws: true },
    },
  },
});
