import { ellipsePath, pathOf } from '../../comments/file/contentPaths';
import { inflate, type Point } from '../../document/geometry';
import type { Edges } from '../edges';
import type { RegistrationStyle } from '../printLayout';
import type { Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { inBlack, type MarkLines } from './markLines';

/** What the marks at the upper and lower edge take, to both sides of `x`. */
export interface ClearZone {
  x: number;
  clear: number;
}

/** How far its cross reaches from the centre of a mark, for a radius of 1. */
const REACH = 1.6;

const clearanceOf = (radius: number) => REACH * radius + mm(1);

/** At the middle of each edge, or beside it. `margins` are what is left free around pages and bleed. */
export function drawRegistrationMarks(
  sheet: Sheet,
  margins: Edges,
  taken: MarkLines,
  style: RegistrationStyle = 'circle',
): ClearZone | null {
  const { width, height } = sheet;
  const radiusOf = (margin: number) => Math.min(mm(2.5), margin / 4);
  const widest = Math.max(radiusOf(margins.top), radiusOf(margins.bottom));
  const clear = clearanceOf(widest);
  const x = clearSpot(width / 2, taken.xs, clear, width);
  const y = clearSpot(
    height / 2,
    taken.ys,
    clearanceOf(Math.max(radiusOf(margins.left), radiusOf(margins.right))),
    height,
  );

  const draw = (center: Point, margin: number) => {
    const radius = radiusOf(margin);
    if (radius >= 1) sheet.write(...inBlack(...registrationMark(center, radius, style)));
  };
  draw([x, height - margins.top / 2], margins.top);
  draw([x, margins.bottom / 2], margins.bottom);
  draw([margins.left / 2, y], margins.left);
  draw([width - margins.right / 2, y], margins.right);
  return widest >= 1 ? { x, clear } : null;
}

/** The place nearest to the middle that is clear of what is taken and of the ends; the middle if there is none. */
export function clearSpot(middle: number, taken: readonly number[], clearance: number, length: number): number {
  const isFree = (at: number) =>
    at > clearance && at < length - clearance && taken.every(other => Math.abs(at - other) >= clearance - 0.01);
  const places = [middle, ...taken.flatMap(at => [at - clearance, at + clearance])].filter(isFree);
  return places.toSorted((a, b) => Math.abs(a - middle) - Math.abs(b - middle))[0] ?? middle;
}

function registrationMark([x, y]: Point, radius: number, style: RegistrationStyle): string[] {
  const circle = (radius: number) => ellipsePath(inflate([x, y, x, y], radius));
  if (style === 'star') return [...sectors([x, y], radius), circle(radius), 'S'];
  const reach = REACH * radius;
  const cross = `${pathOf([
    [x - reach, y],
    [x + reach, y],
  ])} ${pathOf([
    [x, y - reach],
    [x, y + reach],
  ])} S`;
  if (style === 'cross') return [cross];
  return [circle(radius), 'S', ...(style === 'target' ? [circle(radius / 2), 'f'] : []), cross];
}

/** Every other sixteenth of a circle. */
function sectors([x, y]: Point, radius: number): string[] {
  const onCircle = (sixteenth: number): Point => {
    const angle = (sixteenth * Math.PI) / 8;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  };
  const starts = Array.from({ length: 8 }, (_, index) => 2 * index);
  return [...starts.map(start => pathOf([[x, y], onCircle(start), onCircle(start + 1)], true)), 'f'];
}
