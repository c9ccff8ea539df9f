import type { GrayImage } from '../../ocr/picture/grayImage';
import type { PixelBox } from '../../ocr/picture/pixelBox';

/** The place above a line, solid or dotted, on which one writes. */
export interface WritingLine extends PixelBox {
  /** Little strokes part it into so many cells. */
  cells?: number;
}

/** Between a line and the paper. */
const CONTRAST = 45;
/** The edge of a scanned line may jump by so many pixels. */
const UNEVEN = 1;
/** Of a dotted line, at least. */
const DRAWN = 0.3;

interface Run {
  start: number;
  end: number;
  /** How many of its pixels are dark. */
  drawn: number;
}

/** Runs that touch each other, in one row or several. */
interface Line extends Run {
  /** Its first row. */
  y: number;
  /** The one that shows most of it. */
  fullest: number;
}

const lengthOf = ({ start, end }: Run) => end - start + 1;

/** What stands on a line. */
interface Stroke {
  from: number;
  to: number;
  /** The stroke reaches up as far as one writes. */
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
      if (start >= 0 && length >= shortest && drawn >= DRAWN * length) runs.push({ start, end, drawn });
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
  function goesOnBelow(line: Line) {
    const row = line.fullest + beside;
    if (row >= height) return false;
    let dark = 0;
    for (let x = line.start; x <= line.end; x++) if (isDarker(row * width + x, (line.y - beside) * width + x)) dark++;
    const isSolid = line.drawn > 0.9 * lengthOf(line);
    return dark > (isSolid ? 0.6 : 0.15) * lengthOf(line);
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

  const lines = new Set<Line>();
  let above: (Run & { y: number; line: Line })[] = [];
  for (let y = beside; y < height; y++) {
    above = above.filter(run => y - run.y <= beside);
    for (const run of runsOf(y)) {
      const touched = above.filter(({ start, end }) => start <= run.end && run.start <= end);
      const [known, ...others] = new Set(touched.map(({ line }) => line));
      const line = known ?? { ...run, y, fullest: y };
      lines.add(line);
      above.push({ ...run, y, line });
      // The first row of a scanned line may show only parts of it.
      if (!known || y - line.y > UNEVEN) continue;
      for (const other of others) lines.delete(other);
      line.start = Math.min(line.start, run.start, ...others.map(({ start }) => start));
      line.end = Math.max(line.end, run.end, ...others.map(({ end }) => end));
      if (run.drawn <= line.drawn) continue;
      line.drawn = run.drawn;
      line.fullest = y;
    }
  }
  return [...lines].flatMap(line => (goesOnBelow(line) || isTopOfFrame(line.y, line) ? [] : placesOn(line.y, line)));
}

/** Of even strokes, each a pixel or two wide. A single one parts a line that is closed. */
function cellsBetween(standing: readonly Stroke[], { start, end }: Run, isClosed: boolean) {
  if (standing.length < (isClosed ? 1 : 2) || standing.some(({ from, to }) => to - from > 2)) return undefined;
  const places = [start, ...standing.map(({ from, to }) => (from + to) / 2), end];
  const widths = places.slice(1).map((x, index) => x - (places[index] as number));
  const mean = (end - start) / widths.length;
  return widths.every(width => Math.abs(width - mean) <= 0.25 * mean + 1) ? widths.length : undefined;
}
