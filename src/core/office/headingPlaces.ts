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

/** Of a longer heading the beginning is enough: its end may be missing. */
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
  let length = 0;
  const lines = pages.flatMap((page, index) =>
    page.flatMap(line => {
      length += line.text.length;
      return line.text ? { ...line, page: index, end: length } : [];
    }),
  );
  const all = lines.map(({ text }) => text).join('');
  const byBeginning = groupBy(headings, heading => heading.slice(0, LONG));

  return lines.flatMap(({ page, text, end, number, emphasis }, first) => {
    const found = new Map<string, HeadingPlace>();
    const start = end - text.length;
    for (const at of new Set([start, start + number])) {
      let beginning = '';
      for (let last = first; last < lines.length && beginning.length < LONG; last++) {
        beginning = all.slice(at, Math.min(lines[last]?.end ?? length, at + LONG));
        const alone = [beginning, beginning.replace(/\d+$/, '')].flatMap(words => byBeginning.get(words) ?? []);
        for (const heading of alone) {
          if (all.startsWith(heading, at)) found.set(heading, { heading, page, first, last, emphasis });
        }
      }
    }
    return [...found.values()];
  });
}
