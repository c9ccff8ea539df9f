// Whether the text of a page runs on at the top of the next one, which then takes what no longer fits.
import { clamp } from '../../../shared/clamp';
import { heaviest } from '../../../shared/heaviest';
import { centerOf, isInRect } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { toHalf } from '../textRules/paragraphStyles';
import { beginsAnew, isSalutation } from './beginsAnew';
import type { PageGeom } from './boxObjects';
import { broughtRows, forwardRows } from './carriedTotals';
import { bandsOf, bandsWithColumns, fromTop, heightOf } from './columns';
import type { LeavingText } from './continuation';
import { ABOVE_NOTE, plain } from './feet';
import { isOneText, NEW_PART, textColumns } from './nextColumn';
import type { PageFrame, PrintedPage } from './pageFrame';
import { numberFrom, numbersIn, numbersOfThings } from './pageNumbers';
import { type Extents, extentsAt } from './pushes';
import { standing } from './standing';

export interface FramedPage extends PrintedPage {
  geom: PageGeom;
  frame: PageFrame;
  /** What keeps its place at the foot of the page, notes included. */
  feet: ReadonlySet<string>;
}

interface Placed extends Extents {
  block: TextBlock;
}

/** In points. */
const [SAME_PLACE, SAME_SIZE] = [3, 0.6];
/** A page is full only if its text reaches so near to its lower edge, in shares of its height. */
const FULL = 0.3;
/** So near to it, a table ends that goes on: its next row may be high. */
const TABLE_END = 0.2;
/** What a word processor leaves free may be a little more than the next lines would need. */
const SLACK_LINES = 0.5;
/** In points, below a text that goes on on the next page. */
const MOST_FREE = 80;
const SENTENCE_END = /[.!?:;…»"”)]\s*$/;

/** The paragraphs between header and footer, from above. */
export const bodyOf = ({ blocks, frame, feet, geom }: FramedPage): Placed[] =>
  blocks
    .filter(({ key, flowText }) => flowText.trim() && !frame.texts.has(key) && !feet.has(key))
    .map(block => ({ block, ...extentsAt(block.bbox, geom.rotation) }))
    .sort((a, b) => b.perp[1] - a.perp[1]);

const lowest = (texts: readonly Placed[]) => texts.reduce((low, text) => (text.perp[0] < low.perp[0] ? text : low));

function isHeading({ flowText, bold, fontSize, lines }: TextBlock, usual: number) {
  const [first = ''] = flowText.split('\n');
  const isShort = (lines.length <= 2 || first !== flowText) && !SENTENCE_END.test(first);
  const isCapital = /\p{Lu}/u.test(first) && first === first.toUpperCase();
  return fontSize > usual + SAME_SIZE || (isShort && (bold || isCapital || NEW_PART.test(first)));
}

const firstWord = (text: string) => /\p{L}+/u.exec(text)?.[0].toLowerCase();

/** A heading of its kind stands among the text of these pages: such ones don't begin a page by themselves. */
const standsAnywhere = ({ block }: Placed, pages: readonly (readonly Placed[])[], usual: number) =>
  pages.some(texts =>
    texts.slice(1).some(({ block: other }, at) => {
      const below = texts[at + 2]?.block;
      const isAlike = other.bold === block.bold && Math.abs(other.fontSize - block.fontSize) < SAME_SIZE / 2;
      const isSameKind = !NEW_PART.test(block.flowText) || firstWord(other.flowText) === firstWord(block.flowText);
      return isAlike && isSameKind && isHeading(other, usual) && !!below && !isHeading(below, usual);
    }),
  );

/** Of the size of its letters: a picture can stand above a heading. */
const MOST_ABOVE = 4;

/** « TITRE III » */
function numberedPart({ flowText }: TextBlock) {
  const [, kind = '', number = ''] =
    (NEW_PART.test(flowText) && /^\P{L}*(\p{L}+)\s+(\d+|[IVXL]+)\b/u.exec(flowText)) || [];
  const value = number && numberFrom(number);
  return value ? { kind: kind.toLowerCase(), value } : undefined;
}

/** Whether the text of a page begins with a heading that counts on from one on an earlier page. */
export function beginsNextPart(page: FramedPage): boolean {
  const [first] = bodyOf(page);
  return !!first && (numberedPart(first.block)?.value ?? 0) > 1;
}

/**
 * « TITRE II » stands among the text of one of these pages, the last one first: « TITRE III » doesn't begin a page by itself.
 * Answers the space above that.
 */
function spaceAboveLast({ block }: Placed, earlier: readonly FramedPage[]): number | undefined {
  const own = numberedPart(block);
  for (const page of own ? earlier : []) {
    const texts = bodyOf(page);
    const at = texts.findLastIndex(({ block }) => numberedPart(block)?.kind === own?.kind);
    const [above, last] = [texts[at - 1], texts[at]];
    if (!last) continue;
    const isAlike = last.block.bold === block.bold && Math.abs(last.block.fontSize - block.fontSize) < SAME_SIZE / 2;
    const isBefore = numberedPart(last.block)?.value === (own?.value ?? 0) - 1;
    return above && isAlike && isBefore
      ? clamp(above.perp[0] - last.perp[1], 0, MOST_ABOVE * block.fontSize)
      : undefined;
  }
  return undefined;
}

/** Long texts stand side by side. */
function hasColumns(texts: readonly Placed[]) {
  const long = texts.filter(({ block }) => block.lines.length > 2);
  return long.some(a =>
    long.some(
      b =>
        b.along[0] > a.along[1] && Math.min(a.perp[1], b.perp[1]) - Math.max(a.perp[0], b.perp[0]) > a.block.fontSize,
    ),
  );
}

/** The cells of one row of a table, or two texts that begin side by side. */
const isRow = (texts: readonly Placed[]) =>
  texts.every(({ perp }) => Math.abs(perp[1] - (texts[0]?.perp[1] ?? 0)) < SAME_PLACE);

/** Columns of one text are as wide as each other, in points. */
const SAME_WIDTH = 5;

const leftOf = (texts: readonly Extents[]) => Math.min(...texts.map(({ along }) => along[0]));
const widthOf = (texts: readonly Extents[]) => Math.max(...texts.map(({ along }) => along[1])) - leftOf(texts);

const isAsWideAs = (a: readonly Extents[], b: readonly Extents[]) => Math.abs(widthOf(a) - widthOf(b)) < SAME_WIDTH;

interface JoinedColumns {
  /** From the left. Just one where the text has none. */
  columns: Placed[][];
  /** These are no texts that could be others. */
  isPlain: boolean;
}

/** The columns with which the text of a page begins or ends. `before` are those of the page before. */
function columnsAt(end: 'top' | 'foot', texts: readonly Placed[], before?: JoinedColumns): JoinedColumns {
  const all = standing(
    texts.map(({ block }) => block),
    { edits: [], boxes: new Map() },
  );
  const band = bandsWithColumns(all).at(end === 'top' ? 0 : -1) ?? [];
  const columns = band.flatMap(textColumns).map(fromTop);
  const standAs = (others: readonly (readonly Placed[])[] = []) =>
    columns.length === others.length &&
    columns.every((column, at) => Math.abs(leftOf(column) - leftOf(others[at] ?? [])) < SAME_PLACE);
  const areAsWide = columns.every((column, at) => isAsWideAs(column, before?.columns[at] ?? []));
  // However short they are, columns in the same places go on with their text.
  const goOn =
    columns.every(column => column.some(({ isText }) => isText)) &&
    ((standAs(before?.columns) && areAsWide) ||
      columns.every((column, at) => !at || isOneText(columns[at - 1] ?? [], column)));
  if (columns.length > 1 && goOn) return { columns, isPlain: true };
  const [row = []] = bandsOf(all);
  return { columns: [[...texts]], isPlain: !hasColumns(band.flat()) || isRow(row) };
}

/** As if they stood where the first one does. */
const above = (columns: readonly (readonly Placed[])[]) =>
  columns.map(column => {
    const aside = leftOf(columns[0] ?? []) - leftOf(column);
    return column.map(({ block, along: [from, to], perp }) => ({
      block,
      along: [from + aside, to + aside] as const,
      perp,
    }));
  });

/** How far from the left of a page each of the columns begins in which its text ends. Nothing where it has none. */
export function columnsOfPage(page: FramedPage): readonly number[] {
  const { columns } = columnsAt('foot', bodyOf(page));
  const [from] = extentsAt(page.geom.view, page.geom.rotation).along;
  return columns.length > 1 ? columns.map(column => leftOf(column) - from) : [];
}

/** How far each column is from the last one, for text that leaves that. Other text keeps its place. */
export function columnsFor(texts: readonly LeavingText[], columns: readonly number[]): readonly number[] {
  const last = columns.at(-1) ?? 0;
  const isInLast = texts.every(({ lines }) => lines.every(({ left }) => left > last - SAME_PLACE));
  return columns.length && isInLast ? columns.map(left => left - last) : [0];
}

/** Whether the header names another invoice than that of the page before: only text that is parted there then runs on. */
export const isAboutOther = (page: FramedPage, next: FramedPage) =>
  next.blocks.some(({ key, flowText, bbox }) => {
    const numbers = next.frame.texts.has(key) ? numbersOfThings(flowText) : [];
    const isThere = (other: TextBlock) =>
      Math.abs(other.bbox[1] - bbox[1]) < SAME_PLACE && plain(other.flowText) === plain(flowText);
    const same = numbers.length ? page.blocks.find(isThere) : undefined;
    return !!same && String(numbersOfThings(same.flowText)) !== String(numbers);
  });

/** In rows: the heading of a table above its first amounts. */
const MOST_HEADINGS = 3;

/** Whether each page of a ledger has its own totals, « À reporter » or « Report »: they are wrong once a row goes to the other. */
export function carriesTotals(page: FramedPage, next: FramedPage): boolean {
  const [last, first] = [bodyOf(page).at(-1), bodyOf(next)];
  if (last && forwardRows(page.blocks, page.geom).has(last.block.key)) return true;
  const brought = broughtRows(next.blocks, next.geom);
  const at = first.findIndex(({ block }) => brought.has(block.key));
  const above = first.slice(0, Math.max(0, at)).map(({ perp }) => Math.round(perp[1] / SAME_PLACE));
  return at >= 0 && new Set(above).size <= MOST_HEADINGS;
}

const framedNumbers = ({ blocks, frame }: FramedPage) =>
  blocks.flatMap(({ key, flowText }) => (frame.texts.has(key) ? numbersIn(flowText) : []));

/** « Page 2 / 3 », after « Page 1 / 3 »: whatever the first one has left free, both are pages of one text. */
function countsOn(page: FramedPage, next: FramedPage) {
  const own = framedNumbers(page);
  return framedNumbers(next).some(
    ({ value, total }) => total && own.some(other => other.total?.value === total.value && other.value === value - 1),
  );
}

export interface Joint {
  /** Between what comes and the first text of the page, from letters to letters. */
  gap: number;
  /** What leaves the last column goes to the first one: so far from the left of the page that begins. */
  column?: number;
  /** A paragraph that runs on there: its part on each page. */
  parted?: readonly [above: TextBlock, below: TextBlock];
  /** The next page begins with a heading: a page that ends early before it looks natural. */
  isBeforeHeading?: true;
}

interface Surroundings {
  /** The paragraphs of the first page of the file. */
  start?: readonly TextBlock[];
  /** The pages before, the last one first. */
  earlier?: readonly FramedPage[];
  /** How far the text of the page could reach down: its distance from the lower edge. */
  ends?: number;
}

/** A picture stands alone on the next page of the same document, for want of room on this one. */
function aboveAlone(page: FramedPage, next: FramedPage, ends = 0): Joint | undefined {
  const { picture, texts } = next.frame;
  if (!picture || !texts.size || !page.frame.texts.size) return undefined;
  const [bottom, top] = extentsAt(page.geom.view, page.geom.rotation).perp;
  const last = lowest(bodyOf(page)).perp[0] - bottom;
  const gap = usualGap(page);
  return last < FULL * (top - bottom) && last - ends < gap + heightOf(picture) ? { gap } : undefined;
}

/** Another letter, or the first page of another text. */
const restarts = (next: FramedPage) =>
  next.blocks.some(block => next.frame.texts.has(block.key) && isSalutation(block)) ||
  framedNumbers(next).some(({ value, isNamed, total }) => value === 1 && (isNamed || total));

/** A table that fills its page goes on where the next one begins with its heading again, whatever its next row says. */
export function jointInTable(page: FramedPage, next: FramedPage): Joint | undefined {
  const texts = bodyOf(page);
  if (!texts.length || restarts(next) || isAboutOther(page, next)) return undefined;
  const last = lowest(texts);
  const [bottom, top] = extentsAt(page.geom.view, page.geom.rotation).perp;
  const isInTable = page.drawings.some(({ rect, shapes }) => shapes && isInRect(centerOf(last.block.bbox), rect));
  return isInTable && last.perp[0] - bottom < TABLE_END * (top - bottom) ? { gap: usualGap(page) } : undefined;
}

/**
 * `page` is as it was before anything was changed. Nothing where the next one begins something new, or where that isn't known.
 */
export function jointOf(
  page: FramedPage,
  next: FramedPage,
  { start = [], earlier = [], ends }: Surroundings = {},
): Joint | undefined {
  const [all, allOthers] = [bodyOf(page), bodyOf(next)];
  if (!all.length) return undefined;
  const { picture } = next.frame;
  if (!allOthers.length) return aboveAlone(page, next, ends);
  const ending = columnsAt('foot', all);
  const beginning = columnsAt('top', allOthers, ending);
  const [own, following] = [ending.columns, beginning.columns];
  const columns = [...above(own), ...above(following)];
  const [texts = [], others = []] = [columns[own.length - 1], columns[own.length]];
  const first = others[0];
  if (!first) return undefined;
  const isAsWide = own.length === 1 || isAsWideAs(texts, others);
  // Text comes to stand above all columns, but what leaves a column only above as many.
  const isAbove = own.length === 1 && following.length > 1;
  if (
    restarts(next) ||
    !beginning.isPlain ||
    !isAsWide ||
    (own.length < following.length && !isAbove) ||
    beginsAnew(all, allOthers, start, next.geom.rotation)
  )
    return undefined;
  const sizes = [...texts, ...others].map(({ block }) => [toHalf(block.fontSize), block.flowText.length] as const);
  const usual = heaviest(sizes) ?? 0;
  const isBeforeHeading = isHeading(first.block, usual);
  const space = isBeforeHeading ? spaceAboveLast(first, earlier) : undefined;
  if (isBeforeHeading && !standsAnywhere(first, columns, usual) && space === undefined) return undefined;

  const last = lowest(texts);
  const [bottom, top] = extentsAt(page.geom.view, page.geom.rotation).perp;
  const notes = page.blocks.filter(({ key }) => page.feet.has(key) && !page.frame.texts.has(key));
  const foot = Math.max(...notes.map(({ bbox }) => extentsAt(bbox, page.geom.rotation).perp[1] + ABOVE_NOTE));
  const limit = Math.max(foot, Math.min(last.perp[0], lowest(others).perp[0]));
  // A heading takes the text below it along.
  const begins = (isBeforeHeading && others.find(({ block }) => !isHeading(block, usual))) || first;
  const { lines, lineSpacing } = begins.block;
  const least = picture
    ? heightOf(picture)
    : first.perp[1] - begins.perp[1] + ((lines.length > 3 ? 2 : lines.length) + SLACK_LINES) * lineSpacing;
  const padding = paddingOf(first, next);
  const gap = Math.max(space ?? gapBetween(last, first, columns), (padding ?? -Infinity) + OFF_FRAME);
  const isFull = last.perp[0] - Math.max(bottom, foot) < FULL * (top - bottom) && last.perp[0] - limit < gap + least;
  const parted = !isAbove && isParted(last, first, columns);
  // Only a heading leaves so much free, which takes the text below it along, or lines that are far apart.
  const isRoomy = ends !== undefined && last.perp[0] - bottom - ends > Math.max(MOST_FREE, gap + least);
  const goesOn = !isBeforeHeading && countsOn(page, next);
  return goesOn || (isFull && !(isRoomy && !parted && !isBeforeHeading))
    ? {
        gap:
          padding === undefined
            ? gap
            : Math.max(gap, padding + (gapAboveTables([page, next]) ?? gapBetween(last, last, columns))),
        ...(own.length > 1 && {
          column: leftOf(following[0] ?? []) - extentsAt(next.geom.view, next.geom.rotation).along[0],
        }),
        ...(parted && { parted: [last.block, first.block] }),
        ...(isBeforeHeading && { isBeforeHeading }),
      }
    : undefined;
}

/** Text that comes above a table stays off its frame, in points. A cell has less space above its text, in font sizes. */
const [OFF_FRAME, MOST_PADDING] = [2, 1.5];

/** How far above the letters of a text the table around it begins, if there is one. */
function paddingOf({ block: { bbox, fontSize }, perp }: Placed, { drawings, geom }: FramedPage): number | undefined {
  const over = drawings.flatMap(({ rect }) =>
    isInRect(centerOf(bbox), rect) ? extentsAt(rect, geom.rotation).perp[1] - perp[1] : [],
  );
  const above = Math.max(...over.filter(space => space < MOST_PADDING * fontSize));
  return above === -Infinity ? undefined : above;
}

/** Between a text and the table below it, as the pages have it elsewhere. */
function gapAboveTables(pages: readonly FramedPage[]): number | undefined {
  const gaps = pages.flatMap(page => {
    const texts = bodyOf(page);
    return texts.flatMap((text, at) => {
      const above = texts[at - 1];
      const padding = above && paddingOf(above, page) === undefined ? paddingOf(text, page) : undefined;
      const gap = above && padding !== undefined ? above.perp[0] - text.perp[1] - padding : 0;
      return gap > 0 && gap < MOST_ABOVE * text.block.fontSize ? gap : [];
    });
  });
  return gaps.sort((a, b) => a - b)[Math.floor(gaps.length / 2)];
}

const isAlike = (a: Placed, b: Placed) =>
  Math.abs(a.block.fontSize - b.block.fontSize) < SAME_SIZE && Math.abs(a.along[0] - b.along[0]) < SAME_PLACE;

/** Titles in the middle of a line begin where their length has them. */
const isCentredAs = (a: Placed, b: Placed) =>
  Math.abs(a.block.fontSize - b.block.fontSize) < SAME_SIZE &&
  a.block.bold === b.block.bold &&
  Math.abs(a.along[0] + a.along[1] - b.along[0] - b.along[1]) < 2 * SAME_PLACE;

/** Of the width of the text: a line that is shorter is the last of its paragraph. */
const FULL_LINE = 0.97;

/** The last line of a paragraph is as long as a line can be there. */
function endsInFullLine({ block, along: [left] }: Placed, pages: readonly (readonly Placed[])[]) {
  const widths = pages.flat().flatMap(({ along }) => (Math.abs(along[0] - left) < SAME_PLACE ? along[1] - left : []));
  return (block.lines.at(-1)?.width ?? 0) > FULL_LINE * Math.max(...widths);
}

/** Before a clause of several lines stands its number, not another cell. */
const isNumberOf = (text: Placed, { block, along }: Placed) =>
  text.block.lines.length > 1 && along[1] < text.along[0] && !/\p{L}{2}/u.test(block.flowText);

/** Other texts stand beside it, in letters as large. */
const isCell = (text: Placed, pages: readonly (readonly Placed[])[]) =>
  pages
    .find(texts => texts.includes(text))
    ?.some(
      other =>
        other !== text &&
        !isNumberOf(text, other) &&
        Math.abs(other.perp[1] - text.perp[1]) < SAME_PLACE &&
        Math.abs(other.block.fontSize - text.block.fontSize) < SAME_SIZE,
    );

/** « 3.2 » or « a) », set apart from the first line of its text. */
export const isNumberBefore = ({ block, along, perp }: Placed, text: Placed) =>
  along[1] < text.along[0] &&
  Math.abs(perp[1] - text.perp[1]) < text.block.fontSize / 2 &&
  !/\p{L}{2}/u.test(block.flowText);

/** An item that begins on its page. */
const hasNumber = (text: Placed, pages: readonly (readonly Placed[])[]) =>
  pages.find(texts => texts.includes(text))?.some(number => isNumberBefore(number, text));

const isParted = (above: Placed, below: Placed, pages: readonly (readonly Placed[])[]) =>
  !SENTENCE_END.test(above.block.flowText) &&
  ![above, below].some(text => isCell(text, pages)) &&
  !hasNumber(below, pages) &&
  (/^\p{Ll}/u.test(below.block.flowText) ||
    (isAlike(above, below) && above.block.bold === below.block.bold && endsInFullLine(above, pages)));

/** As between other paragraphs of their kinds. */
export function gapBetween(above: Placed, below: Placed, pages: readonly (readonly Placed[])[]): number {
  const [low, high] = above.perp;
  if (isParted(above, below, pages)) {
    // A single line doesn't tell how far the next one would be.
    const { lineSpacing } = below.block.lines.length > 1 ? below.block : above.block;
    return lineSpacing - (high - low - (above.block.lines.length - 1) * above.block.lineSpacing);
  }
  const pairs = pages.flatMap(texts =>
    texts.slice(1).flatMap((lower, at) => {
      const upper = texts[at] as Placed;
      const gap = upper.perp[0] - lower.perp[1];
      return gap > -SAME_PLACE && gap < 3 * upper.block.fontSize ? { upper, lower, gap } : [];
    }),
  );
  const usual = above.block.fontSize;
  const isSameKind = (a: Placed, b: Placed) =>
    (isAlike(a, b) || isCentredAs(a, b)) && isHeading(a.block, usual) === isHeading(b.block, usual);
  const suits = [
    pairs.filter(({ upper, lower }) => isSameKind(upper, above) && isSameKind(lower, below)),
    pairs.filter(({ upper, lower }) => isAlike(upper, above) && isAlike(lower, below)),
    pairs.filter(({ lower }) => isHeading(below.block, usual) && isHeading(lower.block, usual)),
    pairs.filter(({ upper, lower }) => isAlike(upper, above) && !isHeading(lower.block, usual)),
    pairs.filter(({ lower }) => isAlike(lower, below)),
  ].find(({ length }) => length);
  const gaps = (suits ?? pairs).map(({ gap }) => gap).sort((a, b) => a - b);
  return gaps[Math.floor(gaps.length / 2)] ?? 0.5 * above.block.fontSize;
}

/** Between the parts of a paragraph that meet again, once the first one has gone so far aside. Nothing where these aren't such. */
export function gapWithin(
  above: LeavingText | undefined,
  below: LeavingText | undefined,
  aside: number,
): number | undefined {
  const [last, first] = [above?.lines.at(-1), below?.lines[0]];
  if (!above || !below || !last || !first) return undefined;
  const isAlike = above.style.bold === below.style.bold && Math.abs(above.style.size - below.style.size) < SAME_SIZE;
  const isFull = last.width > FULL_LINE * Math.max(above.width, below.width);
  const goesOn = isFull || /^\P{L}*\p{Ll}/u.test(below.text);
  const isOneText = isAlike && goesOn && Math.abs(last.left + aside - first.left) < SAME_PLACE;
  if (!isOneText || SENTENCE_END.test(above.text.slice(0, last.end))) return undefined;
  const [pitch] = [above.lines, below.lines].flatMap(([one, next]) => (one && next ? next.top - one.top : []));
  return pitch && pitch - (last.bottom - last.top);
}

/** Below the last paragraph of a page, before another one. */
export function usualGap(page: FramedPage): number {
  const [texts = []] = columnsAt('foot', bodyOf(page)).columns.slice(-1);
  return texts.length ? gapBetween(lowest(texts), lowest(texts), [texts]) : 0;
}
