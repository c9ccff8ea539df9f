import { groupBy } from '../../shared/groupBy';
import { type HeadingPlace, headingPlaces } from './headingPlaces';
import type { StyledParagraph } from './officeResult';
import { comparable, type PageLine } from './pageLines';

export interface LocatedParagraph extends StyledParagraph {
  /** From 0. */
  page: number;
}

/** Of a heading that shares its line with other text. */
const SOUGHT_CHARACTERS = 60;

/**
 * Finds paragraphs, given in their order, on the lines of the pages. Headings also stand in tables of contents, in
 * running headers and within the text: what counts is where they stand alone, one after the other. Of any other, the
 * first mention between its neighbours has to do. One that can't be found is left out.
 */
export function locateParagraphs(
  pages: readonly (readonly PageLine[])[],
  paragraphs: readonly StyledParagraph[],
): LocatedParagraph[] {
  const headings = paragraphs.map(({ text }) => comparable(text));
  const alone = inOrder(headings, headingPlaces(pages, headings.filter(Boolean)));
  const texts = pages.map(lines => lines.map(({ text }) => text).join(''));

  const located: LocatedParagraph[] = [];
  const ahead = [...alone];
  let page = 0;
  for (const [index, heading] of headings.entries()) {
    while ((ahead[0]?.[0] ?? index) < index) ahead.shift();
    const [from, to] = [page, ahead[0]?.[1] ?? pages.length];
    const sought = heading.slice(0, SOUGHT_CHARACTERS);
    const mention = () => texts.findIndex((text, at) => at >= from && at <= to && text.includes(sought));
    const found = heading ? (alone.get(index) ?? mention()) : -1;
    if (found < 0) continue;
    located.push({ ...(paragraphs[index] as StyledParagraph), page: found });
    page = found;
  }
  return located;
}

interface Step {
  index: number;
  place: HeadingPlace;
  next: Step | undefined;
}

/**
 * The pages of as many headings as can have a place each after that of the one before, by their indexes. Each gets its
 * last place before the next heading: what announces headings comes before them.
 */
function inOrder(headings: readonly string[], places: ReadonlyMap<string, readonly HeadingPlace[]>) {
  const same = groupBy(headings, heading => heading);
  const ranks = new Map(Array.from(same, ([heading, { length }]) => [heading, length]));
  /** Of the ways to place one heading, two headings and so on from the end, those that begin last. */
  const ways: Step[] = [];
  for (const [back, heading] of headings.toReversed().entries()) {
    const rank = (ranks.get(heading) ?? 0) - 1;
    ranks.set(heading, rank);
    for (const place of shareOf(places.get(heading) ?? [], rank, same.get(heading)?.length ?? 0)) {
      let [low, high] = [0, ways.length];
      while (low < high) {
        const middle = (low + high) >> 1;
        if ((ways[middle]?.place.first ?? 0) > place.last) low = middle + 1;
        else high = middle;
      }
      const isLater = place.first > (ways[low]?.place.first ?? -1);
      if (isLater) ways[low] = { index: headings.length - 1 - back, place, next: ways[low - 1] };
    }
  }
  const pages = new Map<number, number>();
  for (let step = ways.at(-1); step; step = step.next) pages.set(step.index, step.place.page);
  return pages;
}

/** Of headings with the same text, the third can't have the first place. A form may ask one thing a thousand times. */
function shareOf(places: readonly HeadingPlace[], rank: number, count: number) {
  const spare = places.length - count;
  return places.slice(Math.max(0, rank + Math.min(spare, 0)), rank + Math.max(spare, 0) + 1);
}
