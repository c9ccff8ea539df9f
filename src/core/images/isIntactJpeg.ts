const [SCAN, CODES, INTERVAL, END] = [0xda, 0xc4, 0xdd, 0xd9];
/** Of files that give each block whole. */
const FRAMES = [0xc0, 0xc1];
/** Some programs fill the data up to a whole number of words, in bytes. */
const FILLING = 16;
/** Some scanners end their data with what else was in their memory. */
const RUBBISH = 256;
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
        tables.set(part[from] as number, readCodes(counts, part.subarray(from + 17, from + 17 + length)));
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

/** Of most codes: a larger table would be slower to make and to read. */
const SHORT = 9;

/** A code gives its length, and its value in the lower byte. */
interface CodeTable {
  /** By the next bits. */
  short: Uint16Array;
  /** For each greater length: up to which 16 bits there are codes, and how far these are from their values. */
  long: { length: number; limit: number; away: number }[];
  values: Uint8Array;
}

function readCodes(counts: Uint8Array, values: Uint8Array): CodeTable {
  const short = new Uint16Array(1 << SHORT);
  const long: CodeTable['long'] = [];
  let [code, index] = [0, 0];
  for (const [at, count] of counts.entries()) {
    const length = at + 1;
    if (length > SHORT) long.push({ length, limit: (code + count) << (16 - length), away: index - code });
    else {
      const room = 1 << (SHORT - length);
      for (let rank = 0; rank < count; rank++)
        short.fill((length << 8) | (values[index + rank] ?? 0), (code + rank) * room, (code + rank + 1) * room);
    }
    index += count;
    code = (code + count) << 1;
  }
  return { short, long, values };
}

/** Nothing for bits that are no code. */
function longCode({ long, values }: CodeTable, bits: number) {
  const found = long.find(({ limit }) => bits < limit);
  return found ? (found.length << 8) | (values[found.away + (bits >> (16 - found.length))] ?? 0) : 0;
}

interface Frame {
  width: number;
  height: number;
  colors: { id: number; across: number; down: number }[];
}

interface BlockCodes {
  average: CodeTable;
  details: CodeTable;
}

/** How many units a scan has, and the codes of each block of one. */
function blocksOf({ width, height, colors }: Frame, header: Uint8Array, tables: ReadonlyMap<number, CodeTable>) {
  const most = Math.max(...colors.map(({ across }) => across));
  const deepest = Math.max(...colors.map(({ down }) => down));
  const count = header[0] as number;
  const codes: BlockCodes[] = [];
  // Some files give all colours the same number.
  const others = [...colors];
  let units = Math.ceil(width / 8 / most) * Math.ceil(height / 8 / deepest);
  for (let index = 0; index < count; index++) {
    const rank = others.findIndex(({ id }) => id === header[1 + 2 * index]);
    const [color] = rank < 0 ? [] : others.splice(rank, 1);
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
  const bits = new ScanBits(data, start);
  for (let unit = 0; unit < units; unit += interval || units) {
    if (unit && !bits.restart((unit / interval - 1) & 7)) return undefined;
    if (!bits.read(Math.min(interval || units, units - unit), codes)) return undefined;
  }
  const left = bits.left();
  return left < 0 || left > 8 * RUBBISH || (left > 8 * FILLING && bits.goesOn(codes)) ? undefined : bits.at;
}

/** Up to the next marker. Behind the end come zeros. */
class ScanBits {
  private bits = 0;
  /** The last ones are yet to be read. Below zero, so many of the next byte are read already. */
  private count = 0;
  private missing = 0;

  constructor(
    private readonly data: Uint8Array,
    public at: number,
  ) {}

  /** Whether the codes of so many units make sense. */
  read(units: number, codes: readonly BlockCodes[]): boolean {
    const { data } = this;
    // In variables of its own, this is several times as fast.
    let { at, bits, count, missing } = this;
    for (let unit = 0; unit < units; unit++) {
      for (const { average, details } of codes) {
        for (let rank = 0; rank < 64; rank++) {
          while (count < 16) {
            const byte = at < data.length ? (data[at] as number) : 0xff;
            if (byte !== 0xff) {
              bits = (bits << 8) | byte;
              at++;
            } else if (data[at + 1] === 0) {
              bits = (bits << 8) | byte;
              at += 2;
            } else {
              bits <<= 8;
              missing += 8;
            }
            count += 8;
          }
          const table = rank ? details : average;
          const next = (bits >>> (count - 16)) & 0xffff;
          const entry = table.short[next >> (16 - SHORT)] || longCode(table, next);
          if (entry === 0) return false;
          const size = entry & 15;
          count -= (entry >> 8) + size;
          if (rank === 0) continue;
          const zeros = (entry >> 4) & 15;
          if (size === 0 && zeros < 15) break;
          rank += zeros;
          if (rank > 63) return false;
        }
      }
    }
    Object.assign(this, { at, bits, count, missing });
    return true;
  }

  /** How many there are up to the next marker; less than none if the blocks were longer than the data. */
  left(): number {
    const { data, at, count, missing } = this;
    const end = this.marker();
    let bytes = end - at;
    // A zero follows each of these among the data.
    for (let from = at; from < end; from++) if (data[from] === 0xff) bytes--;
    return count - missing + 8 * bytes;
  }

  private marker() {
    const { data } = this;
    let { at } = this;
    while (at < data.length && !(data[at] === 0xff && data[at + 1] !== 0)) at++;
    return at;
  }

  /** Whether the next interval begins here. */
  restart(rank: number): boolean {
    const { data } = this;
    const left = this.left();
    let at = this.marker();
    // Any marker may begin with several of these.
    while (data[at + 1] === 0xff) at++;
    if (left < 0 || left > 7 || data[at + 1] !== 0xd0 + rank) return false;
    this.at = at + 2;
    this.bits = this.count = this.missing = 0;
    return true;
  }

  /** Whether the rest is blocks, too, up to the ones that fill the last byte. */
  goesOn(codes: readonly BlockCodes[]): boolean {
    const end = this.marker();
    const last = this.data[end - 2] === 0xff ? 0xff : (this.data[end - 1] as number);
    while (this.read(1, codes)) {
      const left = this.left();
      if (left < 8) return left >= 0 && (~last & ((1 << left) - 1)) === 0;
    }
    return false;
  }
}
