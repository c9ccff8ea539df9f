import type { GrayImage } from '../../ocr/picture/grayImage';
import { shadeAt } from '../../ocr/picture/ink';

/** Below the shade of the paper: a thin line is pale once it is straightened. Rough paper needs more. */
const LEAST_CONTRAST = 25;
const GRAIN = 6;

/**
 * A scan in pure black and white, smaller by a whole factor. Its lines stay whole: a pixel is black as soon as one of
 * those that it stands for is.
 */
export function scannedInk({ width, height, data }: GrayImage, factor: number): GrayImage {
  const counts = new Uint32Array(256);
  for (const shade of data) counts[shade] = (counts[shade] as number) + 1;
  const paper = shadeAt(counts, data.length / 2);
  const grain = paper - shadeAt(counts, data.length / 4);
  const threshold = paper - Math.max(LEAST_CONTRAST, GRAIN * grain);

  const size = { width: Math.ceil(width / factor), height: Math.ceil(height / factor) };
  const ink = new Uint8Array(size.width * size.height).fill(255);
  for (let y = 0, at = 0; y < height; y++) {
    const row = Math.floor(y / factor) * size.width;
    for (let x = 0; x < width; x++, at++) if ((data[at] as number) < threshold) ink[row + Math.floor(x / factor)] = 0;
  }
  return { ...size, data: ink };
}
