import type { Thumbnail } from '../../thumbnails/thumbnail';
import { rebuildFile } from './rebuildFile';

/** Gives the pages of a finished file these small pictures, or takes away those that they have. */
export async function applyThumbnails(
  bytes: Uint8Array,
  mode: 'embed' | 'remove',
  images: readonly Thumbnail[] = [],
): Promise<Uint8Array> {
  const built = await rebuildFile(bytes, undefined, { thumbnails: mode, drawThumbnails: async () => [...images] });
  return built.bytes;
}
