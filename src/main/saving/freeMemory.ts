import { MessageChannel } from 'node:worker_threads';

/**
 * Gives the memory of these arrays back at once. The garbage collector would come only when the core has something to
 * do again, which may take hours. Each array must have its memory for itself.
 */
export function freeMemory(arrays: readonly Uint8Array[]) {
  const { port1, port2 } = new MessageChannel();
  port2.close();
  // What is given to a closed port is gone.
  port1.postMessage(null, arrays.map(({ buffer }) => buffer) as ArrayBuffer[]);
  port1.close();
}
