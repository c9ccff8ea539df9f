import { BitWriter } from '../packing/bitWriter';
import { type Code, HORIZONTAL, LONGEST_RUN, PASS, RUN_CODES, VERTICAL_CODES } from './faxCodes';
import { changeAbove, findChanges, noChanges } from './faxRows';

type Word = Readonly<{ bits: number; length: number }>;

const END_OF_LINE: Word = { bits: 1, length: 12 };
const write = (out: BitWriter, { bits, length }: Word) => out.write(bits, length);

function writeRun(out: BitWriter, color: number, pixels: number) {
  const codes = RUN_CODES[color] as readonly Code[];
  let left = pixels;
  for (; left > LONGEST_RUN; left -= LONGEST_RUN) write(out, codes[63 + LONGEST_RUN / 64] as Code);
  if (left >= 64) write(out, codes[63 + (left >> 6)] as Code);
  write(out, codes[left & 63] as Code);
}

/** Black and white rows of whole bytes, in which 1 is black, as one-dimensional Group 3 fax data (ITU-T T.4). */
export function g3Encode(rows: Uint8Array, width: number): Uint8Array<ArrayBuffer> {
  const out = new BitWriter(rows.length / 8);
  const rowBytes = Math.ceil(width / 8);
  const changes = noChanges(width);
  for (let start = 0; start < rows.length; start += rowBytes) {
    findChanges(rows.subarray(start, start + rowBytes), width, changes);
    write(out, END_OF_LINE);
    for (let [index, at] = [0, 0]; at < width; index++) {
      const next = changes[index] as number;
      writeRun(out, index & 1, next - at);
      at = next;
    }
  }
  for (let count = 0; count < 6; count++) write(out, END_OF_LINE);
  return out.finish();
}

/**
 * The rows as Group 4 fax data (ITU-T T.6). Nothing when these would take more bytes than `most`, as dotted areas do.
 */
export function g4Encode(rows: Uint8Array, width: number): Uint8Array<ArrayBuffer>;
export function g4Encode(rows: Uint8Array, width: number, most: number): Uint8Array<ArrayBuffer> | undefined;
export function g4Encode(rows: Uint8Array, width: number, most = Number.POSITIVE_INFINITY) {
  const out = new BitWriter(Math.min(most, rows.length / 8));
  const rowBytes = Math.ceil(width / 8);
  let [above, changes] = [noChanges(width), noChanges(width)];
  for (let start = 0; start < rows.length; start += rowBytes) {
    findChanges(rows.subarray(start, start + rowBytes), width, changes);
    let [at, color, next, over] = [-1, 0, 0, 0];
    while (at < width) {
      over = changeAbove(above, at, color, over);
      const [b1, b2] = [above[over] as number, above[over + 1] as number];
      const a1 = changes[next] as number;
      if (b2 < a1) {
        write(out, PASS);
        at = b2;
      } else if (Math.abs(a1 - b1) <= 3) {
        write(out, VERTICAL_CODES[a1 - b1 + 3] as Code);
        at = a1;
        next++;
        color = 1 - color;
      } else {
        const a2 = changes[next + 1] as number;
        write(out, HORIZONTAL);
        writeRun(out, color, a1 - Math.max(0, at));
        writeRun(out, 1 - color, a2 - a1);
        at = a2;
        next += 2;
      }
      if (out.length > most) return undefined;
    }
    [above, changes] = [changes, above];
  }
  write(out, END_OF_LINE);
  write(out, END_OF_LINE);
  const data = out.finish();
  return data.length > most ? undefined : data;
}
