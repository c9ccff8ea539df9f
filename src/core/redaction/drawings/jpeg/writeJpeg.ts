/*
 * Writes the planes as a progressive JPEG, one scan with the averages of all colours and then one
 * for each colour's other frequencies. `scan` calls the same writing function twice, first to
 * count the codes and then to write them through a `BitWriter`. That function must therefore give
 * the same output both times, which is why the writers keep their state in local variables.
 */
import { joinBytes } from '../../../../shared/joinBytes';
import { type Codes, shortestCodes } from './codes';
import { type Jpeg, type Plane, unitsOf } from './jpeg';

/** The largest number that the codes can tell. */
const MOST = 1023;
/** So many empty blocks can be told at once. */
const LONGEST_RUN = 0x7fff;

/** Takes codes and the bits that follow them. */
interface Output {
  code(value: number): void;
  bits(bits: number, length: number): void;
}

/** A progressive file, since these tell large empty areas in a few bits: first all averages, then the rest by colour. */
export function writeJpeg({ width, height, planes, colorParts }: Jpeg): Uint8Array {
  const word = (value: number) => [value >> 8, value & 255];
  const part = (marker: number, ...data: number[]) => Uint8Array.of(0xff, marker, ...word(data.length + 2), ...data);
  // A single step of 256 or more makes all tables take two bytes for each step; the 16 added to
  // the table's number tells so.
  const isFine = planes.every(({ steps }) => steps.every(step => step < 256));
  const steps = planes.map((plane, index) =>
    part(0xdb, index + (isFine ? 0 : 16), ...[...plane.steps].flatMap(step => (isFine ? [step] : word(step)))),
  );
  const shapes = planes.flatMap(({ id, across, down }, index) => [id, across * 16 + down, index]);

  /** Goes through the blocks twice: how long the codes are is known at the end only. */
  function scan(kind: 0 | 16, of: readonly Plane[], last: number, write: (output: Output) => void): Uint8Array[] {
    const frequencies = new Uint32Array(256);
    const count = (value: number) => {
      frequencies[value] = (frequencies[value] as number) + 1;
    };
    write({ code: count, bits() {} });
    const codes = shortestCodes(frequencies);
    const writer = new BitWriter(codes);
    write(writer);
    // Each scan brings its own codes as table 0 of its kind, in place of those before. The closing
    // 0 of the scan's header says that the values come whole, not bit by bit.
    return [
      part(0xc4, kind, ...codes.counts, ...codes.values),
      part(0xda, of.length, ...of.flatMap(({ id }) => [id, 0]), kind && 1, last, 0),
      writer.end(),
    ];
  }

  return joinBytes([
    Uint8Array.of(0xff, 0xd8),
    ...colorParts,
    ...steps,
    part(0xc2, 8, ...word(height), ...word(width), planes.length, ...shapes),
    ...scan(0, planes, 0, output => writeAverages(output, { width, height, planes })),
    ...planes.flatMap(plane => scan(16, [plane], 63, output => writeDetails(output, plane))),
    Uint8Array.of(0xff, 0xd9),
  ]);
}

function writeAverages(output: Output, jpeg: Pick<Jpeg, 'width' | 'height' | 'planes'>) {
  const before = jpeg.planes.map(() => 0);
  const { unitsAcross, unitsDown } = unitsOf(jpeg);
  for (let unit = 0; unit < unitsAcross * unitsDown; unit++) {
    const [column, row] = [unit % unitsAcross, Math.floor(unit / unitsAcross)];
    for (const [index, { blocks, across, down, rowBlocks }] of jpeg.planes.entries()) {
      // Goes through a unit's blocks row by row: with 2 across, block 3 is the second one of the
      // second row. Blocks that only fill up a unit are written too, unlike in `writeDetails`.
      for (let block = 0; block < across * down; block++) {
        const [x, y] = [column * across + (block % across), row * down + Math.floor(block / across)];
        const average = blocks[(y * rowBlocks + x) * 64] as number;
        const change = average - (before[index] as number);
        const length = lengthOf(change);
        output.code(length);
        writeSigned(output, change, length);
        before[index] = average;
      }
    }
  }
}

function writeDetails(output: Output, { width, height, rowBlocks, blocks }: Plane) {
  /** So many blocks have ended, which the file hasn't been told yet. */
  let ended = 0;
  function tellEnded() {
    if (ended === 0) return;
    // For 5 blocks the length is 2: the code is 0x20, and the bits tell 5 - 4 = 1.
    const length = lengthOf(ended) - 1;
    output.code(length << 4);
    output.bits(ended - (1 << length), length);
    ended = 0;
  }

  for (let y = 0; y < height / 8; y++) {
    for (let x = 0; x < width / 8; x++) {
      const at = (y * rowBlocks + x) * 64;
      let zeros = 0;
      for (let rank = 1; rank < 64; rank++) {
        // Within this limit a value takes at most 10 bits, so with up to 15 zeros before it the
        // code is 250 at most and fits the table of 256.
        const value = Math.max(-MOST, Math.min(MOST, blocks[at + rank] as number));
        if (value === 0) {
          zeros++;
          continue;
        }
        tellEnded();
        // 35 zeros become two codes for sixteen each, and the remaining 3 go into the code of the
        // value.
        for (; zeros > 15; zeros -= 16) output.code(0xf0);
        const length = lengthOf(value);
        output.code(zeros * 16 + length);
        writeSigned(output, value, length);
        zeros = 0;
      }
      // A block whose last frequency isn't zero needs no end. A run longer than 0x7fff would need
      // the code 0xf0, which already means sixteen zeros.
      if (zeros > 0 && ++ended === LONGEST_RUN) tellEnded();
    }
  }
  tellEnded();
}

const lengthOf = (value: number) => 32 - Math.clz32(Math.abs(value));

/**
 * A negative number is moved up to begin with a 0 bit: in two bits, 3 is written as 11 and -3 as
 * 00.
 */
const writeSigned = (output: Output, value: number, length: number) =>
  output.bits(value < 0 ? value + (1 << length) - 1 : value, length);

class BitWriter implements Output {
  private data = new Uint8Array(1 << 16);
  private length = 0;
  private pending = 0;
  private count = 0;

  constructor(private readonly codes: Codes) {}

  code(value: number) {
    this.bits(this.codes.bits[value] as number, this.codes.lengths[value] as number);
  }

  bits(bits: number, length: number) {
    // Fewer than 8 bits wait between calls, which leaves room for a whole code. Bits already put
    // may remain above `count`; the mask below drops them.
    this.pending = (this.pending << length) | bits;
    this.count += length;
    while (this.count >= 8) {
      this.count -= 8;
      // A 0 follows each 0xff, or a reader would take it for the beginning of a marker.
      const byte = (this.pending >>> this.count) & 0xff;
      this.put(byte);
      if (byte === 0xff) this.put(0);
    }
  }

  private put(byte: number) {
    if (this.length === this.data.length) {
      const larger = new Uint8Array(this.length * 2);
      larger.set(this.data);
      this.data = larger;
    }
    this.data[this.length++] = byte;
  }

  end(): Uint8Array {
    // Seven ones fill up the last byte, however many bits wait; those left over are not put.
    this.bits(0x7f, 7);
    return this.data.subarray(0, this.length);
  }
}
