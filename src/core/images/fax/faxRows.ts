// A row of black and white pixels as the places where its colour changes: it begins white, so that even ones lead to
// black. After them the width stands a few times, since beyond its end a row changes there.

const AFTER_LAST = 4;

export const noChanges = (width: number) => new Int32Array(width + AFTER_LAST).fill(width);

export const endChanges = (changes: Int32Array, count: number, width: number) =>
  changes.fill(width, count, count + AFTER_LAST);

/** Of a row of whole bytes, in which 1 is black. */
export function findChanges(row: Uint8Array, width: number, changes: Int32Array) {
  let [count, color] = [0, 0];
  for (let byte = 0; byte < row.length; byte++) {
    let others = (row[byte] as number) ^ color;
    while (others) {
      const bit = Math.clz32(others) - 24;
      const at = 8 * byte + bit;
      if (at >= width) break;
      changes[count++] = at;
      color ^= 255;
      others = ~others & (255 >> (bit + 1));
    }
  }
  endChanges(changes, count, width);
}

/** Blackens a row that is white. */
export function drawChanges(changes: Int32Array, width: number, row: Uint8Array) {
  for (let index = 0; (changes[index] as number) < width; index += 2) {
    const [from, to] = [changes[index] as number, changes[index + 1] as number];
    const [first, last] = [from >> 3, to >> 3];
    const [start, end] = [255 >> (from & 7), 255 & ~(255 >> (to & 7))];
    if (first === last) row[first] = (row[first] as number) | (start & end);
    else {
      row[first] = (row[first] as number) | start;
      row.fill(255, first + 1, last);
      if (end) row[last] = (row[last] as number) | end;
    }
  }
}

/**
 * Which change of the row above lies nearest to the right of `at` and leads away from `color` (0 is white). `from` is the
 * last one that was given for this row.
 */
export function changeAbove(above: Int32Array, at: number, color: number, from: number) {
  let index = from;
  while (index > 0 && (above[index - 1] as number) > at) index--;
  if ((index & 1) !== color) index++;
  while ((above[index] as number) <= at) index += 2;
  return index;
}
