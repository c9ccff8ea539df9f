import type { Pages } from '../document/pageList';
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

export const redactionCount = (pages: Pages) =>
  pages.reduce((count, page) => count + page.redactions.length, foreignRedactionCount(pages));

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
