/*
 * Serves the document pages in any case and, with a folder, the built application. Both index
 * addresses and the application's own page addresses get index.html from one function, which adds
 * a meta tag on the way; other files go through the static plugin. What matches no route ends in
 * the not-found handler, which chooses between that index and a JSON refusal.
 */
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply } from 'fastify';
import { plainPage } from './plain_page';
import { failure } from './replies';

// Without this preference the application talks to the production hosts.
const useThisBackend = '<meta name="preference:environment" content="development">';

const documents = {
  'terms-of-service': '用户服务协议',
  'privacy-policy': '隐私政策',
  about: '关于我们',
  help: '帮助中心',
};

/** The document pages and, where a folder is given, the built application. */
export async function serveSite(app: FastifyInstance, folder: string | undefined): Promise<void> {
  for (const [name, title] of Object.entries(documents)) {
    app.get(`/documents/${name}.html`, async (_request, reply) => {
      const content = await readFile(new URL(`documents/${name}.html`, import.meta.url), 'utf8');
      return plainPage(reply, title, content);
    });
  }

  // Reads the file anew each time, so a new build shows without a restart. The tag goes right
  // behind the opening head tag, ahead of the scripts in the head.
  const sendIndex = async (reply: FastifyReply) => {
    const html = await readFile(join(folder!, 'index.html'), 'utf8');
    return reply
      .type('text/html; charset=utf-8')
      .header('cache-control', 'no-cache')
      .send(html.replace(/<head[^>]*>/i, (head) => head + useThisBackend));
  };
  if (folder !== undefined) {
    app.get('/', (_request, reply) => sendIndex(reply));
    app.get('/index.html', (_request, reply) => sendIndex(reply));
    // The plugin must leave the index alone, or it would go out without the meta tag.
    await app.register(fastifyStatic, {
      root: folder,
      index: false,
      decorateReply: false,
      cacheControl: false,
      setHeaders: (reply, path) => {
        // "assets/sqlite3-BzX4k_9d.wasm" matches, "assets/app-main.js" doesn't: its last part has
        // four characters, not eight.
        const hashed = /[\\/]assets[\\/].*-[\w-]{8}\.\w+$/.test(path);
        reply.header('cache-control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache');
      },
    });
  }

  app.setNotFoundHandler((request, reply) => {
    const path = request.url.split('?')[0]!;
    // The application keeps its page names in the address; a reload asks for them here.
    const isPage = request.method === 'GET' && !path.startsWith('/api/') && extname(path) === '';
    if (folder !== undefined && isPage) return sendIndex(reply);
    return reply.code(404).send(failure('请求的资源不存在', { code: 'NOT_FOUND' }));
  });
}
