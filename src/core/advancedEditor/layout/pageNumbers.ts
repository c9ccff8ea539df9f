// The numbers that pages have printed on them, which count on when a page comes between.
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { extentsAt } from './pushes';

interface Figure {
  start: number;
  end: number;
  value: number;
}

/** A number in a text that may be that of its page. */
export interface NumberInText extends Figure {
  /** « page 3 » */
  isNamed: boolean;
  /** « 3 / 12 » */
  total?: Figure;
}

const NUMBER = /(?<![\d.,/-])(\d{1,4})(?:(\s*(?:\/|sur|of|von|de)\s*)(\d{1,4}))?(?![\d/]|[.,-]\d)/gi;
const NAMED = /\b(?:page|seite|página|pag|pág|p|s)\.?\s*$/i;
/** « – 3 – » is named too, but neither a range such as « 15 – 20 juin » nor an address: « Mairie – 14, rue Haute ». */
const [AFTER_DASH, BEFORE_DASH] = [/(?<!\d\s*)[–—-]\s*$/, /^\s*(?:[–—-]|$)/];

const isNamed = (before: string, after: string) =>
  NAMED.test(before) || (AFTER_DASH.test(before) && BEFORE_DASH.test(after));

export const numbersIn = (text: string): NumberInText[] =>
  Array.from(text.matchAll(NUMBER), ({ index, 1: number = '', 2: between = '', 3: total }) => {
    const end = index + number.length;
    const from = end + between.length;
    return {
      ...{ start: index, end, value: Number(number), isNamed: isNamed(text.slice(0, index), text.slice(end)) },
      ...(total && { total: { start: from, end: from + total.length, value: Number(total) } }),
    };
  });

/** A number that counts along with the pages. */
export interface PageNumber extends NumberInText {
  block: TextBlock;
}

interface Candidate extends PageNumber {
  says: string;
  height: number;
}

/** Of the height of a page, from its edges. */
const EDGE = 0.14;
const SAME_HEIGHT = 3;

/** `textOf` tells what a paragraph says now. */
function candidatesOn(
  blocks: readonly TextBlock[],
  { view, rotation }: PageGeom,
  textOf: (block: TextBlock) => string,
) {
  const [bottom, top] = extentsAt(view, rotation).perp;
  const edge = EDGE * (top - bottom);
  return blocks.flatMap((block): Candidate[] => {
    const [low, high] = extentsAt(block.bbox, rotation).perp;
    if (high > bottom + edge && low < top - edge) return [];
    const text = textOf(block);
    return numbersIn(text).map(number => {
      const end = number.total?.end ?? number.end;
      return { ...number, block, says: `${text.slice(0, number.start)}#${text.slice(end)}`, height: low - bottom };
    });
  });
}

export interface NumberedPage {
  blocks: readonly TextBlock[];
  geom: PageGeom;
  textOf(block: TextBlock): string;
}

/** How far apart two pages can be that tell that their numbers count. */
const REACH = 3;

/**
 * The printed numbers of pages that follow each other, where it is certain that they count along with these: undefined for
 * other pages. « 2 / 12 » tells it by itself, and « page 1 » where there is no other page. They may be a part of `count`
 * pages, that begins after `from` of them.
 */
export function printedNumbers(
  pages: readonly (NumberedPage | undefined)[],
  { from = 0, count = pages.length } = {},
): (PageNumber | undefined)[] {
  const found = pages.map(page => (page ? candidatesOn(page.blocks, page.geom, page.textOf) : []));
  if (count === 1)
    return [found[0]?.find(({ value, isNamed, total }) => value === 1 && (total ? total.value === 1 : isNamed))];
  const countsAll = (at: number) => (one: Candidate) => one.value === from + at + 1 && one.total?.value === count;
  return found.map((candidates, at) => {
    const counting = candidates.filter(
      one =>
        countsAll(at)(one) ||
        found.some(
          (others, index) =>
            index !== at &&
            Math.abs(index - at) <= REACH &&
            others.some(
              other =>
                other.says === one.says &&
                other.total?.value === one.total?.value &&
                Math.abs(other.height - one.height) < SAME_HEIGHT &&
                other.value - one.value === index - at,
            ),
        ),
    );
    // Notes can count along by chance: « voir la pièce n° 5 ».
    return counting.find(({ isNamed, total }) => isNamed || total) ?? counting[0];
  });
}
