import type { Rect } from '../geometry/geometry';
import { type DestResolver, destName, destOf } from '../links/destinations';
import { asList, dictAt, textAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** A text that is the same for all links that lead to one place. */
export function linkTarget(resolver: DestResolver, link: PDFDict): string | undefined {
  const address = textAt(dictAt(link, 'A'), 'URI')?.trim();
  if (address) return `uri:${address}`;
  const dest = destOf(link);
  const page = asList(dest) && resolver.pageIndexOf(dest);
  if (page !== undefined) return `page:${page}`;
  const name = destName(dest);
  return name === undefined ? undefined : `dest:${name}`;
}

/** In heights of a line: so near are the parts of a link that goes on in the next one. */
const LINE_GAP = 1.6;

/** How many links these rectangles of a page are, which all lead to one place. */
export function linkGroups(rects: readonly Rect[]): number {
  const groups: Rect[][] = [];
  for (const rect of rects) {
    const near = groups.find(group => group.some(other => isNear(other, rect)));
    if (near) near.push(rect);
    else groups.push([rect]);
  }
  return groups.length;
}

function isNear(one: Rect, other: Rect) {
  const middle = ([, bottom, , top]: Rect) => (bottom + top) / 2;
  const height = Math.max(one[3] - one[1], other[3] - other[1]);
  return Math.abs(middle(one) - middle(other)) <= LINE_GAP * height;
}
