import { t } from '../../i18n';
import { orderFromKept } from '../building/keptBuilders';
import { isPasswordError } from '../opening/describeLoadError';
import { startPdf } from '../opening/engine';

/** Fails for a file that shows nothing. One with a password may well be in order, as may one that only the engine reads. */
export async function checkPdf(name: string, bytes: Uint8Array, signal: AbortSignal) {
  const pages = await orderFromKept<number>([[name, bytes]], { type: 'count', password: undefined }, { signal }).catch(
    error => {
      signal.throwIfAborted();
      return isPasswordError(error) ? 1 : countInEngine(bytes, signal);
    },
  );
  if (pages === 0) throw new Error(t('ce PDF n’a aucune page'));
}

async function countInEngine(bytes: Uint8Array, signal: AbortSignal) {
  const { pdf, destroy } = await startPdf(bytes, undefined, { shared: true, signal });
  const { numPages } = pdf;
  await destroy();
  return numPages;
}
