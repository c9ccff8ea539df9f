import type { PageRef } from '../document/pageRef';
import { intersect, type Rect } from '../geometry/geometry';
import type { Annotation } from './annotation';
import { withPartners } from './proposals';
import { annotationBounds } from './shape/bounds';

/** In points, and as a part of the smaller side: of less, nothing can be read. */
const [SLIVER, SLIVER_SHARE] = [3, 0.25];

/** By one of the zones. Forms set their fields so close to the words beside them that a zone on these touches them too. */
export const isCovered = (area: Rect, zones: readonly Rect[]) =>
  zones.some(zone => {
    const common = intersect(zone, area);
    return [0, 1].every(axis => {
      const [part = 0, ...whole] = [common, zone, area].map(rect => (rect ? sideOf(rect, axis) : 0));
      return part > 0 && part >= Math.min(SLIVER, SLIVER_SHARE * Math.min(...whole));
    });
  });

const sideOf = (rect: Rect, axis: number) => (rect[axis + 2] as number) - (rect[axis] as number);

const areasOf = (comment: Annotation) => ('quads' in comment ? comment.quads : [annotationBounds(comment)]);

/** The comments that a page will still have once what lies under its zones is removed. */
export function commentsLeft(page: Pick<PageRef, 'annotations' | 'takenComments' | 'redactions'>) {
  const { annotations, redactions } = page;
  const covered = annotations.filter(comment => areasOf(comment).some(area => isCovered(area, redactions)));
  const going = new Set(withPartners(page, covered));
  return annotations.filter(comment => !going.has(comment));
}
