import { Bits } from '../packing/bits';
import { HORIZONTAL, PASS, RUN_CODES, VERTICAL_CODES } from './faxCodes';
import { changeAbove, drawChanges, endChanges, noChanges } from './faxRows';

/**
 * "rows": each begins with a whole byte. "group3": the lines of a fax, of which some may be told by the one above.
 * "group4": all are.
 */
export type FaxKind = 'rows' | 'group3' | 'group4';

/** By the next bits: 16 times the value, and the length of the code; 0 where none fits. */
function lookUp(bits: number, codes: readonly { value: number; bits: number; length: number }[]) {
  const table = new Uint16Array(2 ** bits);
  for (const { value, bits: code, length } of codes) {
    const span = 2 ** (bits - length);
    table.fill(16 * value + length, code * span, (code + 1) * span);
  }
  return table;
}

const [RUN_BITS, MODE_BITS] = [13, 7];
const RUNS = RUN_CODES.map(codes =>
  lookUp(
    RUN_BITS,
    codes.map(code => ({ ...code, value: code.run })),
  ),
);
/** Of a mode that is vertical: how far the change lies to the right of the one above, and this. */
const BESIDE = 3;
const [PASSED, TWO_RUNS] = [7, 8];
const MODES = lookUp(MODE_BITS, [
  ...VERTICAL_CODES.map(code => ({ ...code, value: code.run + BESIDE })),
  { ...PASS, value: PASSED },
  { ...HORIZONTAL, value: TWO_RUNS },
]);

/** The end of a line is a one after so many zeros at least. */
const END_ZEROS = 11;

/** Rows of whole bytes, in which 1 is black. What is damaged or missing stays white; nothing when all of it is. */
export function decodeFax(data: Uint8Array, kind: FaxKind, hasTwoWays: boolean, width: number, height: number) {
  const rowBytes = Math.ceil(width / 8);
  // Each row takes a bit at least.
  if (height > 8 * data.length) return new Uint8Array();
  const rows = new Uint8Array(rowBytes * height);
  const reader = new FaxReader(new Bits(data), width);
  let [isReadable, hasEnds] = [false, false];
  for (let row = 0; row < height && !reader.isAtEnd; row++) {
    let isToldByAbove = kind === 'group4';
    if (kind === 'group3') {
      const ends = reader.skipEnds(hasTwoWays);
      if (ends.count > 1 && row > 0) break;
      isToldByAbove = ends.isToldByAbove;
      hasEnds ||= ends.count > 0;
    }
    const isWhole = isToldByAbove ? reader.readByAbove() : reader.readRuns();
    isReadable ||= isWhole;
    drawChanges(reader.changes, width, rows.subarray(row * rowBytes, (row + 1) * rowBytes));
    reader.goToNextRow();
    if (kind === 'rows') reader.goToByte();
    else if (kind === 'group4' && !isWhole) break;
    // A damaged row may seem whole too early.
    else if (hasEnds && !reader.findEnd()) break;
  }
  return isReadable ? rows : new Uint8Array();
}

class FaxReader {
  at = 0;
  changes: Int32Array;
  above: Int32Array;
  count = 0;

  constructor(
    readonly bits: Bits,
    readonly width: number,
  ) {
    [this.changes, this.above] = [noChanges(width), noChanges(width)];
  }

  get isAtEnd() {
    return this.at >= this.bits.length;
  }

  goToNextRow() {
    [this.changes, this.above] = [this.above, this.changes];
  }

  goToByte() {
    this.at = Math.ceil(this.at / 8) * 8;
  }

  /** Between the rows, and several times after the last. */
  skipEnds(hasTwoWays: boolean) {
    const ends = { count: 0, isToldByAbove: false };
    while (this.bits.peek(this.at) >> (16 - END_ZEROS) === 0 && this.findEnd()) {
      // The one that is found.
      this.at += END_ZEROS + 1;
      ends.count++;
      if (hasTwoWays) ends.isToldByAbove = this.bits.peek(this.at++) >> 15 === 0;
    }
    return ends;
  }

  /** Goes to the end of a line, which follows a damaged one; false when there is none. */
  findEnd() {
    for (let zeros = 0; this.at < this.bits.length; this.at++) {
      if (this.bits.peek(this.at) >> 15 === 0) zeros++;
      else if (zeros >= END_ZEROS) {
        this.at -= END_ZEROS;
        return true;
      } else zeros = 0;
    }
    return false;
  }

  /** False when the row is damaged. */
  readRuns() {
    this.count = 0;
    let [at, color] = [0, 0];
    while (at < this.width) {
      const run = this.readRun(color);
      if (run < 0) break;
      at += run;
      this.addChange(at);
      color = 1 - color;
    }
    endChanges(this.changes, this.count, this.width);
    return at >= this.width;
  }

  /** False when the row is damaged. */
  readByAbove() {
    this.count = 0;
    let [at, color, over] = [-1, 0, 0];
    while (at < this.width) {
      const mode = MODES[this.bits.peek(this.at) >> (16 - MODE_BITS)] as number;
      if (mode === 0) break;
      this.at += mode & 15;
      const value = mode >> 4;
      if (value === TWO_RUNS) {
        const [first, second] = [this.readRun(color), this.readRun(1 - color)];
        if (first < 0 || second < 0) break;
        at = Math.max(0, at) + first;
        this.addChange(at);
        at += second;
        this.addChange(at);
        continue;
      }
      over = changeAbove(this.above, at, color, over);
      if (value === PASSED) {
        at = this.above[over + 1] as number;
        continue;
      }
      const next = (this.above[over] as number) + value - BESIDE;
      if (next <= at) break;
      at = next;
      this.addChange(at);
      color = 1 - color;
    }
    endChanges(this.changes, this.count, this.width);
    return at >= this.width;
  }

  private addChange(at: number) {
    if (at >= this.width) return;
    // Nothing lies between two changes at one place.
    if (this.count > 0 && this.changes[this.count - 1] === at) this.count--;
    else this.changes[this.count++] = at;
  }

  /** So many pixels of a colour, or -1 when no code fits. */
  private readRun(color: number) {
    const codes = RUNS[color] as Uint16Array;
    for (let run = 0; run <= this.width; ) {
      const code = codes[this.bits.peek(this.at) >> (16 - RUN_BITS)] as number;
      if (code === 0) return -1;
      this.at += code & 15;
      run += code >> 4;
      if (code >> 4 < 64) return run;
    }
    return -1;
  }
}
