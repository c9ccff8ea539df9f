/*
 * Works out what has to be hidden on the reference's side of a report because the document marks
 * it for redaction. The tables of zones and words are made once, and the returned function looks
 * them up for each pair of page indices.
 */
import type { CompareOutcome } from '../../../core/comparison/difference';
import type { Pages } from '../../../core/document/pageList';
import { redactionCount } from '../../../core/redaction/redactionPlan';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { groupBy } from '../../../shared/groupBy';
import type { PageCovers } from '../../pdf/comparison/report/pageComparer';

/** What of the reference is to be covered beside these pages; nothing where no page is marked. */
export function marksOn(pages: Pages, { marked, options }: CompareOutcome) {
  // Callers take undefined to mean that no redaction is marked.
  if (!isMarked(pages)) return undefined;
  const zones = adoptForeignRedactions(pages).map(({ redactions }) => redactions);
  const words = groupBy(marked?.reference ?? [], ({ page }) => page);
  return (document: number | null, reference: number | null): PageCovers => ({
    reference: options.openIsOld ? 1 : 0,
    zones: document === null ? [] : (zones[document] ?? []),
    words: reference === null ? [] : (words.get(reference) ?? []).flatMap(({ rects }) => rects),
  });
}

export const isMarked = (pages: Pages) => redactionCount(pages) > 0;
