import { isRecord } from '../../../shared/json';

/** For a worker that ends with its answer: all files in it go over without being copied. */
export function buffersIn(value: unknown): Set<ArrayBuffer> {
  if (value instanceof Uint8Array) return new Set([value.buffer as ArrayBuffer]);
  const inner = Array.isArray(value) ? value : isRecord(value) ? Object.values(value) : [];
  return new Set(inner.flatMap(entry => [...buffersIn(entry)]));
}
