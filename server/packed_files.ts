import { ReadStream } from 'node:fs';
import { buffer } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import type { FastifyInstance } from 'fastify';

const pack = promisify(brotliCompress);
const options = { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } };

/**
 * Compresses each file for the first phone that asks, and keeps it in memory for the others: a whole class opens the
 * application at once. Browsers ask for this form on a secure connection only; otherwise a file is packed each time.
 */
export function keepPacked(app: FastifyInstance, types: RegExp): void {
  const files = new Map<string, Promise<Buffer>>();
  app.addHook('onSend', async ({ headers }, reply, payload) => {
    const isWhole = payload instanceof ReadStream && reply.statusCode === 200;
    const isPacked = /\bbr\b/.test(`${headers['accept-encoding']}`) && types.test(`${reply.getHeader('content-type')}`);
    if (!isWhole || !isPacked) return payload;
    // A new build may write other content under the same name.
    const key = `${payload.path} ${reply.getHeader('etag')}`;
    let file = files.get(key);
    if (file) {
      payload.destroy();
    } else {
      file = buffer(payload).then((bytes) => pack(bytes, options));
      files.set(key, file);
      file.catch(() => files.delete(key));
    }
    const packed = await file;
    reply.headers({ 'content-encoding': 'br', vary: 'Origin, Accept-Encoding' });
    return packed;
  });
}
