import { t } from '../../i18n';
import { orderFromKept } from '../building/keptBuilders';
import { isPasswordError } from '../opening/describeLoadError';
import { startPdf } from '../opening/engine';

/** Fails for a file that shows nothing. Gives how many pages it has, or 0 where only its password tells. */
export async function checkPdf(
  { name, bytes, password }: { name: string; bytes: Uint8Array; password?: string | undefined },
  signal: AbortSignal,
): Promise<number> {
  const count = await orderFromKept<number>([[name, bytes]], { type: 'count', password }, { signal }).catch(() => 0);
  if (count) return count;
  signal.throwIfAborted();
  try {
    // The engine reads damaged ones, and tells why it can't.
    const { pdf, destroy } = await startPdf(bytes, password, { shared: true, signal });
    const { numPages } = pdf;
    await destroy();
    if (numPages) return numPages;
  } catch (error) {
    if (!isPasswordError(error)) throw error;
    return 0;
  }
  throw new Error(t('ce PDF ne contient aucune page'));
}
