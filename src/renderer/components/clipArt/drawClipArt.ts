import type { ClipArtItem } from '../../../bridge/clipArt';
import { imageToPng } from '../../pdf/creation/images';
import { shrinkPicture } from '../../pdf/pictures/shrinkPicture';
import type { Platform } from '../../platform/platform';
import { TILE_PIXELS } from '../kit/tilePictures';

/** Small, for its tile. */
export async function drawClipArt(
  { read }: Pick<Platform['clipArt'], 'read'>,
  { category, name }: ClipArtItem,
  signal: AbortSignal,
): Promise<Blob> {
  const bytes = await read(category, name, signal);
  const isTiff = /\.tiff?$/i.test(name);
  return shrinkPicture(isTiff ? await imageToPng({ name, bytes }, signal) : bytes, '', TILE_PIXELS, signal);
}
