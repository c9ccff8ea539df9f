import type { ClipArtItem } from '../../../bridge/clipArt';
import { imageToPng } from '../../pdf/creation/images';
import { shrinkPicture } from '../../pdf/pictures/shrinkPicture';
import type { Platform } from '../../platform/platform';
import { TILE_PIXELS } from '../kit/lists/tilePictures';

type Reader = Pick<Platform['clipArt'], 'read'>;

/** The browser keeps them from one start to the next, for all tabs: photographs take a while. */
const kept = () => caches.open('clipart');

const addressOf = ({ category, name, size }: ClipArtItem) =>
  new URL(`/clipart/${[category, name, size].map(encodeURIComponent).join('/')}`, location.origin).href;

/** Small, for its tile, and made once. */
export async function drawClipArt(api: Reader, item: ClipArtItem, signal: AbortSignal): Promise<Blob> {
  const found = await kept()
    .then(cache => cache.match(addressOf(item)))
    .catch(() => undefined);
  if (found) return found.blob();
  const picture = await draw(api, item, signal);
  // What isn't packed has the same size when it has been changed. On a full disk it is made again next time.
  if (!/\.(bmp|tiff?)$/i.test(item.name)) {
    await kept()
      .then(cache => cache.put(addressOf(item), new Response(picture)))
      .catch(() => {});
  }
  return picture;
}

async function draw({ read }: Reader, { category, name }: ClipArtItem, signal: AbortSignal) {
  const bytes = await read(category, name, signal);
  const isTiff = /\.tiff?$/i.test(name);
  return shrinkPicture(isTiff ? await imageToPng({ name, bytes }, signal) : bytes, '', TILE_PIXELS, signal);
}

/** Nothing is kept of a picture that is no longer there. */
export async function forgetOthers(items: readonly ClipArtItem[]) {
  const present = new Set(items.map(addressOf));
  const cache = await kept();
  for (const request of await cache.keys()) if (!present.has(request.url)) await cache.delete(request);
}
