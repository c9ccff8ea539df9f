// Texts that somebody has put at the foot of pages, such as initials.
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import type { DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';
import { lineText, marginOf } from './margins';
import { linesWith } from './regions';

/** In points: what was put there by hand on each page may stand so far from where it is on others. */
const NEAR = 10;
/** More of them on a page are labels, and the pages copies of one form. */
const MOST = 3;

/**
 * Takes them from the lines of the pages. In the text or the footer, they would push lines to another page, and might stand on
 * pages that nobody has initialled. `isLarge` for those in larger letters than the text: no footer has these.
 */
export function takeStamps(pages: readonly DocxPage[], isLarge: boolean): DocxPage[] {
  const texts = pages.flatMap(page => page.lines.filter(line => marginOf(line, page) !== 'footer'));
  const usual = heaviest(texts.map(line => [line.size, lineText(line).length])) ?? Infinity;
  const found = pages.flatMap(page => {
    const atFoot = page.lines.flatMap(line => {
      if (marginOf(line, page) !== 'footer' || (!isLarge && line.segments.length > 1)) return [];
      const fits = ({ cell, size = line.size }: DocxSegment) => !cell && (!isLarge || size > usual + 0.5);
      return line.segments.filter(fits).map(segment => ({ page, segment }));
    });
    return atFoot.length > MOST ? [] : atFoot;
  });
  const stamps = new Set<DocxSegment>();
  for (const alike of groupBy(found, ({ segment }) => segment.text).values()) {
    const isOne = ({ page, segment }: (typeof found)[number]) =>
      alike.some(other => other.page !== page && (isLarge || Math.abs(other.segment.x - segment.x) < NEAR));
    for (const one of alike) if (isOne(one)) stamps.add(one.segment);
  }
  if (!stamps.size) return [...pages];
  return pages.map(page => {
    const stamped = page.lines.filter(({ segments }) => segments.some(segment => stamps.has(segment)));
    const text = (line: DocxLine) =>
      stamped.includes(line) ? linesWith([line], segment => !stamps.has(segment)) : line;
    return {
      ...page,
      lines: page.lines.flatMap(text),
      stamps: [...(page.stamps ?? []), ...linesWith(stamped, segment => stamps.has(segment))],
    };
  });
}
