import { batesNumber } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { inRange, spansOf } from '../decorations/pageRange';
import { bandsFor } from '../decorations/sections';

/** Where other texts may begin; each of these, or one of the next two, is the first page with them. */
const startsOf = ({ range, sections = [] }: HeaderFooterSettings) =>
  [...new Set([1, ...spansOf(range).map(({ from }) => Math.max(1, from)), ...sections.map(({ start }) => start)])]
    .flatMap(start => [start, start + 1, start + 2])
    .sort((a, b) => a - b);

/** The first number that stands on a page of files with so many pages. Nothing when none does. */
export function firstPrinted(settings: HeaderFooterSettings, pageCounts: readonly number[]) {
  const starts = startsOf(settings);
  let before = 0;
  for (const count of pageCounts) {
    for (const page of starts) {
      const counter = page <= count && inRange(settings.range, page) && printedCounter(settings, page, count);
      if (counter) return { number: batesNumber(counter, before + page), digits: counter.digits };
    }
    before += count;
  }
  return undefined;
}

function printedCounter(settings: HeaderFooterSettings, page: number, count: number) {
  const { header, footer } = bandsFor(settings, page, count);
  const text = [header, footer].flatMap(({ left, center, right }) => [left, center, right]).join(' ');
  const { bates, batesMore = [] } = settings;
  return [bates, ...batesMore].find((_counter, rank) => text.includes(rank === 0 ? '{bates}' : `{bates${rank + 1}}`));
}
