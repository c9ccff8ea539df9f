import { type CodeTable, codeTable } from '../redaction/drawings/jpeg/bitReader';

const [SCAN, CODES, INTERVAL, END] = [0xda, 0xc4, 0xdd, 0xd9];
/** Of files that give each block whole. */
const FRAMES = [0xc0, 0xc1];
/** Some programs fill the data up to a whole number of words, in bytes. */
const FILLING = 16;
const standsAlone = (marker: number) => marker <= 1 || (marker >= 0xd0 && marker <= 0xd8) || marker === 0xff;

/**
 * Whether a JPEG still holds the blocks that it announces. It has no sum, but after a damaged place, codes are read out of
 * step: a block gets too long, or the data end too early or too late. Progressive files count as intact.
 */
export function isIntactJpeg(data: Uint8Array): boolean {
  const tables = new Map<number, CodeTable>();
  const word = (at: number) => ((data[at] ?? 0) << 8) | (data[at + 1] ?? 0);
  let interval = 0;
  let frame: Frame | undefined;
  for (let at = Math.max(0, data.indexOf(0xff)); at + 3 < data.length; ) {
    const marker = data[at + 1] as number;
    if (data[at] !== 0xff || standsAlone(marker)) {
      at++;
      continue;
    }
    if (marker === END) break;
    const end = at + 2 + word(at + 2);
    const part = data.subarray(at + 4, end);
    if (marker === INTERVAL) interval = word(at + 4);
    else if (marker === CODES) {
      for (let from = 0; from + 17 <= part.length; ) {
        const counts = part.subarray(from + 1, from + 17);
        const length = counts.reduce((sum, count) => sum + count, 0);
        tables.set(part[from] as number, codeTable(counts, part.subarray(from + 17, from + 17 + length)));
        from += 17 + length;
      }
    } else if (FRAMES.includes(marker)) {
      frame = { height: word(at + 5), width: word(at + 7), colors: [] };
      for (let from = 6; from + 2 < part.length; from += 3) {
        const sampling = part[from + 1] as number;
        frame.colors.push({ id: part[from] as number, across: sampling >> 4, down: sampling & 15 });
      }
    } else if (marker === SCAN) {
      // Some scanners tell the height only after the pixels.
      if (!frame?.height) return true;
      const next = readScan(data, end, blocksOf(frame, part, tables), interval);
      if (next === undefined) return false;
      at = next;
      continue;
    }
    at = end;
  }
  return true;
}

interface Frame {
  width: number;
  height: number;
  colors: { id: number; across: number; down: number }[];
}

/** How many units a scan has, and the codes of each block of one. */
function blocksOf({ width, height, colors }: Frame, header: Uint8Array, tables: ReadonlyMap<number, CodeTable>) {
  const most = Math.max(...colors.map(({ across }) => across));
  const deepest = Math.max(...colors.map(({ down }) => down));
  const count = header[0] as number;
  const codes: { average: CodeTable; details: CodeTable }[] = [];
  let units = Math.ceil(width / 8 / most) * Math.ceil(height / 8 / deepest);
  for (let index = 0; index < count; index++) {
    const color = colors.find(({ id }) => id === header[1 + 2 * index]);
    const which = header[2 + 2 * index] ?? 0;
    const [average, details] = [tables.get(which >> 4), tables.get(16 + (which & 15))];
    if (!color || !average || !details) return undefined;
    if (count === 1) {
      units = Math.ceil((width * color.across) / most / 8) * Math.ceil((height * color.down) / deepest / 8);
    }
    for (let block = count === 1 ? 1 : color.across * color.down; block > 0; block--) codes.push({ average, details });
  }
  return { units, codes };
}

/** Gives where it ends; nothing for a damaged one. */
function readScan(
  data: Uint8Array,
  start: number,
  blocks: ReturnType<typeof blocksOf>,
  interval: number,
): number | undefined {
  if (!blocks) return undefined;
  const { units, codes } = blocks;
  let at = start;
  // The last `count` of them are yet to be read. Behind the end come zeros.
  let bits = 0;
  let count = 0;
  let missing = 0;

  /** Whether the data end where the blocks do, but for some filling. */
  const endsHere = (filling: number) => {
    const left = count - missing;
    const read = at;
    while (at < data.length && !(data[at] === 0xff && data[at + 1] !== 0)) at++;
    return left >= 0 && at - read + Math.floor(left / 8) <= filling;
  };

  for (let unit = 0; unit < units; unit++) {
    if (interval && unit && unit % interval === 0) {
      if (!endsHere(0) || data[at + 1] !== 0xd0 + ((unit / interval - 1) & 7)) return undefined;
      at += 2;
      bits = count = missing = 0;
    }
    for (const { average, details } of codes) {
      for (let rank = 0; rank < 64; rank++) {
        while (count <= 24) {
          const byte = data[at] ?? 0xff;
          if (byte === 0xff && data[at + 1] !== 0) {
            bits <<= 8;
            missing += 8;
          } else {
            bits = (bits << 8) | byte;
            at += byte === 0xff ? 2 : 1;
          }
          count += 8;
        }
        const entry = (rank ? details : average)[(bits >>> (count - 16)) & 0xffff] as number;
        if (entry === 0) return undefined;
        const size = entry & 15;
        count -= (entry >> 8) + size;
        if (rank === 0) continue;
        const zeros = (entry >> 4) & 15;
        if (size === 0 && zeros < 15) break;
        rank += zeros;
        if (rank > 63) return undefined;
      }
    }
  }
  return endsHere(FILLING) ? at : undefined;
}
