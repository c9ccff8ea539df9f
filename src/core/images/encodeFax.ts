import { HORIZONTAL, LONGEST_RUN, PASS, RUN_CODES, VERTICAL_CODES } from './faxCodes';
import { changeAbove, findChanges, noChanges } from './faxRows';

type Word = Readonly<{ bits: number; length: number }>;

/**
 * Black and white rows of whole bytes, in which 1 is black, as Group 4 fax data (ITU-T T.6). Nothing when it would take
 * more bytes than `most`, as dotted areas do.
 */
export function encodeFax(rows: Uint8Array, width: number, height: number, most: number): Uint8Array | undefined {
  const data = new Uint8Array(most);
  let [length, held, heldBits] = [0, 0, 0];
  function write(word: Word) {
    held = (held << word.length) | word.bits;
    heldBits += word.length;
    for (; heldBits >= 8; heldBits -= 8) data[length++] = held >>> (heldBits - 8);
    held &= 255;
  }
  function writeRun(color: number, pixels: number) {
    const codes = RUN_CODES[color] as readonly Word[];
    let left = pixels;
    for (; left > LONGEST_RUN; left -= LONGEST_RUN) write(codes[63 + LONGEST_RUN / 64] as Word);
    if (left >= 64) write(codes[63 + (left >> 6)] as Word);
    write(codes[left & 63] as Word);
  }

  const rowBytes = Math.ceil(width / 8);
  let [above, changes] = [noChanges(width), noChanges(width)];
  for (let row = 0; row < height; row++) {
    findChanges(rows.subarray(row * rowBytes, (row + 1) * rowBytes), width, changes);
    let [at, color, next, over] = [-1, 0, 0, 0];
    while (at < width) {
      over = changeAbove(above, at, color, over);
      const [b1, b2] = [above[over] as number, above[over + 1] as number];
      const a1 = changes[next] as number;
      if (b2 < a1) {
        write(PASS);
        at = b2;
      } else if (Math.abs(a1 - b1) <= 3) {
        write(VERTICAL_CODES[a1 - b1 + 3] as Word);
        at = a1;
        next++;
        color = 1 - color;
      } else {
        const a2 = changes[next + 1] as number;
        write(HORIZONTAL);
        writeRun(color, a1 - Math.max(0, at));
        writeRun(1 - color, a2 - a1);
        at = a2;
        next += 2;
      }
      if (length > most) return undefined;
    }
    [above, changes] = [changes, above];
  }
  // Twice the end of a line ends the data.
  for (const word of [
    { bits: 1, length: 12 },
    { bits: 1, length: 12 },
    { bits: 0, length: 7 },
  ])
    write(word);
  return length > most ? undefined : data.subarray(0, length);
}
