import { orderFromKept } from '../building/keptBuilders';
import { isPasswordError } from '../opening/describeLoadError';
import { startPdf } from '../opening/engine';

/** Fails for a file that shows nothing. One with a password may well be in order. */
export async function checkPdf(name: string, bytes: Uint8Array, signal: AbortSignal) {
  const order = { type: 'count', password: undefined } as const;
  if (await orderFromKept<number>([[name, bytes]], order, { signal }).catch(() => 0)) return;
  signal.throwIfAborted();
  // The engine reads damaged ones, and tells why it can't.
  const started = await startPdf(bytes, undefined, { shared: true, signal }).catch(error => {
    if (!isPasswordError(error)) throw error;
  });
  await started?.destroy();
}
