// The numbers that pages have printed on them, which count on when a page comes between.
import { roman } from '../../document/pageLabels';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { extentsAt } from './pushes';

interface Figure {
  start: number;
  end: number;
  value: number;
}

/** « iv », « – IV – » or « page iv », but no item « ii) ». */
export const ROMAN_PAGE = /^(\s*(?:[–—-]\s*|page\s+)?)([ivxl]+)(?=\s*[–—-]?\s*$)/i;

function romanIn(text: string): Figure | undefined {
  const [, before = '', word = ''] = ROMAN_PAGE.exec(text) ?? [];
  const value = word && numberFrom(word);
  // « II » may stand above a chapter.
  const isSure = before.trim() || word === word.toLowerCase();
  return value && isSure ? { start: before.length, end: before.length + word.length, value } : undefined;
}

const ROMAN_VALUES: Record<string, number> = { i: 1, v: 5, x: 10, l: 50 };

/** Nothing where it is no number. */
export function numberFrom(written: string): number {
  if (/\d/.test(written)) return Number(written);
  const letters = Array.from(written.toLowerCase(), letter => ROMAN_VALUES[letter] ?? 0);
  const value = letters.reduce((sum, one, at) => sum + (one < (letters[at + 1] ?? 0) ? -one : one), 0);
  return roman(value) === written.toUpperCase() ? value : 0;
}

/** A number as the one that it replaces. */
export function writtenAs(value: number, before: string) {
  if (/\d/.test(before)) return String(value);
  return before === before.toLowerCase() ? roman(value).toLowerCase() : roman(value);
}

/** A number in a text that may be that of its page. */
export interface NumberInText extends Figure {
  /** « page 3 » */
  isNamed: boolean;
  /** « 3 / 12 » */
  total?: Figure;
}

const NUMBER =
  /(?<![\d,/]|(?<!\b(?:p|s|pag|pág))\.|[\p{L}\d]-)(\d{1,4})(?:(\s*(?:\/|sur|of|von|de)\s*)(\d{1,4}))?(?![\d/]|[.,-]\d)/giu;
/** « 3 € », « 1 200,00 » */
const OF_AMOUNT = /^\s*(?:[\p{Sc}%‰]|(?:EUR|CHF|HT|TTC)\b)|^\s\d{3}(?!\d)/u;
/** « Relevé du 1/2 » */
const OF_DATE = /(?<!\p{L})(?:le|du|au|date|vom|am|bis|on|from|el|del|al|fecha)\s*:?\s*$/iu;
const NAMED = /\b(?:page|feuillet|folio|seite|blatt|página|hoja|sheet|pag|pág|p|s)\.?\s*(?:n\s?[°º]\s*)?$/i;
/** « Section P n° 102 », « Parcelle S 11 » */
const OF_SECTION = /\p{L}\s+[PS]\s*(?:n\s?[°º]\s*)?$/u;
/** « – 3 – » is named too, but neither a range such as « 15 – 20 juin » nor an address: « Mairie – 14, rue Haute ». */
const [AFTER_DASH, BEFORE_DASH] = [/(?<!\d\s*)[–—-]\s*$/, /^\s*(?:[–—-]|$)/];

const isNamed = (before: string, after: string) =>
  (NAMED.test(before) && !OF_SECTION.test(before)) || (AFTER_DASH.test(before) && BEFORE_DASH.test(after));

export function numbersIn(text: string): NumberInText[] {
  const whole = romanIn(text);
  if (whole) return [{ ...whole, isNamed: isNamed(text.slice(0, whole.start), text.slice(whole.end)) }];
  return Array.from(text.matchAll(NUMBER)).flatMap(({ index, 0: whole, 1: number = '', 2: between = '', 3: total }) => {
    const end = index + number.length;
    const from = end + between.length;
    if (OF_AMOUNT.test(text.slice(index + whole.length))) return [];
    if (between.trim() === '/' && OF_DATE.test(text.slice(0, index))) return [];
    return {
      ...{ start: index, end, value: Number(number), isNamed: isNamed(text.slice(0, index), text.slice(end)) },
      ...(total && { total: { start: from, end: from + total.length, value: Number(total) } }),
    };
  });
}

const THINGS =
  'art|articles?|artikel|artículo|annexe?|anlage|anexo|lot|los|lote|chapitre|chapter|kapitel|capítulo|section|sección|pièce|acte|dossier|facture|invoice|rechnung|factura';
/** « Facture n° 101 », « Annexe 2 », « Lot A article 3 ». */
const OF_THING = new RegExp(
  `(?:n\\s?[°º]|\\b(?:no|nr|núm)\\.?|(?<!\\p{L})(?:${THINGS})\\.?)\\s*$|^\\P{L}*\\p{L}+\\.?\\s+$`,
  'iu',
);
/** « 12 mars 2026 », « 12. März 2026 ». */
const OF_DAY = /^(?:\s*\p{Ll}|\.\s*\p{L})/u;
const AFTER_WORD = /\p{L}\s*$/u;
const isYear = (value: number) => value >= 1900 && value < 2100;

/**
 * Invoices, annexes and days that follow each other in one file count along with its pages, too. `position` is that of the
 * page: « Budget primitif 2026 » is none of a short file.
 */
function countsOther(text: string, { start, end, value, isNamed, total }: NumberInText, position: number) {
  const [before, after] = [text.slice(0, start), text.slice(end)];
  const isOther =
    OF_THING.test(before) || OF_DAY.test(after) || ((AFTER_WORD.test(before) || isYear(value)) && value > position);
  return !isNamed && !total && isOther;
}

/** Whether the number of its page is what a text differs in from one at the same place on the page beside it. */
export function countsPages(text: string, beside: string) {
  const [numbers, others] = [numbersIn(text), numbersIn(beside)];
  if (numbers.some(({ isNamed, total }) => isNamed || total)) return true;
  const changed = numbers.flatMap((number, at) => {
    const by = number.value - (others[at]?.value ?? Infinity);
    return by ? { number, by } : [];
  });
  const [only, ...more] = changed;
  if (!only || more.length) return false;
  const { number, by } = only;
  return Math.abs(by) === 1 && !isYear(number.value) && !countsOther(text, number, number.value);
}

/** The numbers of the things that a header names: « Facture n° 101 ». */
export const numbersOfThings = (text: string) =>
  numbersIn(text).flatMap(({ start, value, isNamed, total }) =>
    !isNamed && !total && OF_THING.test(text.slice(0, start)) ? value : [],
  );

/** A number that counts along with the pages. */
export interface PageNumber extends NumberInText {
  block: TextBlock;
  /** « 7a » came between others before: what follows it isn't known. */
  isLettered?: true;
  /** Another one on the same page: « Feuillet n° 3 » above, and « 3 » below. */
  other?: PageNumber;
}

interface Candidate extends PageNumber {
  says: string;
  height: number;
  /** « Lettre 3/12 », « Arrêté n° 3/26 » */
  isOfThing: boolean;
  /** « voir page 1 » */
  isReference: boolean;
}

const REFERENCE = /\p{L}\s+\p{Ll}[\p{L}.]*\s*(?:n\s?[°º]\s*)?$/u;

/** Of the height of a page, from its edges. */
const EDGE = 0.14;
const SAME_HEIGHT = 3;

/** What stands at the head and the foot of a page. */
function textsAtEdges({ blocks, geom: { view, rotation }, textOf }: NumberedPage) {
  const [bottom, top] = extentsAt(view, rotation).perp;
  const edge = EDGE * (top - bottom);
  return blocks.flatMap(block => {
    const [low, high] = extentsAt(block.bbox, rotation).perp;
    return high > bottom + edge && low < top - edge ? [] : { block, text: textOf(block), height: low - bottom };
  });
}

/** In points: rows stand no further apart. */
const ROWS_APART = 40;

const inAnyRow = (text: string) => text.replace(/\d+/g, '#').trim();

/** Above or below others of its kind: the days in the rows of a ledger, « 02/02 » and « 03/02 ». */
function isInRows({ lines: [first, ...more], bbox, key }: TextBlock, { blocks, geom: { rotation } }: NumberedPage) {
  const says = inAnyRow(first?.text ?? '');
  if (more.length) return more.every(({ text }) => inAnyRow(text) === says);
  const { along, perp } = extentsAt(bbox, rotation);
  return blocks.some(other => {
    if (other.key === key || inAnyRow(other.flowText) !== says) return false;
    const place = extentsAt(other.bbox, rotation);
    const apart = Math.abs(place.perp[0] - perp[0]);
    return Math.abs(place.along[0] - along[0]) < SAME_HEIGHT && apart > SAME_HEIGHT && apart < ROWS_APART;
  });
}

function candidatesOn(page: NumberedPage, position: number) {
  const candidates = textsAtEdges(page).flatMap(({ block, text, height }): Candidate[] =>
    numbersIn(text).flatMap(number => {
      if (countsOther(text, number, position)) return [];
      const end = number.total?.end ?? number.end;
      const says = `${text.slice(0, number.start)}#${text.slice(end)}`;
      // « Facture n° 101, page 1 »
      const isSure = number.isNamed || number.total;
      const before = text.slice(0, number.start);
      return {
        ...{ ...number, block, says: isSure ? says.replace(/\d+/g, '#') : says, height },
        isOfThing: !number.isNamed && OF_THING.test(before),
        isReference: number.isNamed && REFERENCE.test(before),
      };
    }),
  );
  return candidates.filter(({ isNamed, block }) => isNamed || !isInRows(block, page));
}

/** « 7a », « page 7 bis » */
const LETTERED =
  /^[^\p{L}\d]*(?:(?:page|feuillet|folio|seite|blatt|página|hoja|sheet|pág|p)\.?\s*)?(\d{1,4})\s?([a-z]|bis|ter|quater)?[^\p{L}\d]*$/iu;
const LATIN = ['bis', 'ter', 'quater'];

/** Pages that came between others of a finished document: « 7, 7a, 7b, 8 ». */
function letteredNumbers(pages: readonly (NumberedPage | undefined)[]): (PageNumber | undefined)[] {
  const found = pages.map(page =>
    (page ? textsAtEdges(page) : []).flatMap(({ block, text, height }) => {
      const [, number = '', letter = ''] = LETTERED.exec(text) ?? [];
      if (!number) return [];
      const start = text.indexOf(number);
      const order = letter.length > 1 ? LATIN.indexOf(letter.toLowerCase()) + 1 : letter && numberOfLetter(letter);
      const place = { start, end: start + number.length, value: Number(number) };
      return { ...place, block, height, order: order || 0, isNamed: true, isLettered: true as const };
    }),
  );
  return found.map((own, at) =>
    own.find(({ value, order, height }) => {
      const isBeside = (by: number) =>
        found[at + by]?.some(
          other => other.value === value && other.order === order + by && Math.abs(other.height - height) < SAME_HEIGHT,
        );
      return order > 0 && (isBeside(-1) || isBeside(1));
    }),
  );
}

const numberOfLetter = (letter: string) => letter.toLowerCase().charCodeAt(0) - 'a'.charCodeAt(0) + 1;

export interface NumberedPage {
  blocks: readonly TextBlock[];
  geom: PageGeom;
  /** What a paragraph says now. */
  textOf(block: TextBlock): string;
}

/** How far apart two pages can be that tell that their numbers count. */
export const REACH = 3;

const looksLike = (one: Candidate, other: Candidate) =>
  other.says === one.says && Math.abs(other.height - one.height) < SAME_HEIGHT;

/** The first page of a letter may have another footer: « 1 / 2 » and « 2 / 2 » tell it by themselves. */
const countsWith = (one: Candidate, other: Candidate, apart: number) =>
  other.value - one.value === apart &&
  other.total?.value === one.total?.value &&
  (looksLike(one, other) || (!!one.total && Math.abs(apart) === 1));

/**
 * The printed numbers of pages that follow each other, where it is certain that they count along with these: undefined for
 * other pages. « 2 / 12 » tells it by itself, and « page 1 » where there is no other page. They may be a part of `count`
 * pages, that begins after `from` of them.
 */
export function printedNumbers(
  pages: readonly (NumberedPage | undefined)[],
  part: { from?: number; count?: number } = {},
): (PageNumber | undefined)[] {
  const numbers = countingNumbers(pages, part);
  const others = countingNumbers(
    pages.map((page, at) => {
      const known = numbers[at]?.block;
      return page && known && { ...page, blocks: page.blocks.filter(block => block !== known) };
    }),
    part,
  );
  const lettered = letteredNumbers(pages);
  const isCounted = countsBeside(numbers, others, { count: pages.length, ...part });
  return numbers.map((number, at) => {
    const own = lettered[at];
    // Where the pages have other numbers, « 6 A » and « 6 B » are classes.
    if (!number || number.block === own?.block) return own ?? number;
    const other = isCounted ? others[at] : undefined;
    return other ? { ...number, other } : number;
  });
}

/** Whether others number the pages, too. The days or rows at the top of a statement can count by chance. */
function countsBeside(
  numbers: readonly (Candidate | undefined)[],
  others: readonly (Candidate | undefined)[],
  { from = 0, count }: { from?: number; count: number },
): boolean {
  const both = numbers.flatMap((number, at) => {
    const other = others[at];
    return number && other ? [{ at, other, apart: other.value - number.value }] : [];
  });
  const isWhole = (total: number) => both.some(({ other }) => other.value === total && other.total?.value === total);
  return (
    both.length >= Math.min(2, count) &&
    both.every(({ at, other: { isNamed, isReference, says, total, value }, apart }, index) => {
      // « Dossier 99-G 2/4 »
      if (total?.value === count && value === from + at + 1) return true;
      if (isNamed) return !isReference || !!total || apart === both[0]?.apart;
      if (says !== '#' || (total && (value > total.value || !isWhole(total.value)))) return false;
      const last = both[index - 1];
      // Those of each letter may begin anew.
      return !apart || value === 1 || value - (last?.other.value ?? 0) === at - (last?.at ?? -1);
    })
  );
}

/** Where « 4/3 » follows, « 1/3 » is no page either. */
function withoutDays(found: readonly Candidate[][]): readonly Candidate[][] {
  const days = found.flat().filter(({ value, isNamed, total }) => !isNamed && total && value > total.value);
  const isDay = (one: Candidate) => days.some(day => day.total?.value === one.total?.value && looksLike(one, day));
  return days.length ? found.map(candidates => candidates.filter(one => !isDay(one))) : found;
}

function countingNumbers(
  pages: readonly (NumberedPage | undefined)[],
  { from = 0, count = pages.length }: { from?: number; count?: number },
): (Candidate | undefined)[] {
  const found = withoutDays(pages.map((page, at) => (page ? candidatesOn(page, from + at + 1) : [])));
  if (count === 1) {
    const first = found[0]?.filter(({ value, total }) => value === 1 && (total?.value ?? 1) === 1);
    return [first?.find(({ isNamed, total }) => isNamed || total) ?? first?.find(({ says }) => says === '#')];
  }
  const countsAll = (at: number) => (one: Candidate) => one.value === from + at + 1 && one.total?.value === count;
  const counting = found.map((candidates, at) => {
    const certain = candidates.filter(
      one =>
        countsAll(at)(one) ||
        (!one.isOfThing &&
          found.some(
            (others, index) =>
              index !== at && Math.abs(index - at) <= REACH && others.some(other => countsWith(one, other, index - at)),
          )),
    );
    // Notes can count along by chance: « voir la pièce n° 5 ».
    const isSure = ({ isNamed, total, isOfThing }: Candidate) => !isOfThing && (isNamed || total);
    return certain.find(isSure) ?? certain.find(({ isOfThing }) => !isOfThing) ?? certain[0];
  });
  const certain = counting.map(number => (number?.isOfThing ? undefined : number));
  return counting.map((number, at) => certain[at] ?? aloneIn(found[at] ?? [], certain, at) ?? number);
}

/** The number of a page that none beside it has told: of one that looks different, or of a letter of a single page. */
function aloneIn(candidates: readonly Candidate[], counting: readonly (Candidate | undefined)[], at: number) {
  const [before, after] = [
    counting.findLastIndex((one, index) => one && index < at),
    counting.findIndex((one, index) => one && index > at),
  ];
  const [last, next] = [counting[before], counting[after]];
  if (last && next && next.value - last.value === after - before)
    return candidates.find(
      ({ value, total, isNamed, says }) =>
        value === last.value + at - before && total?.value === last.total?.value && (isNamed || total || says === '#'),
    );
  // That on the first page of a letter is often left out.
  const begins = ({ value }: Candidate) => value === 1 || (value === 2 && at > 0 && before < at - 1);
  return candidates.find(
    one =>
      begins(one) &&
      !one.isOfThing &&
      ((one.isNamed && !one.isReference) ||
        one.total?.value === 1 ||
        counting.some(other => other && looksLike(one, other))),
  );
}

/** Where a page stands among those that count together, such as those of one letter. */
export interface CountedPage {
  part: number;
  /** Its number, also where that isn't printed. */
  value: number;
  total: number | undefined;
}

/** How the pages of a document count, by their printed numbers. `counted` has nothing for those of which that isn't certain. */
export function countPages(numbers: readonly (PageNumber | undefined)[]) {
  if (numbers.some(number => number?.isLettered)) return { countsAll: false, counted: numbers.map(() => undefined) };
  const printed = numbers.flatMap((number, at) =>
    number ? { at, value: number.value, total: number.total?.value } : [],
  );
  const totals = printed.flatMap(({ total }) => total ?? []);
  /** Though their numbers may begin anew, their totals are that of the document. */
  const countsAll = totals.length > 0 && totals.every(total => total === numbers.length);
  const counted: (CountedPage | undefined)[] = numbers.map(() => undefined);
  const doubtful = new Set<number>();
  for (const [part, { at, value, total }] of printed.entries()) {
    const last = printed[part - 1];
    const goesOn = last && value > last.value && total === last.total ? counted[last.at] : undefined;
    const own = goesOn?.part ?? part;
    // Pages between them that have no number may be the first ones of another part.
    if (last && goesOn && at - last.at >= value) doubtful.add(own);
    for (let index = (last?.at ?? -1) + 1; index <= at; index++) {
      const number = value - (at - index);
      if (number > 0) counted[index] = { part: own, value: number, total };
    }
  }
  if (!countsAll)
    for (const [index, page] of counted.entries()) {
      const last = counted[index - 1];
      if (!page && last?.total && last.value < last.total) counted[index] = { ...last, value: last.value + 1 };
    }
  return { countsAll, counted: counted.map(page => (page && doubtful.has(page.part) ? undefined : page)) };
}
