/*
 * Runs requested host methods in a worker and answers under the number of the request, since calls
 * may overlap and finish in another order.
 */
import { DatabaseError } from './database';
import { PoolHost } from './pool_host';
import type { WorkerAnswer, WorkerRequest } from './worker_protocol';

const host = new PoolHost();
const answer = (message: WorkerAnswer) => postMessage(message);

addEventListener('message', async ({ data: [number, method, args] }: MessageEvent<WorkerRequest>) => {
  try {
    const call = host[method] as (...args: unknown[]) => Promise<unknown>;
    answer([number, await call.apply(host, args)]);
  } catch (failure) {
    const error = host.explain(failure);
    const message = error instanceof Error ? error.message : String(error);
    // Message and code travel as plain values; a null code marks other errors.
    answer([number, undefined, { message, code: error instanceof DatabaseError ? error.code : null }]);
  }
});
