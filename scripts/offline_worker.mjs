import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';

const source = new URL('offline_worker.js', import.meta.url);

/**
 * What few students ever need, or a browser never takes, is loaded when it is used. Of a font only its pictures of signs:
 * scripts and styles that others import belong to the application, whatever their names.
 */
const isLeftOut = (path) =>
  /noto-serif.*\.woff2$|KaTeX_.*\.(?:ttf|woff)$|\/certificates\/|remote_voice_engine|heic-to|\.html$|offline_worker/.test(
    path,
  );

/** Without a network a page opens only with all that its scripts load by themselves. */
function checkWhole(bundle) {
  for (const { fileName, imports = [], viteMetadata } of Object.values(bundle)) {
    const missing = [...imports, ...(viteMetadata?.importedCss ?? [])].filter(isLeftOut);
    if (missing.length === 0 || isLeftOut(fileName)) continue;
    throw new Error(`${fileName} is kept for the time without a network, but what it loads is not: ${missing}`);
  }
}

/** Writes the worker that keeps the application for the time without a network, with the list of its files. */
export function offlineWorker() {
  let config;
  return {
    name: 'offline-worker',
    apply: 'build',
    enforce: 'post',
    configResolved: (resolved) => {
      config = resolved;
    },
    generateBundle(_options, bundle) {
      const page = bundle['index.html'];
      // The benches build single views, which nobody opens without a network.
      if (!page) return;
      checkWhole(bundle);
      const built = Object.values(bundle).map((file) => [file.fileName, file.code ?? file.source]);
      const copied = filesIn(config.publicDir).map((path) => [path, readFileSync(join(config.publicDir, path))]);
      const files = [...built, ...copied].filter(([path]) => !isLeftOut(path)).sort(([a], [b]) => (a < b ? -1 : 1));
      // The page, with the hosts that it may talk to, and the worker's own rules belong to the version, too.
      const content = [...files, ['', page.source], ['', readFileSync(source)]];
      const digest = content.reduce((hash, [path, text]) => hash.update(path).update(text), createHash('sha256'));
      const constants = {
        version: digest.digest('hex').slice(0, 16),
        files: files.map(([path]) => `/${path}`),
        size: files.reduce((sum, [, content]) => sum + Buffer.byteLength(content), 0),
      };
      const lines = Object.entries(constants).map(([name, value]) => `const ${name} = ${JSON.stringify(value)};\n`);
      this.emitFile({
        type: 'asset',
        fileName: 'offline_worker.js',
        source: lines.join('') + readFileSync(source, 'utf8'),
      });
    },
  };
}

function filesIn(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).split(sep).join('/'));
}
