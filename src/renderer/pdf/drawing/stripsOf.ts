import type { Pixels } from '../../../core/viewer/pixels/pixels';
import { nextTask } from '../workers/nextTask';
import { contextOf } from './canvas';

/** The page reads so many in a few milliseconds. */
const STRIP_PIXELS = 1 << 18;

interface Strip {
  /** The first of its rows. */
  top: number;
  rows: number;
  pixels: Pixels;
}

/** A picture from its top down. The page answers between two strips: reading all at once would hold it up. */
export async function* stripsOf(canvas: HTMLCanvasElement): AsyncGenerator<Strip, void> {
  const { width, height } = canvas;
  const most = Math.max(1, Math.floor(STRIP_PIXELS / width));
  for (let top = 0; top < height; top += most) {
    await nextTask();
    const rows = Math.min(most, height - top);
    yield { top, rows, pixels: contextOf(canvas).getImageData(0, top, width, rows).data };
  }
}
