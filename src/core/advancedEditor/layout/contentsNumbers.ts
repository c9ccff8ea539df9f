// The numbers in a printed table of contents. They are told anew from where the headings stand, whatever has moved these.
import { groupBy } from '../../../shared/groupBy';
import type { Rect } from '../../geometry/geometry';
import { numberFrom, writtenAs } from './pageNumbers';

/** A paragraph of a page, or a text that lies on it. */
export interface TextOnPage {
  /** Unique on its page. */
  key: string;
  text: string;
  bbox: Rect;
}

/** What a page says. */
export interface PageTexts {
  id: string;
  texts: readonly TextOnPage[];
  /** The number that is printed on it, where it is certain that it counts the pages. */
  number: number | undefined;
}

/** Such as « Article 3 – Durée ........ 12 ». */
interface Line {
  page: number;
  key: string;
  /** Where its number stands in the text with that key. */
  start: number;
  end: number;
  written: string;
  value: number;
  title: string;
  /** The keys of all texts that it consists of. */
  keys: readonly string[];
  /** Without dots, a row of any table can look like it. */
  hasDots: boolean;
}

/** What a line names. */
interface Named extends Line {
  /** The id of the page, empty where it could be several ones; nothing where the document has no such page. */
  to: string | undefined;
  /** The key of the heading there, if it was found. */
  heading: string | undefined;
}

/** How the lines of one table of contents count the pages. */
interface Counting {
  /** As these are printed on them, or else in their order. */
  isPrinted: boolean;
  shift: number;
  /** The id of the page with the number 1, where they count in their order. */
  first: string | undefined;
}

interface Table {
  counting: Counting;
  lines: readonly Named[];
}

/** The document before it is changed, with what the lines of its contents name. */
export interface Contents {
  pages: readonly PageTexts[];
  tables: readonly Table[];
  /** A table of contents of which it isn't certain what it names. */
  isDoubtful: boolean;
}

/** A number that has to be another one. */
export interface ContentsChange extends Pick<Line, 'page' | 'key' | 'start' | 'end'> {
  by: string;
}

const LEAST_LINES = 3;
/** In points. */
const SAME_LINE = 2;
/** « Article 12 », as `titleOf` has it. */
const NUMBERED = /^\p{L}{3,}\d+/u;
/** In letters. */
const LEAST_TITLE = 5;
const WITH_DOTS = /(.*?)(?:\.{4,}|…{2,}|(?:\.\s){4,})[.…\s]*(\d{1,4}|[ivxl]{1,7})(?![\p{L}\d])/gu;
/** Where there are none, or where they are parted from it. */
const ALONE = /^(\s*)(\d{1,4}|[ivxl]{1,7})(?=\s*$)/;
const DOTS = /\.{4,}|…{2,}/;
const IS_CONTENTS =
  /^(?:table des mati[èe]res|sommaire|(?:table of )?contents|inhalt(?:sverzeichnis)?|[íi]ndice(?: general)?|sumario|tabla de contenidos?)$/i;

/** To compare a heading with what names it. */
export const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

/** Where only its letters and figures count. */
const titleOf = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '');

function linesOn({ texts }: PageTexts, page: number): Line[] {
  /** Programs that make a link of the line may part it from its dots, or from its number. */
  const besides = ({ key, bbox: [left, bottom] }: TextOnPage) =>
    texts.filter(
      other => other.key !== key && other.bbox[0] < left + 1 && Math.abs(other.bbox[1] - bottom) < SAME_LINE,
    );
  return texts.flatMap(own => {
    const { key, text } = own;
    const dotted = [...text.matchAll(WITH_DOTS)];
    const alone = dotted.length ? null : ALONE.exec(text);
    return (alone ? [alone] : dotted).flatMap(({ index, 0: line, 1: before = '', 2: written = '' }) => {
      const others = titleOf(before) ? [] : besides(own);
      const beside = others.map(({ text }) => text).join(' ');
      const [title, value, end] = [titleOf(before || beside), numberFrom(written), index + line.length];
      const place = { page, key, start: end - written.length, end, written, value, title };
      const keys = [key, ...others.map(({ key }) => key)];
      return value && title ? { ...place, keys, hasDots: !alone || DOTS.test(beside) } : [];
    });
  });
}

export const hasContents = (page: PageTexts) => linesOn(page, 0).length >= LEAST_LINES;

const isNamed = ({ texts }: PageTexts) => texts.some(({ text }) => IS_CONTENTS.test(plain(text)));

/** The pages whose contents go on from one to the next. */
function tablesOn(pages: readonly PageTexts[], headings: Headings): Line[][] {
  const tables: Line[][] = [];
  let last = -2;
  for (const [at, page] of pages.entries()) {
    const all = linesOn(page, at);
    const goesOn = last === at - 1;
    const naming = all.filter(({ title }) => headings(title).some(({ page }) => page > at));
    // Rows of other tables end with a number, too.
    const isList = isNamed(page) || (goesOn && naming.length >= LEAST_LINES && 2 * naming.length > all.length);
    const lines = isList ? all : all.filter(({ hasDots }) => hasDots);
    if (!lines.length || (lines.length < LEAST_LINES && !goesOn)) continue;
    if (goesOn) tables.at(-1)?.push(...lines);
    else tables.push(lines);
    last = at;
  }
  return tables;
}

interface Place {
  page: number;
  key: string;
  bbox: Rect;
}

type Headings = (title: string) => readonly Place[];

/** By their titles, where the headings of a document can stand: each text, and each of its lines. */
function headingsOf(pages: readonly PageTexts[]): Headings {
  const places = pages.flatMap(({ texts }, page) =>
    texts.flatMap(({ key, text, bbox }) =>
      Array.from(new Set([text, ...text.split('\n')].map(titleOf)), title => ({ title, page, key, bbox })),
    ),
  );
  const byTitle = groupBy(places, ({ title }) => title);
  return title => (title && byTitle.get(title)) || [];
}

const isAlike = (a: Rect, b: Rect) => Math.abs(a[0] - b[0]) < SAME_LINE && Math.abs(a[1] - b[1]) < SAME_LINE;

/** The header of each page may name its chapter. */
const withoutHeaders = (places: readonly Place[]) =>
  places.filter(({ page, bbox }) => !places.some(other => other.page !== page && isAlike(other.bbox, bbox)));

/** Whether a text is none of these lines. */
function besideLines(lines: readonly Line[]) {
  const texts = new Set(lines.flatMap(({ page, keys }) => keys.map(key => `${page} ${key}`)));
  return ({ page, key }: Omit<Place, 'bbox'>) => !texts.has(`${page} ${key}`);
}

/** That of each page, also where none is printed. */
function printedOn(pages: readonly PageTexts[]): readonly (number | undefined)[] {
  const numbers = pages.map(({ number }) => number);
  return numbers.map((number, at) => {
    if (number !== undefined) return number;
    const [before, after] = [
      numbers.findLastIndex((one, index) => index < at && one !== undefined),
      numbers.findIndex((one, index) => index > at && one !== undefined),
    ];
    const counted = [before, after].flatMap(index => (index < 0 ? [] : (numbers[index] ?? 0) + at - index));
    const possible = counted.filter(number => number > 0);
    return possible.length ? Math.min(...possible) : counted[0];
  });
}

function numbersBy({ isPrinted, shift, first }: Counting, pages: readonly PageTexts[]) {
  if (isPrinted) return printedOn(pages).map(number => (number === undefined ? undefined : number + shift));
  // What has grown before it may be another letter, which counts its own pages.
  const begins = pages.findIndex(({ id }) => id === first);
  return pages.map((_, at) => (begins < 0 ? at + 1 + shift : at - begins + 1));
}

/** What the lines of printed tables of contents name; nothing where there are none. */
export function readContents(pages: readonly PageTexts[]): Contents | undefined {
  const headings = headingsOf(pages);
  const printed = pages.map(({ number }) => number);
  const order = pages.map((_, at) => at + 1);
  let isDoubtful = false;
  const tables = tablesOn(pages, headings).flatMap((lines): Table[] => {
    const own = new Set(lines.map(({ page }) => page));
    const isHeading = besideLines(lines);
    const placesOf = ({ title }: Line) => withoutHeaders(headings(title).filter(isHeading));
    /** By how much most of them differ from such numbers. */
    function usual(numbers: readonly (number | undefined)[]) {
      const shifts = lines.flatMap(line => {
        const shifts = placesOf(line).map(({ page }) => line.value - (numbers[page] ?? Number.NaN));
        return [...new Set(shifts)].filter(shift => !Number.isNaN(shift));
      });
      const [most] = [...groupBy(shifts, shift => shift).values()].sort((a, b) => b.length - a.length);
      return { shift: most?.[0] ?? 0, count: most?.length ?? 0 };
    }
    const [byPrint, byOrder] = [usual(printed), usual(order)];
    const isPrinted = byPrint.count >= LEAST_LINES && 2 * byPrint.count >= byOrder.count;
    const { shift, count } = isPrinted ? byPrint : byOrder;
    if (count < LEAST_LINES) {
      isDoubtful ||=
        pages.some((page, at) => own.has(at) && isNamed(page)) &&
        lines.filter(({ hasDots }) => hasDots).length >= LEAST_LINES;
      return [];
    }
    const counting = { isPrinted, shift, first: pages[-shift]?.id };
    const numbers = numbersBy(counting, pages);
    /** A heading can go on in a second text, or its paragraph on the same line. One of them may have got other words. */
    const isPartOf = ({ title }: Line, text: string) =>
      Math.min(title.length, text.length) >= LEAST_TITLE &&
      (title.startsWith(text) ||
        text.startsWith(title) ||
        (text.length < 2 * title.length &&
          NUMBERED.exec(title)?.[0] === NUMBERED.exec(text)?.[0] &&
          NUMBERED.test(text)));
    const named = lines.flatMap((line): Named[] => {
      const place = placesOf(line).find(({ page }) => numbers[page] === line.value);
      if (place) return [{ ...line, to: pages[place.page]?.id, heading: place.key }];
      const [to, ...others] = pages.flatMap((page, at) => (numbers[at] === line.value ? { ...page, at } : []));
      const partsOn = (at: number) =>
        (pages[at]?.texts ?? []).flatMap(({ key, text }) =>
          isHeading({ page: at, key }) && isPartOf(line, titleOf(text)) ? { page: at, key } : [],
        );
      const [part] = to ? partsOn(to.at) : [];
      // Who once left the number as it was finds it right after the next change.
      if (to?.texts.some(({ text }) => text.trim()) && !part && !others.length) {
        const whole = placesOf(line);
        const [only, ...further] = whole.length ? whole : pages.flatMap((_, at) => partsOn(at));
        if (only && !further.length && only.page > line.page)
          return [{ ...line, to: pages[only.page]?.id, heading: only.key }];
      }
      return line.hasDots
        ? [{ ...line, to: others.length ? '' : to?.id, heading: others.length ? undefined : part?.key }]
        : [];
    });
    return [{ counting, lines: named }];
  });
  return tables.length || isDoubtful ? { pages, tables, isDoubtful } : undefined;
}

/**
 * The numbers that the contents must have on the pages as they are `now`, and whether all are known. `typed` tells what a
 * text says since it was changed, before it has gone anywhere.
 */
export function followContents(
  { pages: before, tables, isDoubtful }: Contents,
  now: readonly PageTexts[],
  typed: (pageId: string, key: string) => string | undefined,
): { changes: readonly ContentsChange[]; isSure: boolean } {
  const old = new Map(before.map((page, at) => [page.id, { ...page, at }]));
  const present = new Map(now.map((page, at) => [page.id, { ...page, at }]));
  const says = (page: PageTexts | undefined, key: string) => page?.texts.find(text => text.key === key)?.text.trim();
  const [formerHeadings, headings] = [headingsOf(before), headingsOf(now)];
  let isSure = !isDoubtful;
  const changes = tables.flatMap(({ counting, lines }) => {
    const numbers = numbersBy(counting, now);
    const own = new Set(lines.map(({ page }) => before[page]?.id));
    const ownLines = now.flatMap((page, at) => {
      // What no longer fits on its page is on a new one, or lies on the next.
      const isOwn = own.has(page.id);
      const isNext = own.has(now[at - 1]?.id ?? '') || !old.has(page.id);
      return isOwn || isNext ? linesOn(page, at).map(line => ({ ...line, isOwn })) : [];
    });
    const [wasHeading, isHeading] = [
      besideLines(lines),
      besideLines(ownLines.filter(({ isOwn, hasDots }) => isOwn || hasDots)),
    ];
    const placesOf = (title: string) => withoutHeaders(headings(title).filter(isHeading));

    function placeOf({ to, heading, title }: Named): number | undefined {
      const [was, is] = [old.get(to ?? ''), present.get(to ?? '')];
      if (!was) return undefined;
      if (heading === undefined) {
        const isWhole = was.texts.every(({ key, text }) => !text.trim() || says(is, key));
        return isWhole ? is?.at : undefined;
      }
      const saysNow = titleOf(typed(was.id, heading) || says(was, heading) || '') || title;
      const places = placesOf(saysNow);
      if (places.some(({ page, key }) => page === is?.at && key === heading)) return is?.at;
      if (places.length > 1) {
        const former = withoutHeaders(formerHeadings(saysNow).filter(wasHeading));
        const at = former.findIndex(({ page, key }) => page === was.at && key === heading);
        return former.length === places.length ? places[at]?.page : undefined;
      }
      return places[0]?.page ?? (says(is, heading) ? is?.at : undefined);
    }

    return ownLines.flatMap((line): ContentsChange[] => {
      const { page, key, start, end, written, value, title, isOwn, hasDots } = line;
      const ofText = <One extends Line>(all: readonly One[], pageId: string | undefined, pages: readonly PageTexts[]) =>
        all.filter(other => other.key === key && pages[other.page]?.id === pageId);
      const pageId = now[page]?.id;
      const [former, latter] = [ofText(lines, pageId, before), ofText(ownLines, pageId, now)];
      const isSame = isOwn && former.length === latter.length;
      const known = isSame
        ? former[latter.indexOf(line)]
        : lines.find(other => other.title === title && other.value === value);
      if (!known && !hasDots) return [];
      const [place, ...others] = known?.title === title ? [] : placesOf(title);
      // Whoever has written another number of a heading that can't be found knows it.
      const isOwnNumber = known?.heading === undefined && known?.value !== value;
      const to = place && !others.length ? place.page : known && !isOwnNumber ? placeOf(known) : undefined;
      const number = to === undefined ? undefined : numbers[to];
      if (number === undefined || number < 1) {
        isSure &&= isOwnNumber || known?.to === undefined;
        return [];
      }
      return number === value ? [] : [{ page, key, start, end, by: writtenAs(number, written) }];
    });
  });
  return { changes, isSure };
}
