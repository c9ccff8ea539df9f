// Tells paper from what is on it: a pencilled word counts, what a scanner adds does not.
import { at, type Pixels } from '../viewer/pixels/pixels';

/** The paper's tone is taken in squares of this side: it changes over a page, as towards the fold of a book. */
const SQUARE = 32;
/** By so much a point must differ from the paper. A hard pencil reaches twice as much, a scanner's noise a fifth. */
const CONTRAST = 20;
/** A square that differs more is not paper but a picture. */
const MOST_SHADE = 60;
const DARK = 128;
/** Of the points away from the edges. So much needs no closer look. */
const MUCH_INK = 0.02;

// In millimetres.
const SPECK = 2;
/** How far the scanner's dark edges reach into the page. */
const EDGE = 10;
const LINE = 1;
/** Of the hole itself or of its shadow, which may be a part of a ring. */
const HOLE = 8;
/** Where files have their rings: so far from an edge of the paper, and from that edge's middle. Only some have the outer two. */
const RINGS = { fromEdge: 12, inner: 40, outer: 120, tolerance: 5 } as const;

/** Points that hang together, or nearly so. */
interface Mark {
  left: number;
  top: number;
  right: number;
  bottom: number;
  points: number;
  /** Some points lie farther from the page's edges than scanners darken these. */
  isInside: boolean;
}

/** Whether a page shows nothing. About four points a millimetre are enough. */
export function isBlankPicture(pixels: Pixels, width: number, height: number, perMm: number): boolean {
  const tones = tonesOf(pixels);
  const squares = squaresOf(tones, width, height);
  const page = median(squares.map(({ tone }) => tone));
  if (page < DARK) return false;

  const edge = EDGE * perMm;
  const isInside = (x: number, y: number) => Math.min(x, y, width - 1 - x, height - 1 - y) > edge;
  const ink = new Uint8Array(tones.length);
  let inside = 0;
  for (const { left, top, right, bottom, tone } of squares) {
    const paper = Math.abs(tone - page) > MOST_SHADE ? page : tone;
    for (let y = top; y < bottom; y++) {
      for (let x = left; x < right; x++) {
        if (Math.abs(at(tones, y * width + x) - paper) <= CONTRAST) continue;
        ink[y * width + x] = 1;
        if (isInside(x, y)) inside++;
      }
    }
  }
  if (inside > MUCH_INK * tones.length) return false;

  const rings = new Set<number>();
  for (let point = ink.indexOf(1); point >= 0; point = ink.indexOf(1, point)) {
    const mark = takeMark(ink, width, height, point, isInside);
    if (isScannersOwn(mark, width, height, perMm)) continue;
    const ring = ringAt(mark, width / perMm, height / perMm, perMm);
    if (ring === undefined) return false;
    rings.add(ring);
  }
  // A page number in a corner may stand where outer rings are.
  return !rings.has(RINGS.outer) || rings.has(RINGS.inner);
}

/** The darkest part of each colour: a light yellow differs from white in nothing else. */
function tonesOf(pixels: Pixels) {
  const tones = new Uint8Array(pixels.length / 4);
  for (let point = 0, index = 0; point < tones.length; point++, index += 4) {
    tones[point] = Math.min(at(pixels, index), at(pixels, index + 1), at(pixels, index + 2));
  }
  return tones;
}

function squaresOf(tones: Uint8Array, width: number, height: number) {
  const squares = [];
  for (let top = 0; top < height; top += SQUARE) {
    for (let left = 0; left < width; left += SQUARE) {
      const [right, bottom] = [Math.min(left + SQUARE, width), Math.min(top + SQUARE, height)];
      // Every fourth row is enough.
      const rows = [];
      for (let y = top; y < bottom; y += 4) rows.push(...tones.subarray(y * width + left, y * width + right));
      squares.push({ left, top, right, bottom, tone: median(rows) });
    }
  }
  return squares;
}

const median = (values: readonly number[]) => Uint8Array.from(values).sort()[values.length >> 1] ?? 0;

/** Takes the points of a mark out of `ink`. Gaps of one point, as in a faint stroke, don't end it. */
function takeMark(
  ink: Uint8Array,
  width: number,
  height: number,
  first: number,
  isInside: (x: number, y: number) => boolean,
): Mark {
  const mark: Mark = { left: width, top: height, right: 0, bottom: 0, points: 0, isInside: false };
  const waiting = [first];
  ink[first] = 0;
  for (let point = waiting.pop(); point !== undefined; point = waiting.pop()) {
    const [x, y] = [point % width, Math.floor(point / width)];
    mark.points++;
    mark.left = Math.min(mark.left, x);
    mark.right = Math.max(mark.right, x);
    mark.top = Math.min(mark.top, y);
    mark.bottom = Math.max(mark.bottom, y);
    mark.isInside ||= isInside(x, y);
    for (let row = Math.max(y - 2, 0); row <= Math.min(y + 2, height - 1); row++) {
      for (let column = Math.max(x - 2, 0); column <= Math.min(x + 2, width - 1); column++) {
        const next = row * width + column;
        if (!ink[next]) continue;
        ink[next] = 0;
        waiting.push(next);
      }
    }
  }
  return mark;
}

function isScannersOwn(mark: Mark, width: number, height: number, perMm: number) {
  const { left, top, right, bottom, isInside } = mark;
  const [across, down] = [(right - left + 1) / perMm, (bottom - top + 1) / perMm];
  if (Math.max(across, down) < SPECK) return true;

  const touches = left <= 2 || top <= 2 || right >= width - 3 || bottom >= height - 3;
  // Dust on the glass draws a line down the whole page.
  const isLine = Math.min(across, down) <= LINE && (right - left > 0.9 * width || bottom - top > 0.9 * height);
  if (touches && (!isInside || isLine)) return true;
  return Math.max(across, down) <= HOLE && isPunched(mark, width, height, perMm);
}

/** A dark disc near an edge. */
function isPunched({ left, top, right, bottom, points }: Mark, width: number, height: number, perMm: number) {
  const [across, down] = [right - left + 1, bottom - top + 1];
  const isDisc = points > 0.7 * across * down && Math.max(across, down) < 1.3 * Math.min(across, down);
  const fromEdge =
    Math.min(left + right, top + bottom, 2 * width - left - right, 2 * height - top - bottom) / 2 / perMm;
  return isDisc && fromEdge <= RINGS.fromEdge + RINGS.tolerance;
}

/** How far from the middle of an edge the ring is, of whose hole the mark is a part. In millimetres. */
function ringAt({ left, top, right, bottom }: Mark, width: number, height: number, perMm: number) {
  if (Math.max(right - left + 1, bottom - top + 1) > HOLE * perMm) return undefined;
  const [x, y] = [(left + right) / 2 / perMm, (top + bottom) / 2 / perMm];
  const isNear = (distance: number, wanted: number) => Math.abs(distance - wanted) <= RINGS.tolerance;
  const isAt = (ring: number, across: number, along: number, side: number, length: number) =>
    isNear(Math.min(across, side - across), RINGS.fromEdge) && isNear(Math.abs(along - length / 2), ring);
  return [RINGS.inner, RINGS.outer].find(ring => isAt(ring, x, y, width, height) || isAt(ring, y, x, height, width));
}
