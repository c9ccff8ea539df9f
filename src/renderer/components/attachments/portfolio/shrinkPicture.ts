import { t } from '../../../i18n';
import { callWorker } from '../../../pdf/workers/callWorker';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import { tooLarge } from './previewContents';
import type { Shrinker } from './shrinkWorker';

/** A picture file of a few kilobytes can have more pixels than the computer has room for. */
const MOST_PIXELS = 100_000_000;

/** A picture that the browser reads, upright; `mostPixels` is for its longer side. One that is too large is never unpacked. */
export async function shrinkPicture(
  bytes: Uint8Array,
  type: string,
  mostPixels: number,
  signal: AbortSignal,
): Promise<Blob> {
  const file = new Blob([bytes as Uint8Array<ArrayBuffer>], { type });
  await checkSize(file);
  signal.throwIfAborted();

  // Its end gives back the memory of the whole picture.
  const worker = new Worker(new URL('./shrinkWorker.ts', import.meta.url), { type: 'module' });
  const { call, end } = callWorker<Shrinker>(worker);
  try {
    return await unlessAborted(signal, call('shrink', file, mostPixels));
  } finally {
    end();
  }
}

/** The browser reads no more than the head of the file for it. */
async function checkSize(file: Blob) {
  const address = URL.createObjectURL(file);
  const image = new Image();
  try {
    await new Promise((loaded, failed) => {
      image.onload = loaded;
      image.onerror = () => failed(new Error(t('Image illisible')));
      image.src = address;
    });
  } finally {
    URL.revokeObjectURL(address);
  }
  if (image.naturalWidth * image.naturalHeight > MOST_PIXELS) throw tooLarge();
}
