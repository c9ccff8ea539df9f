import { isRecord } from '../../shared/json';

/** The document that an operation is about, if any. */
export const documentIn = ([first]: readonly unknown[]) =>
  first instanceof Uint8Array ? first : isRecord(first) && first.pdf;

/** What is to be moved to another thread with these bytes, so that they aren't copied: their memory, if all of it is theirs. */
export function ownMemory(bytes: unknown): ArrayBuffer[] {
  if (!(bytes instanceof Uint8Array)) return [];
  const { buffer, byteLength } = bytes;
  return buffer instanceof ArrayBuffer && buffer.byteLength === byteLength ? [buffer] : [];
}
