import { groupBy } from '../../shared/groupBy';
import type { PageLine } from './pageLines';

/** A heading that has its lines for itself, but for its number and that of a footnote. */
export interface HeadingPlace {
  heading: string;
  page: number;
  /** Its first and last line, in the order of the document. */
  first: number;
  last: number;
  emphasis: number;
}

/** Of a longer heading the end may be missing. */
const LONG = 60;

/**
 * The places of headings. They and the lines are given as comparable texts, a heading as often as it occurs. Of one that
 * stands alone more often, only the places are left where it stands out most: the others are tables of contents, an
 * agenda, an index.
 */
export function headingPlaces(
  pages: readonly (readonly PageLine[])[],
  headings: readonly string[],
): Map<string, HeadingPlace[]> {
  const places = groupBy(findAlone(pages, new Set(headings)), ({ heading }) => heading);
  for (const [heading, { length }] of groupBy(headings, heading => heading)) {
    const all = places.get(heading) ?? [];
    const least = all.map(({ emphasis }) => emphasis).sort((one, other) => other - one)[length - 1] ?? 0;
    places.set(
      heading,
      all.filter(({ emphasis }) => emphasis >= least),
    );
  }
  return places;
}

function findAlone(pages: readonly (readonly PageLine[])[], headings: ReadonlySet<string>): HeadingPlace[] {
  // Numbers of headings and pages may stand apart.
  const lines = pages.flatMap((page, index) =>
    page.filter(({ text }) => /\p{L}/u.test(text)).map(line => ({ ...line, page: index, end: 0 })),
  );
  let length = 0;
  for (const line of lines) {
    length += line.text.length;
    line.end = length;
  }
  const all = lines.map(({ text }) => text).join('');
  const byLetter = groupBy(headings, heading => heading.charAt(0));

  const found: HeadingPlace[] = [];
  for (const [first, { page, text, end, number, emphasis }] of lines.entries()) {
    const start = end - text.length;
    for (const at of new Set([start, start + number])) {
      for (const heading of byLetter.get(all.charAt(at)) ?? []) {
        if (!all.startsWith(heading, at)) continue;
        let last = first;
        while ((lines[last]?.end ?? length) < at + heading.length) last++;
        const rest = all.slice(at + heading.length, lines[last]?.end);
        const isAlone = !rest || heading.length > LONG || (/^\d+$/.test(rest) && !/\d$/.test(heading));
        if (isAlone) found.push({ heading, page, first, last, emphasis });
      }
    }
  }
  return found;
}
