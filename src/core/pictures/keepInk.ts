// What a camera has taken for ink, and is none: the grain of the paper, and what lies around the sheet.
import type { Size } from '../geometry/geometry';

type Pixels = Uint8Array | Uint8ClampedArray;

/** The longer side of a picture has so many squares. The line of a pen is at least about as wide as one. */
const SQUARES = 300;
/** Of 255. Grain is fainter. */
const INK = 40;
// Parts of a square. A pen leaves a line in it; what fills it lies around the sheet if it leads to the edge.
const LINE = 0.1;
const FULL = 0.95;
/** Part of the picture. What is smaller is a broad stroke that leaves it. */
const LEAST_AROUND = 0.02;

/** Makes all but the ink clear. */
export function keepInk(pixels: Pixels, { width, height }: Size) {
  const square = Math.max(4, Math.ceil(Math.max(width, height) / SQUARES));
  // With an empty square all around.
  const [columns, rows] = [Math.ceil(width / square) + 2, Math.ceil(height / square) + 2];
  const ink = new Uint32Array(columns * rows);
  const squareAt = Uint16Array.from({ length: Math.max(width, height) }, (_, at) => 1 + Math.floor(at / square));
  for (let y = 0, alpha = 3; y < height; y++) {
    const row = (squareAt[y] as number) * columns;
    for (let x = 0; x < width; x++, alpha += 4) {
      const at = row + (squareAt[x] as number);
      if ((pixels[alpha] as number) > INK) ink[at] = (ink[at] as number) + 1;
    }
  }
  const around = aroundSheet(ink, columns, FULL * square * square);
  // The edge of a line reaches into the squares beside it, and that of a sheet is blurred.
  const near = [-2, -1, 0, 1, 2].flatMap(row => [-2, -1, 0, 1, 2].map(column => row * columns + column));
  const beside = [-columns, 0, columns].flatMap(row => [row - 1, row, row + 1]);
  const isKept = ink.map((_, at) =>
    Number(
      beside.some(step => (ink[at + step] ?? 0) >= LINE * square * square) && !near.some(step => around.has(at + step)),
    ),
  );
  for (let y = 0, alpha = 3; y < height; y++) {
    const row = (squareAt[y] as number) * columns;
    for (let x = 0; x < width; x++, alpha += 4) if (!isKept[row + (squareAt[x] as number)]) pixels[alpha] = 0;
  }
}

/** The full squares that lead to the edge of the picture. */
function aroundSheet(ink: Uint32Array, columns: number, full: number): ReadonlySet<number> {
  const found = new Set<number>();
  const isInside = (at: number) => {
    const column = at % columns;
    return at >= columns && at < ink.length - columns && column > 0 && column < columns - 1;
  };
  const open = Array.from(ink.keys()).filter(at => !isInside(at));
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    for (const next of [at - 1, at + 1, at - columns, at + columns]) {
      if (!isInside(next) || found.has(next) || (ink[next] as number) < full) continue;
      found.add(next);
      open.push(next);
    }
  }
  return found.size >= LEAST_AROUND * ink.length ? found : new Set();
}
