import { zlibSync } from 'fflate';
import { joinBytes } from '../../shared/joinBytes';
import { joinPng } from '../pdf/joinPng';
import { inflateUpTo } from '../pdf/streams/inflateUpTo';
import { bytesToNumber } from '../pdf/strings';
import { pngChunks } from './pngChunks';
import { unfilter } from './pngFilters';
import { lengthOfPasses, pngPasses } from './pngPasses';

/** How many samples a pixel has, by the type of its colours. */
const SAMPLES = [1, 0, 3, 1, 2, 0, 4];
const [HEADER_AT, INTERLACED_AT] = [16, 28];

/** An interlaced PNG file with its rows in their order; others stay as they are. Throws for a damaged one. */
export function withoutInterlace(png: Uint8Array): Uint8Array {
  if (png[INTERLACED_AT] !== 1) return png;
  const header = png.slice(HEADER_AT, INTERLACED_AT + 1);
  const [width, height] = [bytesToNumber(header, 0, 4), bytesToNumber(header, 4, 8)];
  const pixelBits = (header[8] as number) * (SAMPLES[header[9] as number] ?? 0);
  const passes = pngPasses(width, height, pixelBits, true);
  const parts = pngChunks(png);
  const length = lengthOfPasses(passes);
  const data = inflateUpTo(joinBytes(parts.get('IDAT') ?? []), length);
  if (pixelBits === 0 || data.length < length) throw new Error('a PNG file without all of its pixels');

  const pixelBytes = Math.ceil(pixelBits / 8);
  const outBytes = 1 + Math.ceil((width * pixelBits) / 8);
  // The first bytes of the rows stay 0, which is no filter.
  const rows = new Uint8Array(height * outBytes);
  let at = 0;
  for (const pass of passes) {
    let [line, above] = [new Uint8Array(pixelBytes + pass.rowBytes), new Uint8Array(pixelBytes + pass.rowBytes)];
    for (let row = pass.row; row < height; row += pass.rowStep) {
      line.set(data.subarray(at + 1, at + 1 + pass.rowBytes), pixelBytes);
      unfilter(line, above, pixelBytes, data[at] as number);
      spread(line.subarray(pixelBytes), pixelBits, rows.subarray(row * outBytes + 1), pass);
      at += 1 + pass.rowBytes;
      [line, above] = [above, line];
    }
  }
  header[header.length - 1] = 0;
  const kept = ['PLTE', 'tRNS'].flatMap(name => (parts.get(name) ?? []).map(part => [name, part]));
  return joinPng({ IHDR: header, ...Object.fromEntries(kept), IDAT: zlibSync(rows, { level: 1 }) });
}

/** Puts the pixels of a pass where they belong in their row. */
function spread(
  line: Uint8Array,
  pixelBits: number,
  row: Uint8Array,
  { column, columnStep, columns }: ReturnType<typeof pngPasses>[number],
) {
  const pixelBytes = pixelBits / 8;
  for (let index = 0, x = column; index < columns; index++, x += columnStep) {
    if (pixelBytes >= 1) {
      for (let byte = 0; byte < pixelBytes; byte++)
        row[x * pixelBytes + byte] = line[index * pixelBytes + byte] as number;
      continue;
    }
    const [from, to] = [index * pixelBits, x * pixelBits];
    const value = ((line[from >> 3] as number) >> (8 - pixelBits - (from & 7))) & ((1 << pixelBits) - 1);
    row[to >> 3] = (row[to >> 3] as number) | (value << (8 - pixelBits - (to & 7)));
  }
}
