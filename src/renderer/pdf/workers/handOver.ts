import { isRecord } from '../../../shared/json';

const given = new WeakMap<object, Transferable[]>();

/**
 * For what is asked of a worker, or answered by it: all data and pictures in it go over without being copied, and are gone
 * here. `within` is the part of a large value that has them.
 */
export function handOver<Value>(value: Value, within: unknown = value): Value {
  if (value instanceof Object) given.set(value, [...buffersIn(within)]);
  return value;
}

function buffersIn(value: unknown): Set<Transferable> {
  if (ArrayBuffer.isView(value)) return new Set([value.buffer as ArrayBuffer]);
  if (globalThis.ImageBitmap && value instanceof ImageBitmap) return new Set([value]);
  const inner = Array.isArray(value) ? value : isRecord(value) ? Object.values(value) : [];
  return new Set(inner.flatMap(entry => [...buffersIn(entry)]));
}

/** What goes over with these values. */
export const handedOver = (values: readonly unknown[]) => [
  ...new Set(values.flatMap(value => (value instanceof Object && given.get(value)) || [])),
];
