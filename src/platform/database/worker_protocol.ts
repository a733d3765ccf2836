import type { SqliteHost } from './sqlite_host';

/** One call of the host's interface and its answer, matched by their number. */
export type WorkerRequest = {
  [Method in keyof SqliteHost]: [number: number, method: Method, args: Parameters<SqliteHost[Method]>];
}[keyof SqliteHost];

export type WorkerAnswer = [number: number, result: unknown, failure?: { message: string; code: number | null }];
