/*
 * Takes a JPEG apart into the frequencies of its blocks, without turning them into samples.
 * `readJpeg` walks from marker to marker and gathers the step tables, code tables and restart
 * interval that later scans use. A frame has to come before the first scan, since it makes the
 * planes whose `blocks` the scans fill in place. Each scan has its own `blockReader`, and the walk
 * goes on where its bits end. In a progressive file several scans can add to the same blocks.
 */
import { bytesToNumber, standsAt } from '../../../pdf/strings';
import { BitReader, type CodeTable, codeTable } from './bitReader';
import { type Jpeg, type Plane, unitsOf } from './jpeg';

const [START, END, SCAN, QUANTIZATION, CODES, INTERVAL] = [0xd8, 0xd9, 0xda, 0xdb, 0xc4, 0xdd];
const [JFIF, ADOBE] = [0xe0, 0xee];
/** Of plain and progressive files. */
const FRAMES = [0xc0, 0xc1, 0xc2];
/** Each takes 128 bytes: a sheet of two square metres at 300 dpi. */
const MOST_BLOCKS = 4_000_000;
/**
 * These markers have no length after them. The walk steps over their two bytes only, or it would
 * take what follows for a length.
 */
const ALONE = (marker: number) => marker === 1 || (marker >= 0xd0 && marker <= START);

interface Scan {
  /** From which frequency to which. */
  first: number;
  /**
   * Inclusive: 0 to 63 is a whole block, 0 to 0 its average alone.
   */
  last: number;
  /** A progressive file gives the higher bits first: those above `low`, or only the one below `high`. */
  high: number;
  low: number;
}

interface Coder {
  plane: Plane;
  /**
   * A missing table is no error yet: a scan of averages needs no `ac`, one of the other
   * frequencies no `dc`. `blockReader` throws once it needs one that isn't there.
   */
  dc: CodeTable | undefined;
  ac: CodeTable | undefined;
  /** The average of the block before. */
  before: number;
}

/** `transform` is what the PDF says of the colours. Throws for a damaged file. */
export function readJpeg(data: Uint8Array, transform?: number): Jpeg {
  const steps: Uint16Array[] = [];
  const tables = new Map<number, CodeTable>();
  const colorParts: Uint8Array[] = [];
  let adobe: number | undefined;
  let interval = 0;
  let frame:
    | { jpeg: Omit<Jpeg, 'isTransformed' | 'colorParts'>; isProgressive: boolean; stepsOf: number[] }
    | undefined;

  for (let at = data.indexOf(0xff); at >= 0 && at + 1 < data.length; ) {
    const marker = data[at + 1] as number;
    if (data[at] !== 0xff || marker === 0xff || marker === 0 || ALONE(marker)) {
      at += ALONE(marker) && data[at] === 0xff ? 2 : 1;
      continue;
    }
    if (marker === END) break;
    // The length counts its own two bytes, so the content begins at `at + 4`. A smaller length is
    // taken as 2, which keeps `end` from lying before that.
    const end = at + 2 + Math.max(2, bytesToNumber(data, at + 2, at + 4));
    const part = data.subarray(at + 4, end);
    if (marker === QUANTIZATION) readSteps(part, steps);
    else if (marker === CODES) readCodes(part, tables);
    else if (marker === INTERVAL) interval = bytesToNumber(part, 0, 2);
    else if (marker === ADOBE && standsAt(part, 'Adobe', 0)) {
      adobe = part[11];
      colorParts.push(data.subarray(at, end));
    } else if (marker === JFIF && standsAt(part, 'JFIF\0', 0)) {
      // Without the small picture that may follow.
      colorParts.push(Uint8Array.of(0xff, JFIF, 0, 16, ...part.subarray(0, 12), 0, 0));
    } else if (FRAMES.includes(marker)) {
      if (frame) throw new Error('a JPEG of several pictures');
      frame = { ...readFrame(part), isProgressive: marker === 0xc2 };
    } else if (marker === SCAN) {
      if (!frame) throw new Error('a JPEG without a size');
      // Looked up at each scan and not with the frame, as a table may come between the two.
      // Without one, the plane keeps the steps it has, which are 1 at first.
      for (const [index, plane] of frame.jpeg.planes.entries())
        plane.steps = steps[frame.stepsOf[index] ?? 0] ?? plane.steps;
      at = readScan(data, end, part, frame.jpeg, tables, interval, frame.isProgressive);
      continue;
    } else if (marker > 0xc0 && marker < 0xd0) throw new Error('a JPEG of a kind that PDF doesn’t know');
    at = end;
  }
  if (!frame) throw new Error('a JPEG without pixels');
  const ids = frame.jpeg.planes.map(plane => plane.id);
  const isRgb = colorParts.length === 0 && String.fromCharCode(...ids) === 'RGB';
  // The Adobe flag goes before `transform`, and that before the guess from the colours. With
  // neither, the ids 1, 2 and 3 give true, while ids that spell RGB without colour parts give
  // false, as do four colours.
  const isTransformed = adobe === undefined ? (transform ?? (ids.length === 3 && !isRgb ? 1 : 0)) > 0 : adobe > 0;
  return { ...frame.jpeg, colorParts, isTransformed: isTransformed && ids.length > 2 };
}

function readSteps(part: Uint8Array, steps: Uint16Array[]) {
  for (let at = 0; at < part.length; ) {
    // One byte tells both: 0x11 means two bytes for each step and the place `steps[1]`, so the
    // next table begins 128 bytes after it.
    const [size, index] = [(part[at] as number) >> 4 ? 2 : 1, (part[at] as number) & 15];
    at++;
    steps[index] = Uint16Array.from({ length: 64 }, (_, rank) =>
      bytesToNumber(part, at + rank * size, at + (rank + 1) * size),
    );
    at += 64 * size;
  }
}

function readCodes(part: Uint8Array, tables: Map<number, CodeTable>) {
  for (let at = 0; at + 17 <= part.length; ) {
    const counts = part.subarray(at + 1, at + 17);
    const length = counts.reduce((sum, count) => sum + count, 0);
    // The key is the whole byte: `readScan` looks for the codes of averages below 16 and for the
    // others from 16 on. A later table with the same key replaces the earlier one for the scans
    // that follow.
    tables.set(part[at] as number, codeTable(counts, part.subarray(at + 17, at + 17 + length)));
    at += 17 + length;
  }
}

function readFrame(part: Uint8Array) {
  const [height, width] = [bytesToNumber(part, 1, 3), bytesToNumber(part, 3, 5)];
  const count = part[5] ?? 0;
  if (part[0] !== 8 || !width || !height || ![1, 3, 4].includes(count)) throw new Error('a JPEG that PDF doesn’t know');
  const parts = Array.from({ length: count }, (_, index) => part.subarray(6 + 3 * index, 9 + 3 * index));
  // A colour that is alone has no units of several blocks.
  const shapes = parts.map(([, sampling = 0]) =>
    count === 1 ? { across: 1, down: 1 } : { across: sampling >> 4, down: sampling & 15 },
  );
  if (shapes.some(({ across, down }) => !across || !down)) throw new Error('a damaged JPEG');
  const { unitsAcross, unitsDown } = unitsOf({ width, height, planes: shapes });
  const [most, deepest] = [
    Math.max(...shapes.map(shape => shape.across)),
    Math.max(...shapes.map(shape => shape.down)),
  ];
  // Has to come before the planes are made, since a few bytes of header can ask for a huge size.
  // Blocks that only fill up units count too.
  if (unitsAcross * unitsDown * shapes.reduce((sum, { across, down }) => sum + across * down, 0) > MOST_BLOCKS) {
    throw new Error('a JPEG that takes too much memory');
  }
  // For a width of 100 and colours of 2 and 1 across, there are 7 units across. The first colour
  // has rows of 14 blocks; the second is 50 samples wide and has rows of 7.
  const planes = shapes.map(
    ({ across, down }, index): Plane => ({
      id: parts[index]?.[0] ?? 0,
      across,
      down,
      width: Math.ceil((width * across) / most),
      height: Math.ceil((height * down) / deepest),
      rowBlocks: unitsAcross * across,
      blocks: new Int16Array(unitsAcross * across * unitsDown * down * 64),
      steps: new Uint16Array(64).fill(1),
    }),
  );
  return { jpeg: { width, height, planes }, stepsOf: parts.map(([, , index = 0]) => index) };
}

/** Gives where it ends. */
function readScan(
  data: Uint8Array,
  start: number,
  header: Uint8Array,
  jpeg: Pick<Jpeg, 'width' | 'height' | 'planes'>,
  tables: ReadonlyMap<number, CodeTable>,
  interval: number,
  isProgressive: boolean,
): number {
  const count = header[0] ?? 0;
  const coders = Array.from({ length: count }, (_, index): Coder => {
    const [id, which = 0] = header.subarray(1 + 2 * index, 3 + 2 * index);
    const plane = jpeg.planes.find(candidate => candidate.id === id);
    if (!plane) throw new Error('a damaged JPEG');
    return { plane, dc: tables.get(which >> 4), ac: tables.get(16 + (which & 15)), before: 0 };
  });
  const [first = 0, last = 63, bits = 0] = header.subarray(1 + 2 * count);
  const scan: Scan = isProgressive
    ? { first, last, high: bits >> 4, low: bits & 15 }
    : { first: 0, last: 63, high: 0, low: 0 };
  const reader = new BitReader(data, start);
  const readBlock = blockReader(reader, scan, isProgressive);

  const [single] = coders as [Coder];
  // A scan of one colour leaves out the blocks that only fill up units: for a width of 100 it may
  // have 13 blocks in a row where `rowBlocks` is 14. Places in `blocks` still go by `rowBlocks`.
  const { unitsAcross, unitsDown } =
    count === 1
      ? { unitsAcross: Math.ceil(single.plane.width / 8), unitsDown: Math.ceil(single.plane.height / 8) }
      : unitsOf(jpeg);
  for (let unit = 0; unit < unitsAcross * unitsDown; unit++) {
    // `interval` counts units, and 0 means no restarts. After each restart the averages are told
    // from 0 again and no run of empty blocks goes on.
    if (interval && unit && unit % interval === 0) {
      reader.restart();
      readBlock.reset();
      for (const coder of coders) coder.before = 0;
    }
    const [column, row] = [unit % unitsAcross, Math.floor(unit / unitsAcross)];
    if (count === 1) {
      readBlock(single, (row * single.plane.rowBlocks + column) * 64);
      continue;
    }
    for (const coder of coders) {
      const { across, down, rowBlocks } = coder.plane;
      for (let y = 0; y < down; y++) {
        for (let x = 0; x < across; x++) readBlock(coder, ((row * down + y) * rowBlocks + column * across + x) * 64);
      }
    }
  }
  return reader.at;
}

/** ISO 10918-1, F.2.2 and G.2. */
function blockReader(reader: BitReader, { first, last, high, low }: Scan, isProgressive: boolean) {
  /** So many blocks have nothing more to come. */
  let empty = 0;

  function average(coder: Coder, at: number) {
    const { blocks } = coder.plane;
    if (high) {
      blocks[at] = (blocks[at] as number) | (reader.read(1) << low);
      return;
    }
    if (!coder.dc) throw new Error('a damaged JPEG');
    // `before` is kept without the shift, as the differences are told that way. With 10 before, a
    // difference of -3 and a `low` of 1, it becomes 7 and the block gets 14.
    coder.before += reader.signed(reader.code(coder.dc));
    blocks[at] = coder.before << low;
  }

  function details(codes: CodeTable, blocks: Int16Array, at: number) {
    for (let rank = Math.max(first, 1); rank <= last; rank++) {
      const code = reader.code(codes);
      const [zeros, size] = [code >> 4, code & 15];
      if (size === 0 && zeros < 15) {
        // The run counts this block too, hence one less: `zeros` of 2 and the bits 01 leave 4 + 1
        // - 1 = 4 blocks to skip.
        empty = isProgressive ? (1 << zeros) + reader.read(zeros) - 1 : 0;
        return;
      }
      // With 15 zeros and no size, the loop's own step makes it sixteen. Damaged data can lead
      // past 63, so the rank is checked before a value gets into the next block.
      rank += zeros;
      if (size && rank < 64) blocks[at + rank] = reader.signed(size) << low;
    }
  }

  /** One more bit of what is not zero yet, and what becomes more than zero with it. */
  function refine(codes: CodeTable, blocks: Int16Array, at: number) {
    const step = 1 << low;
    // The bit is read even if the value then stays as it is, or all later bits would be misread.
    // Values grow away from zero: with a step of 1, 6 becomes 7 and -6 becomes -7.
    const refined = (index: number) => {
      const value = blocks[index] as number;
      if (value && reader.read(1) && !(value & step)) blocks[index] = value + (value > 0 ? step : -step);
      return value !== 0;
    };
    let rank = first;
    for (; rank <= last && empty === 0; rank++) {
      const code = reader.code(codes);
      let zeros = code >> 4;
      const fresh = code & 15 ? (reader.read(1) ? step : -step) : 0;
      if (!fresh && zeros < 15) {
        // Still counts this block, unlike in `details`, because the rest of it is refined below
        // before `empty` goes down.
        empty = (1 << zeros) + reader.read(zeros);
        break;
      }
      // Only places that are still zero use up `zeros`; the others are refined in passing. It
      // stops at the zero after the run, where `fresh` belongs.
      while (rank <= last && (refined(at + rank) || zeros-- > 0)) rank++;
      if (fresh && rank <= last) blocks[at + rank] = fresh;
    }
    if (empty === 0) return;
    for (; rank <= last; rank++) refined(at + rank);
    empty--;
  }

  function readBlock(coder: Coder, at: number) {
    if (first === 0) average(coder, at);
    if (last === 0) return;
    if (!coder.ac) throw new Error('a damaged JPEG');
    // Refining comes before the check of `empty`: blocks in an empty run still get bits for their
    // values that aren't zero.
    if (high) refine(coder.ac, coder.plane.blocks, at);
    else if (empty) empty--;
    else details(coder.ac, coder.plane.blocks, at);
  }
  return Object.assign(readBlock, {
    reset() {
      empty = 0;
    },
  });
}
