import { joinBytes } from '../../../../shared/joinBytes';
import { fromHex } from '../../../pdf/strings';
import { type Jpeg, type Plane, unitsOf } from './jpeg';

/** How many codes of each length there are, and what they stand for (ISO 10918-1, K.3). */
const DC_CODES = codes('00010501010101010100000000000000', '000102030405060708090a0b');
const AC_CODES = codes(
  '0002010303020403050504040000017d',
  `01020300041105122131410613516107227114328191a1082342b1c11552d1f02433627282090a161718191a25262728292a3435363738393a
  434445464748494a535455565758595a636465666768696a737475767778797a838485868788898a92939495969798999aa2a3a4a5a6a7a8a9
  aab2b3b4b5b6b7b8b9bac2c3c4c5c6c7c8c9cad2d3d4d5d6d7d8d9dae1e2e3e4e5e6e7e8e9eaf1f2f3f4f5f6f7f8f9fa`,
);

interface Codes {
  /** As the file has them. */
  written: Uint8Array;
  /** By value: the code, and how long it is. */
  bits: Uint16Array;
  lengths: Uint8Array;
}

function codes(countsHex: string, valuesHex: string): Codes {
  const [counts, values] = [fromHex(countsHex), fromHex(valuesHex)];
  const [bits, lengths] = [new Uint16Array(256), new Uint8Array(256)];
  let code = 0;
  let index = 0;
  for (const [rank, count] of counts.entries()) {
    for (let left = count; left > 0; left--) {
      const value = values[index++] as number;
      bits[value] = code++;
      lengths[value] = rank + 1;
    }
    code <<= 1;
  }
  return { written: joinBytes([counts, values]), bits, lengths };
}

/** The largest number that the codes can tell. */
const MOST = 1023;

export function writeJpeg({ width, height, planes, colorParts }: Jpeg): Uint8Array {
  const word = (value: number) => [value >> 8, value & 255];
  const part = (marker: number, ...data: number[]) => Uint8Array.of(0xff, marker, ...word(data.length + 2), ...data);
  const isFine = planes.every(({ steps }) => steps.every(step => step < 256));
  const steps = planes.map((plane, index) =>
    part(0xdb, index + (isFine ? 0 : 16), ...[...plane.steps].flatMap(step => (isFine ? [step] : word(step)))),
  );
  const shapes = planes.flatMap(({ id, across, down }, index) => [id, across * 16 + down, index]);
  return joinBytes([
    Uint8Array.of(0xff, 0xd8),
    ...colorParts,
    ...steps,
    part(isFine ? 0xc0 : 0xc1, 8, ...word(height), ...word(width), planes.length, ...shapes),
    part(0xc4, 0, ...DC_CODES.written, 16, ...AC_CODES.written),
    part(0xda, planes.length, ...planes.flatMap(({ id }) => [id, 0]), 0, 63, 0),
    writeScan({ width, height, planes }),
    Uint8Array.of(0xff, 0xd9),
  ]);
}

function writeScan(jpeg: Pick<Jpeg, 'width' | 'height' | 'planes'>): Uint8Array {
  const writer = new BitWriter();
  const before = jpeg.planes.map(() => 0);
  const { unitsAcross, unitsDown } = unitsOf(jpeg);
  for (let row = 0; row < unitsDown; row++) {
    for (let column = 0; column < unitsAcross; column++) {
      for (const [index, plane] of jpeg.planes.entries()) {
        for (let y = 0; y < plane.down; y++) {
          for (let x = 0; x < plane.across; x++) {
            const block = (row * plane.down + y) * plane.rowBlocks + column * plane.across + x;
            before[index] = writeBlock(writer, plane, block * 64, before[index] as number);
          }
        }
      }
    }
  }
  return writer.end();
}

/** Gives its average. */
function writeBlock(writer: BitWriter, { blocks }: Plane, at: number, before: number): number {
  const average = blocks[at] as number;
  const change = average - before;
  const size = sizeOf(change);
  writer.code(DC_CODES, size);
  writer.signed(change, size);
  let zeros = 0;
  for (let rank = 1; rank < 64; rank++) {
    const value = Math.max(-MOST, Math.min(MOST, blocks[at + rank] as number));
    if (value === 0) {
      zeros++;
      continue;
    }
    for (; zeros > 15; zeros -= 16) writer.code(AC_CODES, 0xf0);
    const length = sizeOf(value);
    writer.code(AC_CODES, zeros * 16 + length);
    writer.signed(value, length);
    zeros = 0;
  }
  if (zeros > 0) writer.code(AC_CODES, 0);
  return average;
}

const sizeOf = (value: number) => 32 - Math.clz32(Math.abs(value));

class BitWriter {
  private data = new Uint8Array(1 << 16);
  private length = 0;
  private bits = 0;
  private count = 0;

  code({ bits, lengths }: Codes, value: number) {
    this.write(bits[value] as number, lengths[value] as number);
  }

  signed(value: number, length: number) {
    if (length) this.write(value < 0 ? value + (1 << length) - 1 : value, length);
  }

  private write(bits: number, length: number) {
    this.bits = (this.bits << length) | bits;
    this.count += length;
    while (this.count >= 8) {
      this.count -= 8;
      const byte = (this.bits >>> this.count) & 0xff;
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
    this.write(0x7f, 7);
    return this.data.subarray(0, this.length);
  }
}
