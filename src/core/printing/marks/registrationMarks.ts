import { ellipsePath, pathOf } from '../../comments/file/contentPaths';
import { inflate, type Point } from '../../geometry/geometry';
import type { Edges } from '../edges';
import type { RegistrationStyle, Turning } from '../printLayout';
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

/**
 * At the middle of each edge, or beside it. `margins` are what is left free around pages and bleed. On a back, `turned`
 * lets the marks lie behind those of the front.
 */
export function drawRegistrationMarks(
  sheet: Sheet,
  margins: Edges,
  taken: MarkLines,
  style: RegistrationStyle = 'circle',
  turned?: Turning,
): ClearZone | null {
  const { width, height } = sheet;
  const radiusOf = (margin: number) => Math.min(mm(2.5), margin / 4);
  const widest = Math.max(radiusOf(margins.top), radiusOf(margins.bottom));
  const highest = Math.max(radiusOf(margins.left), radiusOf(margins.right));
  const clear = clearanceOf(widest);
  const x = clearSpot(taken.xs, clear, width, turned === 'sideways');
  const y = clearSpot(taken.ys, clearanceOf(highest), height, turned === 'headlong');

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

/**
 * The place nearest to the middle of an edge that is clear of what is taken and of the corners; the middle if there is
 * none. Of two that are equally near it is the first one, or the last one.
 */
export function clearSpot(taken: readonly number[], clearance: number, length: number, last = false): number {
  const middle = length / 2;
  const isFree = (at: number) =>
    at > clearance && at < length - clearance && taken.every(other => Math.abs(at - other) >= clearance - 0.01);
  const places = [middle, ...taken.flatMap(at => [at - clearance, at + clearance])].filter(isFree);
  const hundredthsAway = (at: number) => Math.round(Math.abs(at - middle) * 100);
  const nearest = places.toSorted((a, b) => hundredthsAway(a) - hundredthsAway(b) || (last ? b - a : a - b));
  return nearest[0] ?? middle;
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
