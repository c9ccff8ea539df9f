import type { Pages } from '../document/pageList';
import { type Rect, shareInside } from '../geometry/geometry';
import {
  adoptForeignRedactions,
  clearRedactions,
  foreignRedactionCount,
  keepRedactions,
  removeRedaction,
} from './zones';

/** One zone of a page, or one mark of another program, by its place in the page's list. */
export type RedactionTarget = { pageId: string; zone: number } | { pageId: string; mark: number };

export interface RedactionPlan {
  /** A mark counts once, whatever it covers. */
  count: number;
  /** With the zones that are applied now, and no others. */
  toBuild: Pages;
  /** With the zones that are still marked afterwards. */
  after: Pages;
}

/** How much of the smaller one at least. Zones of lines above each other overlap less. */
const ONE_ZONE = 0.05;

/** Slanting text has several zones that lie on each other: they are seen as one. */
export const redactionCount = (pages: Pages) =>
  pages.reduce(
    (count, { redactions }) =>
      count + redactions.filter((zone, at) => !redactions.slice(0, at).some(before => overlap(before, zone))).length,
    foreignRedactionCount(pages),
  );

const overlap = (one: Rect, other: Rect) => Math.max(shareInside(one, other), shareInside(other, one)) > ONE_ZONE;

/** Without a target, all zones and marks of the document. */
export function redactionPlan(pages: Pages, target?: RedactionTarget): RedactionPlan {
  if (!target)
    return { count: redactionCount(pages), toBuild: adoptForeignRedactions(pages), after: clearRedactions(pages) };
  const { pageId } = target;
  const page = pages.find(({ id }) => id === pageId);
  if ('zone' in target) {
    const { zone } = target;
    return {
      count: page?.redactions[zone] ? 1 : 0,
      toBuild: keepRedactions(pages, ({ id }, index) => id === pageId && index === zone),
      after: removeRedaction(pages, pageId, zone),
    };
  }
  const { mark } = target;
  return {
    count: page?.foreignRedactions?.[mark] ? 1 : 0,
    toBuild: adoptForeignRedactions(clearRedactions(pages), ({ id }, rank) => id === pageId && rank === mark),
    after: pages,
  };
}
