import type { Arrangement } from '../../bridge/tabs';
import type { Rect, Size } from '../shell/shell';

const STEP = 32;

/**
 * Rectangles that fill the area without a gap: one above the other ("tileH") or side by side ("tileV"), in as many
 * lines as the smallest size asks for. Null when there are too many windows.
 */
export function tile(area: Rect, count: number, mode: Exclude<Arrangement, 'cascade'>, minimum: Size): Rect[] | null {
  if (count <= 0) return [];
  const stacked = mode === 'tileH';
  const [along, across] = stacked ? [area.height, area.width] : [area.width, area.height];
  const [minAlong, minAcross] = stacked ? [minimum.height, minimum.width] : [minimum.width, minimum.height];

  const perLine = Math.max(1, Math.min(count, Math.floor(along / minAlong)));
  const lines = Math.ceil(count / perLine);
  if (Math.floor(across / lines) < minAcross) return null;

  const fullLine = Math.ceil(count / lines);
  return Array.from({ length: count }, (_, index) => {
    const line = Math.floor(index / fullLine);
    const inLine = Math.min(fullLine, count - line * fullLine);
    const [a, acrossSize] = share(across, line, lines);
    const [b, alongSize] = share(along, index - line * fullLine, inLine);
    return stacked
      ? { x: area.x + a, y: area.y + b, width: acrossSize, height: alongSize }
      : { x: area.x + b, y: area.y + a, width: alongSize, height: acrossSize };
  });
}

/** Start and size of one of several equal parts of a length, in whole pixels. */
function share(length: number, part: number, parts: number): [start: number, size: number] {
  const start = Math.round((length * part) / parts);
  return [start, Math.round((length * (part + 1)) / parts) - start];
}

export function cascade(area: Rect, count: number): Rect[] {
  const width = Math.round(area.width * 0.7);
  const height = Math.round(area.height * 0.75);
  const places = Math.max(1, Math.floor((area.height - height) / STEP) + 1);
  return Array.from({ length: count }, (_, index) => {
    const shift = STEP * (index % places);
    return { x: area.x + shift, y: area.y + shift, width, height };
  });
}
