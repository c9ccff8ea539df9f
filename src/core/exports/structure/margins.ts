import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import type { Size } from '../../geometry/geometry';
import { sameBytes } from '../../pdf/strings';
import { edgeShape } from '../../text/lines/edgeShape';
import type { DocxImage, DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import type { PageRange } from './exportStructure';
import { noteMarks } from './notes';
import { type MarginPart, numberedText, onlyPage } from './pageNumbers';

export interface SplitPages {
  header: FoundMargin[];
  footer: FoundMargin[];
  /** Of the header: all pages repeat them. */
  pictures: { image: DocxImage; page: DocxPage }[];
  /** What is left of each page. */
  pages: DocxPage[];
  /** The first page has none of them, but others have. */
  hasTitlePage: boolean;
  /** The number of the first page, by what stands in its margins. */
  firstPage?: number;
}

/** A line that is repeated, where it stands first. */
export interface FoundMargin {
  parts: MarginPart[];
  line: DocxLine;
  page: DocxPage;
  on?: PageRange;
}

export const lineText = ({ segments }: Pick<DocxLine, 'segments'>) =>
  segments
    .map(({ text }) => text)
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim();

type Margin = 'header' | 'footer';

/** More of them are copies of one form. */
const MOST_LINES = 6;

/** Of the page. */
const HIGHEST = 0.1;

/** As high as on an upright page, also where the paper lies on its side. */
export function marginOf({ y }: { y: number }, { width, height }: Size, wide = 1): Margin | undefined {
  const room = wide * Math.min(HIGHEST * Math.max(width, height), 0.15 * height);
  return y > height - room ? 'header' : y < room ? 'footer' : undefined;
}

/** Where the margins are wide, the header stands lower, and the footer higher. */
const WIDE_MARGIN = 1.5;
/** Between the text and what stands in a margin, in text sizes. */
const APART = 1.8;

/** The first line of a page and the last one may also stand further inwards, apart from the text. */
function edgeOf(line: DocxLine, page: DocxPage): Margin | undefined {
  const { lines } = page;
  const [outer, next] = line.y > page.height / 2 ? lines : lines.toReversed();
  const isApart = line === outer && !!next && Math.abs(line.y - next.y) > APART * Math.max(line.size, next.size);
  return marginOf(line, page, isApart ? WIDE_MARGIN : 1);
}

const tablesOf = ({ segments }: DocxLine) => segments.flatMap(({ cell }) => (cell ? [cell.table] : []));

/** Of a table without drawn cells: fewer texts beside each other may be a header. */
const LEAST_COLUMNS = 3;
/** In text sizes, from the names of its columns to its first row. */
const NEAR = 3;

/** Whether a line names the columns of a table right below it. */
export function isOverColumns(
  { y, size, segments }: Pick<DocxLine, 'y' | 'size' | 'segments'>,
  lines: readonly Pick<DocxLine, 'y' | 'segments'>[],
): boolean {
  if (segments.length < LEAST_COLUMNS) return false;
  const below = lines.filter(line => line.y < y - size / 2 && line.y > y - NEAR * size);
  return below.some(({ segments: row }) => {
    // Above amounts on the right of their column, its name may stand on the left.
    const over = segments.map(({ x }, at) => {
      const next = segments[at + 1]?.x ?? Infinity;
      return row.findIndex(other => x < endOf(other) && next > other.x);
    });
    const columns = new Set(over.filter(at => at >= 0));
    return columns.size >= LEAST_COLUMNS && 2 * columns.size > segments.length;
  });
}

/** In text sizes, from one line of the names to the next: what runs over the pages stands further above. */
const PITCH = 1.6;

/** The first line of the names of columns, if the page repeats them. A line with its number is none. */
function columnNamesOf(page: DocxPage, isOnOthers: (line: DocxLine) => boolean): DocxLine | undefined {
  const names = page.lines.filter(
    line => edgeOf(line, page) === 'header' && isOverColumns(line, page.lines) && isOnOthers(line),
  );
  return names.findLast(({ y, size }, at) => (names[at - 1]?.y ?? Number.POSITIVE_INFINITY) - y > PITCH * size);
}

type Place = 'left' | 'center' | 'right';
const PLACES: readonly Place[] = ['left', 'center', 'right'];

function placeOf({ x, width }: DocxSegment, page: DocxPage): Place {
  const middle = x + width / 2;
  if (Math.abs(middle - page.width / 2) < 0.04 * page.width) return 'center';
  return middle > 0.6 * page.width ? 'right' : 'left';
}

/** The stretches of a line, parted by tabs that lead to the middle and to the right. */
function marginText(line: DocxLine, page: DocxPage) {
  const { segments } = line;
  const places = segments.map(segment => PLACES.indexOf(placeOf(segment, page)));
  if (segments.length < 2 || places.some((place, index) => place <= (places[index - 1] ?? -1))) return lineText(line);
  return segments
    .map(
      (segment, index) =>
        '\t'.repeat((places[index] ?? 0) - (places[index - 1] ?? 0)) + lineText({ segments: [segment] }),
    )
    .join('');
}

/**
 * Takes from the pages what half of them repeat at their top or bottom. A line whose numbers no header could show, such
 * as a stamped "000124", stays where it is.
 */
export function splitMargins(pages: readonly DocxPage[]): SplitPages {
  const repeated = new Map<string, number>();
  for (const page of pages)
    for (const line of page.lines)
      if (marginOf(line, page) === 'header') repeated.set(lineText(line), (repeated.get(lineText(line)) ?? 0) + 1);
  const found = pages.flatMap((page, index) => {
    const tables = new Set(page.lines.flatMap(line => (marginOf(line, page) ? [] : tablesOf(line))));
    const columnNames = columnNamesOf(page, line => (repeated.get(lineText(line)) ?? 0) > 1);
    return page.lines.flatMap(line => {
      // The first rows of a table on the page belong to that.
      const edge = edgeOf(line, page);
      const isNamed = edge === 'header' && !!columnNames && line.y <= columnNames.y;
      const margin = isNamed || tablesOf(line).some(table => tables.has(table)) ? undefined : edge;
      const text = margin ? marginText(line, page) : '';
      return margin && text ? [{ margin, page: index, text, line }] : [];
    });
  });
  const taken: Record<Margin, Set<DocxLine>> = { header: new Set(), footer: new Set() };
  const split: SplitPages = {
    header: [],
    footer: [],
    pictures: repeatedPictures(pages),
    hasTitlePage: false,
    pages: [],
  };
  const takeRepeated = (from: number) => {
    const left = found.filter(({ page, margin, line }) => page >= from && !taken[margin].has(line));
    for (const alike of groupBy(left, ({ margin, text }) => `${margin} ${edgeShape(text)}`).values()) {
      const [first] = alike;
      if (!first || !isRepeated(alike, pages.length - from)) continue;
      const { parts, firstPage, fits } = numberedText(alike, pages.length);
      const fitting = alike.filter(fits);
      if (!isRepeated(fitting, pages.length - from)) continue;
      for (const { line } of fitting) taken[first.margin].add(line);
      const on = rangeOf(fitting, from, pages.length);
      split[first.margin].push({ parts, line: first.line, page: pages[first.page] as DocxPage, ...(on && { on }) });
      if (firstPage !== undefined) split.firstPage ??= firstPage;
    }
  };
  const endOfFirst = () => Math.min(...[...split.header, ...split.footer].flatMap(({ on }) => on?.[1] ?? []));
  takeRepeated(0);
  // Annexes have headers and footers of their own.
  if (endOfFirst() < pages.length - 1) takeRepeated(endOfFirst() + 1);
  const [only, next] = pages;
  if (only && !next) {
    for (const { line, text } of found.filter(({ line }) => isOwnFooter(line, only))) {
      taken.footer.add(line);
      split.footer.push({ parts: onlyPage(text), line, page: only });
    }
  }
  for (const margin of ['header', 'footer'] as const) {
    if (split[margin].length > MOST_LINES) {
      split[margin] = [];
      taken[margin].clear();
    }
  }
  // Those of a single page, nothing repeats.
  const end = endOfFirst();
  const isLeft = (line: DocxLine) => !taken.header.has(line) && !taken.footer.has(line);
  const own = found.filter(({ line, margin, page: at }) => {
    const page = pages[at] as DocxPage;
    const left = { ...page, lines: page.lines.filter(isLeft) };
    return at > end && (margin === 'footer' ? isOwnFooter(line, left) : isOwnHeader(line, left));
  });
  for (const { line, text, margin, page: at } of own) {
    taken[margin].add(line);
    split[margin].push({ parts: [text], line, page: pages[at] as DocxPage, on: [at, at] });
  }
  for (const margin of ['header', 'footer'] as const) {
    split[margin].sort((a, b) => b.line.y / b.page.height - a.line.y / a.page.height);
  }
  const pictures = split.pictures.map(({ image }) => image);
  split.pages = pages.map(page => ({
    ...page,
    lines: page.lines.filter(isLeft),
    images: page.images.filter(image => !pictures.some(other => isSamePicture(image, other))),
  }));
  const have = pages.map(
    ({ lines, images }, at) =>
      split.pages[at]?.lines.length !== lines.length || split.pages[at]?.images.length !== images.length,
  );
  split.hasTitlePage = !have[0] && have.includes(true);
  return split;
}

/** Where other documents follow or come before, they don't have it. */
function rangeOf(found: readonly { page: number }[], from: number, pageCount: number): PageRange | undefined {
  const numbers = found.map(({ page }) => page);
  const [first, last] = [from ? Math.min(...numbers) : 0, Math.max(...numbers)];
  return first || last < pageCount - 1 ? [first, last] : undefined;
}

/** On the only page of a letter, nothing repeats the footer: it stands apart, in smaller letters than the text. */
function isOwnFooter(line: DocxLine, page: DocxPage): boolean {
  const { lines } = page;
  const usual = usualSize(page, 'footer');
  const small = lines.slice(lines.findLastIndex(({ size }) => size > usual - 0.5) + 1);
  const [first] = small;
  const markOf = noteMarks(page);
  const last = lines[lines.length - small.length - 1];
  return (
    !!first &&
    !!last &&
    small.includes(line) &&
    small.every(each => marginOf(each, page) === 'footer' && !markOf(each)) &&
    last.y - first.y > APART * last.size
  );
}

/** On the only page of an annex, likewise. */
function isOwnHeader(line: DocxLine, page: DocxPage): boolean {
  const { lines } = page;
  const usual = usualSize(page, 'header');
  const next = lines.findIndex(({ size }) => size > usual - 0.5);
  const [last, first] = [lines[next - 1], lines[next]];
  return (
    !!last && !!first && line.y >= last.y && marginOf(last, page) === 'header' && last.y - first.y > APART * first.size
  );
}

/** Of the letters beside this margin. */
function usualSize(page: DocxPage, margin: Margin): number {
  const others = page.lines.filter(each => marginOf(each, page) !== margin);
  const sizes = (others.length ? others : page.lines).map(
    ({ size, segments }) => [size, lineText({ segments }).length] as const,
  );
  return heaviest(sizes) ?? 0;
}

const isSamePicture = (a: DocxImage, b: DocxImage) =>
  a.rect.every((side, index) => Math.abs(side - (b.rect[index] ?? 0)) < 1) && sameBytes(a.file, b.file);

/** Those that most pages have at one place above the text. */
function repeatedPictures(pages: readonly DocxPage[]): SplitPages['pictures'] {
  const high = pages.flatMap((page, index) =>
    page.images
      .filter(({ rect }) => rect[1] > page.height - 2 * HIGHEST * page.height)
      .map(image => ({ image, page, index })),
  );
  const found: SplitPages['pictures'] = [];
  for (const { image, page } of high) {
    if (found.some(other => isSamePicture(other.image, image))) continue;
    const alike = high.filter(other => isSamePicture(other.image, image)).map(({ index }) => ({ page: index }));
    if (isRepeated(alike, pages.length)) found.push({ image, page });
  }
  return found;
}

const isRepeated = (lines: readonly { page: number }[], pageCount: number) =>
  new Set(lines.map(({ page }) => page)).size >= Math.max(2, pageCount / 2);
