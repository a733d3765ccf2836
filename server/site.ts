import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply } from 'fastify';
import { failure } from './replies';

// Without this preference the application talks to the production hosts.
const useThisBackend = '<meta name="preference:environment" content="development">';

/** For plain pages, which need nothing but their style. The application's page brings a policy of its own. */
export const plainPagePolicy = {
  'content-security-policy': "default-src 'none'; style-src 'self'; form-action 'self'; base-uri 'none'",
};

/** The document pages and, where a folder is given, the built application. */
export async function serveSite(app: FastifyInstance, folder: string | undefined): Promise<void> {
  await app.register(fastifyStatic, {
    root: fileURLToPath(new URL('documents', import.meta.url)),
    prefix: '/documents/',
    decorateReply: false,
    index: false,
    setHeaders: (reply) => reply.headers(plainPagePolicy),
  });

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
    await app.register(fastifyStatic, {
      root: folder,
      index: false,
      decorateReply: false,
      cacheControl: false,
      setHeaders: (reply, path) => {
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
