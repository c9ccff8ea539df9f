import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { pngChunks } from '../../../../core/pictures/pngChunks';
import { unfilter } from '../../../../core/pictures/pngFilters';

/** As panels take pictures: each pixel is its opacity, red, green and blue. */
export type Pixmap = readonly [width: number, height: number, pixels: Uint8Array];

/** Panels take the size that fits, and twice as much on a sharp screen. */
const SIZES = [16, 32, 48];
const PIXEL = 4;

/** The program's icon, in the sizes that the folder of its pages holds. */
export const readPixmaps = (folder: string) =>
  Promise.all(SIZES.map(async size => toPixmap(await readFile(join(folder, `icon-${size}.png`)), size)));

/** From a PNG file with opacity and without passes, such as the program's own. */
function toPixmap(png: Buffer, size: number): Pixmap {
  const rows = inflateSync(Buffer.concat(pngChunks(png).get('IDAT') ?? []));
  const pixels = Buffer.alloc(size * size * PIXEL);
  let above = new Uint8Array(PIXEL * (size + 1));
  for (let y = 0; y < size; y++) {
    const start = y * (size * PIXEL + 1);
    const line = new Uint8Array(above.length);
    line.set(rows.subarray(start + 1, start + 1 + size * PIXEL), PIXEL);
    unfilter(line, above, PIXEL, rows[start] as number);
    for (let x = 0; x < size; x++) {
      const [red = 0, green = 0, blue = 0, opacity = 0] = line.subarray(PIXEL * (x + 1));
      pixels.set([opacity, red, green, blue], PIXEL * (y * size + x));
    }
    above = line;
  }
  return [size, size, pixels];
}
