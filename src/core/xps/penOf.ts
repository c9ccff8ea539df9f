/*
 * Turns the stroke attributes of an element into PDF graphics state operators, one string per
 * setting. Join, cap, miter limit and dashes are written only where they differ from PDF's
 * defaults, so the result counts on a state that still has those defaults.
 */
import { formatNumber, operator } from '../content/writeContent';
import { numbersOf } from './numberScanner';
import { numberIn } from './values';
import { attribute, type XmlNode } from './xpsElement';

const JOINS: Readonly<Record<string, number>> = { Round: 1, Bevel: 2 };
const CAPS: Readonly<Record<string, number>> = { Round: 1, Square: 2 };
const USUAL_MITER = 10;

/** How a path is stroked, as operators. PDF has one kind of end for a line and its dashes. */
export function penOf(node: XmlNode): string[] {
  const width = numberIn(node, 'StrokeThickness') ?? 1;
  // XPS counts dashes in line widths, PDF in units: "2 1" at a width of 3 becomes [6 3].
  const dashes = numbersOf(attribute(node, 'StrokeDashArray')).map(length => formatNumber(length * width));
  // PDF allows neither negative lengths nor a pattern of zeros alone. Such a list, or an empty
  // one, gives a solid line.
  const isDashed = dashes.some(length => Number(length) > 0) && dashes.every(length => Number(length) >= 0);
  const join = JOINS[attribute(node, 'StrokeLineJoin') ?? ''] ?? 0;
  const cap = CAPS[attribute(node, isDashed ? 'StrokeDashCap' : 'StrokeStartLineCap') ?? ''] ?? 0;
  const miter = numberIn(node, 'StrokeMiterLimit') ?? USUAL_MITER;
  return [
    operator('w', width),
    ...(join ? [operator('j', join)] : []),
    ...(cap ? [operator('J', cap)] : []),
    ...(miter !== USUAL_MITER ? [operator('M', Math.max(1, miter))] : []),
    ...(isDashed ? [`[${dashes.join(' ')}] ${formatNumber((numberIn(node, 'StrokeDashOffset') ?? 0) * width)} d`] : []),
  ];
}
