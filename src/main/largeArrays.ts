/** In bytes. A smaller array is not worth a mapping of its own. */
const LARGE = 1 << 20;

/**
 * An array for bytes to come. Linux does not take the memory of ordinary large arrays back from a process that goes on;
 * that of a resizable buffer is mapped by itself. Everything in Node takes such an array, but not `fetch` as a body.
 */
export const reserveArray = (length: number) =>
  new Uint8Array(length < LARGE ? new ArrayBuffer(length) : new ArrayBuffer(length, { maxByteLength: length }));

/** Empties the large ones at once: the garbage collector comes only when the core has something to do again. */
export function freeArrays(arrays: readonly Uint8Array[]) {
  for (const { buffer } of arrays) if (buffer instanceof ArrayBuffer && buffer.resizable) buffer.resize(0);
}
