import { giveWay } from '../../../pdf/drawing/inTurn';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import { queued } from './queued';

/** The longer side of a picture, in pixels. */
export const TILE_PIXELS = 160;
const PATIENCE_MS = 10_000;

/** The addresses of the pictures. They last as long as the window. */
const pictures = new Map<string, string>();

export const keptPicture = (key: string) => pictures.get(key);

/**
 * Two are made at a time, in the order in which they were asked for. One that `signal` ends before its turn is not begun;
 * what has begun is finished, or nothing would ever be while one scrolls. Null for one that can't be drawn now.
 */
export const tilePicture = (
  key: string,
  draw: (signal: AbortSignal) => Promise<Blob>,
  signal: AbortSignal,
): Promise<string | null> =>
  queued(signal, async () => {
    const kept = keptPicture(key);
    if (kept !== undefined) return kept;
    const patience = AbortSignal.timeout(PATIENCE_MS);
    const drawNow = async () => {
      await giveWay();
      patience.throwIfAborted();
      return draw(patience);
    };
    const picture = await unlessAborted(patience, drawNow()).catch(() => null);
    if (!picture) return null;
    const address = URL.createObjectURL(picture);
    pictures.set(key, address);
    return address;
  });
