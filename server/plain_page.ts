import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { FastifyReply } from 'fastify';

// As the browser reads it, or its digest would be another one.
const style = readFileSync(new URL('documents/style.css', import.meta.url), 'utf8').replaceAll('\r\n', '\n');
const styleSource = `'sha256-${createHash('sha256').update(style).digest('base64')}'`;

/**
 * A page that needs nothing but its style. This stands within it: in the application's frame a page has no origin, and
 * may load no file from here.
 */
export function plainPage(reply: FastifyReply, title: string, content: string): string {
  reply
    .type('text/html; charset=utf-8')
    .header(
      'content-security-policy',
      `default-src 'none'; style-src ${styleSource}; form-action 'self'; base-uri 'none'`,
    );
  return `<!doctype html><html lang="zh-CN"><head><meta charset="utf-8">
    <meta name="viewport" content="width=device-width"><title>${title}</title>
    <style>${style}</style></head><body><h1>${title}</h1>${content}</body></html>`;
}
