import { rewritePdf } from '../forms/rewritePdf';
import { embedThumbnails, removeThumbnails } from './pageThumbnails';
import type { Thumbnail } from './thumbnail';

/** For a finished file. */
export async function applyThumbnails(
  bytes: Uint8Array,
  mode: 'embed' | 'remove',
  images: readonly Thumbnail[] = [],
): Promise<Uint8Array> {
  const written = await rewritePdf(bytes, undefined, async doc =>
    mode === 'remove' ? removeThumbnails(doc) : embedThumbnails(doc, images),
  );
  return written.bytes;
}
