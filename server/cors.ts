import type { FastifyInstance } from 'fastify';

const requestHeaders = [
  'Authorization',
  'Content-Type',
  'Accept',
  'Cache-Control',
  'X-Request-ID',
  'Strict-Transport-Security',
  'X-Content-Type-Options',
  'X-Frame-Options',
  'X-XSS-Protection',
];

/** Lets the development server's pages and the phone's web view call the interface from their own address. */
export function allowLocalOrigins(app: FastifyInstance): void {
  app.addHook('onRequest', async (request, reply) => {
    const { origin } = request.headers;
    if (!origin) return;
    // Set for a refused origin too, because a cache must not hand that answer to another origin.
    reply.header('vary', 'Origin');
    if (!isLocal(origin, request.hostname)) return;
    reply.header('access-control-allow-origin', origin);
    reply.header('access-control-expose-headers', 'Retry-After');
    if (request.method !== 'OPTIONS') return;
    reply.header('access-control-allow-methods', 'GET, POST, PUT');
    reply.header('access-control-allow-headers', requestHeaders.join(', '));
    reply.header('access-control-max-age', '600');
    return reply.code(204).send();
  });
}

export function isLocal(origin: string, ownHost: string): boolean {
  if (!URL.canParse(origin)) return false;
  const { hostname } = new URL(origin);
  // `URL` keeps the brackets around an IPv6 host.
  return ['localhost', '127.0.0.1', '[::1]', ownHost].includes(hostname);
}
