import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';

/** The place above a line, solid or dotted, on which one writes. */
export interface WritingLine extends PixelBox {
  /** Little strokes part it into so many cells. */
  cells?: number;
}

/** Between a line and the paper. */
const CONTRAST = 45;
/** Of a dotted line, at least. */
const DRAWN = 0.3;

interface Run {
  start: number;
  end: number;
  isSolid: boolean;
}

/** What stands on a line. */
interface Stroke {
  from: number;
  to: number;
  /** It reaches up as far as one writes. */
  isDivider: boolean;
}

/** In pixels: a stroke so near to the end of a line closes it. */
const AT_END = 4;

/** From the top, then from the left. */
export function writingLines({ width, height, data }: GrayImage, dpi: number): WritingLine[] {
  const pixels = (millimetres: number) => Math.round((millimetres / 25.4) * dpi);
  const [longestGap, shortest, beside] = [pixels(1.1), pixels(8), Math.max(3, pixels(0.8))];
  const [leastHeight, mostHeight] = [pixels(3.3), pixels(6)];

  const isDarker = (at: number, than: number) => (data[than] as number) - (data[at] as number) >= CONTRAST;

  function runsOf(y: number) {
    const runs: Run[] = [];
    let [start, end, drawn] = [-1, -1, 0];
    function close() {
      const length = end - start + 1;
      if (start >= 0 && length >= shortest && drawn >= DRAWN * length)
        runs.push({ start, end, isSolid: drawn > 0.9 * length });
      [start, drawn] = [-1, 0];
    }
    for (let x = 0, at = y * width; x < width; x++, at++) {
      if (!isDarker(at, at - beside * width)) continue;
      if (start >= 0 && x - end > longestGap) close();
      if (start < 0) start = x;
      end = x;
      drawn++;
    }
    close();
    return runs;
  }

  /** A letter's foot, or the upper edge of something dark. */
  function goesOnBelow(y: number, { start, end, isSolid }: Run) {
    const row = y + beside;
    if (row >= height) return false;
    let dark = 0;
    for (let x = start; x <= end; x++) if (isDarker(row * width + x, (y - beside) * width + x)) dark++;
    return dark > (isSolid ? 0.6 : 0.15) * (end - start + 1);
  }

  /** At an end, a frame goes down from it. */
  function isTopOfFrame(y: number, { start, end }: Run) {
    const goesDown = (x: number) => {
      for (let row = y + 1; row < Math.min(height, y + leastHeight); row++)
        if (!isDarker(row * width + x, (y - beside) * width + x)) return false;
      return true;
    };
    return [start, start + 1, end - 1, end].some(goesDown);
  }

  const hasInk = (x: number, y: number, ground: number) =>
    Math.abs((data[y * width + x] as number) - ground) >= CONTRAST;

  /** From left to right. */
  function standingOn(y: number, { start, end }: Run, ground: number) {
    const found: Stroke[] = [];
    // A stroke at an end hides the line there.
    for (let x = Math.max(0, start - 2); x <= Math.min(width - 1, end + 2); x++) {
      let inked = 0;
      for (let row = Math.max(0, y - leastHeight + 1); row <= y - beside + 1; row++)
        if (hasInk(x, row, ground)) inked++;
      if (!inked) continue;
      const isDivider = inked === leastHeight - beside + 1;
      const last = found.at(-1);
      if (last?.to === x - 1) {
        last.to = x;
        last.isDivider ||= isDivider;
      } else found.push({ from: x, to: x, isDivider });
    }
    return found;
  }

  function placesOn(y: number, run: Run): WritingLine[] {
    const shades = data.subarray((y - beside) * width + run.start, (y - beside) * width + run.end + 1);
    const ground = shades.toSorted()[shades.length >> 1] as number;
    const all = standingOn(y, run, ground);
    // Little strokes may close a line: |______|
    const first = all.find(({ from }) => from - run.start <= AT_END);
    const last = all.findLast(({ to }) => run.end - to <= AT_END);
    if ([first, last].some(stroke => stroke && stroke.to - stroke.from > AT_END)) return [];
    const [left, right] = [
      Math.max(run.start, first ? first.to + 1 : 0),
      Math.min(run.end, last ? last.from - 1 : width),
    ];
    const standing = all.filter(stroke => stroke !== first && stroke !== last);
    const cells = cellsBetween(standing, run, !!first && !!last);
    if (cells) return [{ ...spaceAbove(y, left, right, ground, false), cells }];
    if (standing.some(({ isDivider, from, to }) => !isDivider || to - from > 3)) return [];
    const starts = [left, ...standing.map(({ to }) => to + 1)];
    const stops = [...standing.map(({ from }) => from - 1), right];
    return starts.flatMap((x0, index) => {
      const x1 = stops[index] as number;
      return x1 - x0 < shortest - 2 * AT_END ? [] : spaceAbove(y, x0, x1, ground, true);
    });
  }

  function spaceAbove(y: number, x0: number, x1: number, ground: number, mayGrow: boolean): PixelBox {
    let top = y - leastHeight + 1;
    const isFree = (row: number) => {
      for (let x = x0; x <= x1; x++) if (hasInk(x, row, ground)) return false;
      return true;
    };
    while (mayGrow && top > Math.max(0, y - mostHeight) && isFree(top - 1)) top--;
    return { x0, x1, y0: Math.max(0, top), y1: y - 1 };
  }

  const lines: WritingLine[] = [];
  let open: { y: number; start: number; end: number }[] = [];
  for (let y = beside; y < height; y++) {
    open = open.filter(line => y - line.y <= beside);
    for (const run of runsOf(y)) {
      const known = open.some(line => line.start <= run.end && run.start <= line.end);
      open.push({ y, ...run });
      if (known || goesOnBelow(y, run) || isTopOfFrame(y, run)) continue;
      lines.push(...placesOn(y, run));
    }
  }
  return lines;
}

/** Of even strokes, each a pixel or two wide. A single one parts a line that is closed. */
function cellsBetween(standing: readonly Stroke[], { start, end }: Run, isClosed: boolean) {
  if (standing.length < (isClosed ? 1 : 2) || standing.some(({ from, to }) => to - from > 2)) return undefined;
  const places = [start, ...standing.map(({ from, to }) => (from + to) / 2), end];
  const widths = places.slice(1).map((x, index) => x - (places[index] as number));
  const mean = (end - start) / widths.length;
  return widths.every(width => Math.abs(width - mean) <= 0.25 * mean + 1) ? widths.length : undefined;
}
