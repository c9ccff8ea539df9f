import type { Rect, Size } from '../../geometry/geometry';
import { french } from '../../i18n';

/** Upright, in points. */
export const PAPER_SIZES = [
  { id: 'A4', label: french('A4'), width: 595.28, height: 841.89 },
  { id: 'A3', label: french('A3'), width: 841.89, height: 1190.55 },
  { id: 'A5', label: french('A5'), width: 419.53, height: 595.28 },
  { id: 'letter', label: french('Lettre US'), width: 612, height: 792 },
  { id: 'legal', label: french('Légal US'), width: 612, height: 1008 },
] as const;

/** The box of a page that is shown in another size. Its top left corner, as seen, stays where it is. */
export function paperBox([x0, y0, x1, y1]: Rect, rotation: number, { width, height }: Size): Rect {
  if (rotation === 90) return [x0, y0, x0 + height, y0 + width];
  if (rotation === 180) return [x1 - width, y0, x1, y0 + height];
  if (rotation === 270) return [x1 - height, y1 - width, x1, y1];
  return [x0, y1 - height, x0 + width, y1];
}
