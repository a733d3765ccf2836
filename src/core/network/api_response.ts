/*
 * Brings a backend answer into one shape that callers judge by `success`. `fromResponse` lifts the
 * fields out of an object body and takes any other body as the data itself; `success` and `error`
 * build outcomes by hand, and the constructor turns what is left out into null.
 */
import { optional, readText, type ValueMap } from '@/models/map_values';
import type { HttpResponse } from './http_client';

/** The outcome of a backend call. */
export class ApiResponse<T = unknown> {
  readonly success: boolean;
  readonly message: string | null;
  readonly data: T | null;
  /** The reason of a failure, in Chinese. */
  readonly error: string | null;

  constructor(fields: { success: boolean; message?: string | null; data?: T | null; error?: string | null }) {
    this.success = fields.success;
    this.message = fields.message ?? null;
    this.data = fields.data ?? null;
    this.error = fields.error ?? null;
  }

  static success<T>(data: T, message?: string | null): ApiResponse<T> {
    return new ApiResponse({ success: true, data, message });
  }

  static error(reason: string): ApiResponse<never> {
    return new ApiResponse<never>({ success: false, error: reason });
  }

  /** Throws on an envelope whose values are of the wrong kind. */
  static fromResponse({ status, data }: HttpResponse): ApiResponse {
    // Here the status decides, and just 200 will do: an empty body with 204 gives `success` false,
    // though `sendRequest` lets 204 through.
    if (!isObject(data)) return new ApiResponse({ success: status === 200, data });
    // An envelope without the flag, or with null there, counts as a failure whatever the status.
    const success = data.success ?? false;
    if (typeof success !== 'boolean') throw new TypeError('"success" must be a boolean');
    return new ApiResponse({
      success,
      message: optional(data, 'message', readText),
      data: data.data,
      error: optional(data, 'error', readText),
    });
  }
}

export const isObject = (value: unknown): value is ValueMap =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
