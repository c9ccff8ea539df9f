import type { Edges, RegistrationStyle } from '../printLayout';
import type { Sheet } from '../sheet';
import type { MarkLines } from './markLines';

/** What the marks at the upper and lower edge take, to both sides of `x`. */
export interface ClearZone {
  x: number;
  clear: number;
}

/** At the middle of each edge, or beside it. `margins` are what is left free around pages and bleed. */
export function drawRegistrationMarks(
  sheet: Sheet,
  margins: Edges,
  taken: MarkLines,
  style: RegistrationStyle = 'circle',
): ClearZone | null {
  return null;
}
