/*
 * Starts one backend over a temporary folder that looks like a built application, then asks it
 * over HTTP for pages, files, scripts, documents and cross-origin permission. All tests share the
 * backend and the folder. The compression test overwrites app.js, so whatever needs the long
 * script has to run before that.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Backend, createBackend } from './backend';
import { call } from './test_client';

let backend: Backend;
const folder = mkdtempSync(join(tmpdir(), 'site-'));

beforeAll(async () => {
  mkdirSync(join(folder, 'assets'));
  writeFileSync(join(folder, 'index.html'), '<html><head lang="zh"><script src="/app.js"></script></head></html>');
  // Eight characters between the last hyphen and the extension, in the assets folder: that is what
  // the server takes for a name that changes with its content. The icon has neither.
  writeFileSync(join(folder, 'assets/sqlite3-BzX4k_9d.wasm'), 'wasm');
  writeFileSync(join(folder, 'icon.svg'), '<svg/>');
  // The line has 27 characters with its line break, so the script has the 27,000 that are expected
  // below.
  writeFileSync(join(folder, 'app.js'), '// a script of some length\n'.repeat(1000));
  backend = await createBackend({ staticFolder: folder });
  await backend.listen();
});

afterAll(async () => {
  await backend.close();
  rmSync(folder, { recursive: true });
});

// The last path is no file. It reaches the index through the not-found handler, which has to
// ignore the query.
test.each(['/', '/index.html', '/note/42?from=list'])(
  '%s is the application, told to use this backend',
  async (path) => {
    const { text, headers } = await call(backend, path);
    expect(text).toMatch(/<head lang="zh"><meta name="preference:environment" content="development"><script src/);
    expect(headers.get('cache-control')).toBe('no-cache');
  },
);

test('files have their types and keep as long as their names promise', async () => {
  const wasm = await call(backend, '/assets/sqlite3-BzX4k_9d.wasm');
  expect(wasm.headers.get('content-type')).toBe('application/wasm');
  expect(wasm.headers.get('cache-control')).toContain('immutable');
  expect((await call(backend, '/icon.svg')).headers.get('cache-control')).toBe('no-cache');
  // None of these may fall back to the index: the first and the last have an extension, the second
  // is under /api/.
  for (const path of ['/missing.js', '/api/none', '/..%2f..%2fetc%2fpasswd.txt']) {
    expect(await call(backend, path)).toMatchObject({ status: 404, json: { success: false, code: 'NOT_FOUND' } });
  }
});

test('scripts travel compressed, each as it is now', async () => {
  const script = (encoding: string) => call(backend, '/app.js', { headers: { 'Accept-Encoding': encoding } });
  // The second "br" also tests an answer that might come from a copy kept since the first.
  for (const encoding of ['gzip', 'br', 'br']) {
    const { headers, text } = await script(encoding);
    expect(headers.get('content-encoding')).toBe(encoding);
    expect(text).toHaveLength(27_000);
  }
  writeFileSync(join(folder, 'app.js'), '// a new build\n');
  // A compressed copy kept by its path alone would still give the old 27,000 characters here.
  expect((await script('br')).text).toBe('// a new build\n');
});

test.each([
  ['terms-of-service', '用户服务协议'],
  ['privacy-policy', '隐私政策'],
  ['about', '关于我们'],
  ['help', '帮助中心'],
])('the document %s opens', async (name, title) => {
  expect((await call(backend, `/documents/${name}.html`)).text).toContain(`<h1>${title}</h1>`);
});

test('pages of this machine may call the interface, others may not', async () => {
  // Asks what a browser asks by itself before a page of another origin may send a PUT.
  const preflight = (origin: string) =>
    call(backend, '/api/user/profile', {
      method: 'OPTIONS',
      headers: { Origin: origin, 'Access-Control-Request-Method': 'PUT' },
    });
  const { status, headers } = await preflight('http://localhost:5173');
  expect([status, headers.get('access-control-allow-origin')]).toEqual([204, 'http://localhost:5173']);
  expect(headers.get('access-control-allow-methods')).toContain('PUT');
  expect(headers.get('access-control-allow-headers')).toMatch(/Authorization.*Cache-Control.*X-Request-ID/);
  // The real request needs the header as well, or the browser keeps the answer from the page. No
  // token is sent, since only the header matters here.
  const refused = await call(backend, '/api/user/me', { headers: { Origin: 'http://localhost:5173' } });
  expect(refused.headers.get('access-control-allow-origin')).toBe('http://localhost:5173');
  expect((await preflight('https://evil.example')).headers.get('access-control-allow-origin')).toBeNull();
});
