import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defaultClientConditions, defineConfig, type Plugin } from 'vite';
import { synonymDatabase } from './scripts/build_synonyms.mjs';
import { contentSecurityPolicy } from './scripts/content_security_policy.mjs';
import { earlyParts } from './scripts/early_parts.mjs';
import { offlineWorker } from './scripts/offline_worker.mjs';

// Host names and other deployment values live in `.env`; a build without them would start against nothing.
if (!existsSync('.env') || readFileSync('.env', 'utf8').trim() === '') {
  throw new Error('The file ".env" with the deployment values is missing or empty.');
}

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

export default defineConfig({
  plugins: [
    forStudents,
    react(),
    synonymDatabase(),
    contentSecurityPolicy(),
    offlineWorker(),
    earlyParts(),
    localBackend,
  ],
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
    // RxJS would come as written for browsers without classes.
    conditions: ['es2015', ...defaultClientConditions],
  },
  publicDir: 'assets/public',
  // SQLite loads its own WebAssembly file relative to its module, which pre-bundling would break. The package for HEIC is
  // first met when such a photo comes, and bundling it then would load the page again.
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm', 'heic-to'] },
  worker: { format: 'es' },
  // Older targets would have `light-dark()` rewritten to colours that ignore the theme's own choice. For Chrome alone,
  // `animation-timeline` would go into the `animation` shorthand, which Chrome then rejects.
  build: { target: 'es2023', cssTarget: ['chrome123', 'firefox128'], chunkSizeWarningLimit: 1300 },
  server: {
    host: '127.0.0.1',
    // `npm start` in another terminal answers these.
    proxy: {
      '/api': 'http://127.0.0.1:4173',
      '/documents': 'http://127.0.0.1:4173',
      '/socket.io': { target: 'http://127.0.0.1:4173', ws: true },
    },
  },
});
