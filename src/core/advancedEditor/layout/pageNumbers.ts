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
const NAMED = /\b(?:page|feuillet|folio|seite|blatt|página|hoja|sheet|pag|pág|p|s)\.?\s*(?:n\s?[°º]\s*)?$/i;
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

/** « Facture n° 101 », « Annexe 2 ». */
const OF_THING = /(?:n\s?[°º]|\b(?:no|nr|núm)\.?)\s*$|^\P{L}*\p{L}+\.?\s+$/iu;
/** « 12 mars 2026 », « 12. März 2026 ». */
const OF_DAY = /^(?:\s*\p{Ll}|\.\s*\p{L})/u;
const AFTER_WORD = /\p{L}\s*$/u;

/**
 * Invoices, annexes and days that follow each other in one file count along with its pages, too. `position` is that of the
 * page: « Budget primitif 2026 » is none of a short file.
 */
function countsOther(text: string, { start, end, value, isNamed, total }: NumberInText, position: number) {
  const [before, after] = [text.slice(0, start), text.slice(end)];
  const isOther = OF_THING.test(before) || OF_DAY.test(after) || (AFTER_WORD.test(before) && value > position);
  return !isNamed && !total && isOther;
}

/** The numbers of the things that a header names: « Facture n° 101 ». */
export const numbersOfThings = (text: string) =>
  numbersIn(text).flatMap(({ start, value, isNamed, total }) =>
    !isNamed && !total && OF_THING.test(text.slice(0, start)) ? value : [],
  );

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

function candidatesOn({ blocks, geom: { view, rotation }, textOf }: NumberedPage, position: number) {
  const [bottom, top] = extentsAt(view, rotation).perp;
  const edge = EDGE * (top - bottom);
  return blocks.flatMap((block): Candidate[] => {
    const [low, high] = extentsAt(block.bbox, rotation).perp;
    if (high > bottom + edge && low < top - edge) return [];
    const text = textOf(block);
    return numbersIn(text).flatMap(number => {
      if (countsOther(text, number, position)) return [];
      const end = number.total?.end ?? number.end;
      const says = `${text.slice(0, number.start)}#${text.slice(end)}`;
      // « Facture n° 101, page 1 »
      const isSure = number.isNamed || number.total;
      return { ...number, block, says: isSure ? says.replace(/\d+/g, '#') : says, height: low - bottom };
    });
  });
}

export interface NumberedPage {
  blocks: readonly TextBlock[];
  geom: PageGeom;
  /** What a paragraph says now. */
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
  const found = pages.map((page, at) => (page ? candidatesOn(page, from + at + 1) : []));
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
