import type { GrayImage } from './grayImage';
import type { PixelBox } from './pixelBox';

/** Dark pixels along a row or column that hang together, and the rows or columns over which they go on. */
interface Segment {
  start: number;
  end: number;
  first: number;
  last: number;
}

export interface Stroke extends PixelBox {
  /** The stroke is where a dark area ends, be it drawn or not. */
  isBorder: boolean;
}

/** The thin straight lines of one direction, both ends included. */
export function findStrokes(
  { width, height, data }: GrayImage,
  isVertical: boolean,
  minLength: number,
  maxThickness: number,
  /** The shade from which on a pixel is paper. */
  paper: number,
): Stroke[] {
  const [lines, length] = isVertical ? [width, height] : [height, width];
  const [lineStep, step] = isVertical ? [1, width] : [width, 1];

  const border = Math.ceil(maxThickness / 6);
  /** Such as the head of a table, through which its lines go on. Its border counts as a thin line. */
  function isInDarkArea(line: number, pixel: number) {
    const isDark = (away: number) =>
      line + away >= 0 && line + away < lines && (data[pixel + away * lineStep] as number) < paper;
    return (isDark(-maxThickness) || isDark(maxThickness)) && isDark(-border) && isDark(border);
  }

  function runsOf(line: number) {
    const runs: [start: number, end: number][] = [];
    let [start, end] = [-1, -1];
    for (let at = 0, pixel = line * lineStep; at < length; at++, pixel += step) {
      if ((data[pixel] as number) >= paper || isInDarkArea(line, pixel)) continue;
      // One pixel may be missing.
      if (end < 0 || at - end > 2) {
        if (end >= 0 && end - start + 1 >= minLength) runs.push([start, end]);
        start = at;
      }
      end = at;
    }
    if (end >= 0 && end - start + 1 >= minLength) runs.push([start, end]);
    return runs;
  }

  /** Beside a stroke there is paper, and not the rest of a dark area. */
  function isLight(line: number, { start, end }: Segment) {
    if (line < 0 || line >= lines) return true;
    let light = 0;
    for (let at = start; at <= end; at++) if ((data[line * lineStep + at * step] as number) >= paper) light++;
    return light >= 0.6 * (end - start + 1);
  }

  const found: Segment[] = [];
  let open: Segment[] = [];
  for (let line = 0; line < lines; line++) {
    for (const [start, end] of runsOf(line)) {
      const joined = open.find(segment => {
        const shorter = Math.min(segment.end - segment.start, end - start);
        return (
          segment.last === line - 1 && Math.min(segment.end, end) - Math.max(segment.start, start) >= 0.5 * shorter
        );
      });
      if (!joined) {
        const segment = { start, end, first: line, last: line };
        found.push(segment);
        open.push(segment);
        continue;
      }
      joined.start = Math.min(joined.start, start);
      joined.end = Math.max(joined.end, end);
      joined.last = line;
    }
    if (open.length) open = open.filter(({ last }) => last === line);
  }

  return found.flatMap(segment => {
    const { start, end, first, last } = segment;
    const [above, below] = [isLight(first - 2, segment), isLight(last + 2, segment)];
    if (last - first + 1 > maxThickness || !(above || below)) return [];
    // Such a border is as thin as other lines.
    const [from, to] = [above ? first : last - 1, below ? last : first + 1];
    const box = isVertical ? { x0: from, x1: to, y0: start, y1: end } : { x0: start, x1: end, y0: from, y1: to };
    return [{ ...box, isBorder: !(above && below) }];
  });
}
