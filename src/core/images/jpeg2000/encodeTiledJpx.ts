import { joinBytes } from '../../../shared/joinBytes';
import { encodeJpx } from './encodeJpx';
import { asTile, CODESTREAM_END, MOST_WITHOUT_TILES, TILE_SIDE, tiledHead } from './jpxTiles';

/** `encodeJpx` for pictures of any size: large ones are coded tile by tile. */
export const encodeTiledJpx: typeof encodeJpx = async (samples, width, height, components, ratio) => {
  if (width * height <= MOST_WITHOUT_TILES) return encodeJpx(samples, width, height, components, ratio);
  const coded: Uint8Array[] = [];
  for (let top = 0; top < height; top += TILE_SIDE) {
    for (let left = 0; left < width; left += TILE_SIDE) {
      const [columns, rows] = [Math.min(TILE_SIDE, width - left), Math.min(TILE_SIDE, height - top)];
      const tile = new Uint8Array(columns * rows * components);
      for (let row = 0; row < rows; row++) {
        const from = ((top + row) * width + left) * components;
        tile.set(samples.subarray(from, from + columns * components), row * columns * components);
      }
      const codestream = await encodeJpx(tile, columns, rows, components, ratio);
      if (coded.length === 0) coded.push(tiledHead(codestream, width, height));
      coded.push(asTile(codestream, coded.length - 1));
    }
  }
  return joinBytes([...coded, CODESTREAM_END]);
};
