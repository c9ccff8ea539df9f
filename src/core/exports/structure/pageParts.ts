import { groupBy } from '../../../shared/groupBy';
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { DocxImage, DocxPage } from '../pages/exportPage';
import { placeOfSegment } from '../pages/segments';
import type { PageColumn } from './columnItems';
import { type BodyLine, decorateLines, extentOf } from './decorateLines';
import type { ColumnEdges } from './exportStructure';
import { marginOf } from './margins';
import { type Obstacle, takeObstacles } from './places/flowAround';
import { withFrames } from './places/frames';
import { bottomOfLine, topOfLine } from './places/lineRoom';
import { sharedEnd } from './places/textEdges';
import { columnAt, linesOfColumns, type PageRegion, pageRegions } from './regions';

export interface PagePart {
  page: DocxPage;
  columns: PageColumn[];
  isBelow: boolean;
  /** Where the notes at the foot of the page end. */
  lowest: number | undefined;
  /** Such as initials: they keep their place at the foot of the sheet. A line of their own would take a sheet more. */
  footPictures: readonly DocxImage[];
  /** Texts that do so, too. */
  stamps: readonly Obstacle[];
}

/** The parts of a page that have columns of their own, from its top down. */
export function partsOf(read: DocxPage, lowest: number | undefined): PagePart[] {
  const { page, obstacles } = takeObstacles(withFrames(read));
  const lines = decorateLines(page, page.lines);
  const regions: PageRegion<BodyLine>[] = regionsAround(page, lines);
  if (!regions.length) regions.push({ lines: [], gutters: [] });
  const whole = edgesOf(
    regions.flatMap(region => (region.gutters.length ? [] : region.lines)),
    page,
  );
  const written = obstacles.map(obstacle => ({
    ...obstacle,
    lines: decorateLines({ ...page, shades: [], boxes: [], rules: [] }, obstacle.lines),
  }));
  const footPictures = page.images.filter(({ rect }) => marginOf({ y: centerOf(rect)[1] }, page) === 'footer');
  const left = new Set([...page.images.filter(image => !footPictures.includes(image)), ...written]);
  const stamps = decorateLines({ ...page, shades: [], boxes: [], rules: [] }, read.stamps ?? []).map(line => {
    const [x1, x2] = extentOf(line);
    // Another font may be wider.
    return { rect: [x1, bottomOfLine(line), x2 + line.size, topOfLine(line)] as const, gap: 0, lines: [line] };
  });
  return regions.map(({ lines, gutters, isTable = false }, index) => {
    const end = index === regions.length - 1 ? -Infinity : (lines.at(-1)?.y ?? 0);
    const placed = [...left].filter(({ rect }) => centerOf(rect)[1] > end);
    for (const one of placed) left.delete(one);
    const isIn = ({ rect }: { rect: Rect }, column: number) => columnAt(centerOf(rect)[0], gutters) === column;
    const columns = linesOfColumns(lines, gutters).map(
      (inColumn, at): PageColumn => ({
        lines: inColumn,
        images: placed.filter(one => isIn(one, at)).filter(one => 'file' in one),
        obstacles: placed.filter(one => isIn(one, at)).filter(one => 'gap' in one),
        edges: gutters.length ? edgesOfColumn(inColumn, page) : whole,
        isTable,
      }),
    );
    const keepingPlace = index ? { footPictures: [], stamps: [] } : { footPictures, stamps };
    return { page, columns, isBelow: index > 0, lowest, ...keepingPlace };
  });
}

/** What the user calls a table stands between the other parts. */
function regionsAround(page: DocxPage, lines: readonly BodyLine[]): PageRegion<BodyLine>[] {
  const { tables = [] } = page;
  const tableOf = (line: BodyLine) =>
    tables.findIndex(rect => line.segments.some(segment => isInRect(placeOfSegment(line, segment), rect)));
  const groups: { table: number; lines: BodyLine[] }[] = [];
  for (const line of lines) {
    const table = tableOf(line);
    const last = groups.at(-1);
    if (last?.table === table) last.lines.push(line);
    else groups.push({ table, lines: [line] });
  }
  return groups.flatMap(({ table, lines }): PageRegion<BodyLine>[] =>
    table < 0 ? pageRegions(lines, page) : [{ lines, gutters: [], isTable: true }],
  );
}

/** Of the text on other pages: a narrower one ends before the edge, as a signature on the last page does. */
const NARROW = 0.6;

/** The same where short lines alone don't tell how far the text of a page may reach: other pages do. */
export function withUsualEdges(parts: readonly PagePart[]): PagePart[] {
  const widthOf = ({ left, right }: ColumnEdges) => right - left;
  const alike = groupBy(parts, ({ page }) => page.width);
  const usual = new Map(
    Array.from(alike, ([width, ofWidth]) => {
      const known = ofWidth.flatMap(({ columns: [one, more] }) => (one?.lines.length && !more ? [one.edges] : []));
      return [width, known.toSorted((a, b) => widthOf(a) - widthOf(b))[Math.floor(known.length / 2)]] as const;
    }),
  );
  return parts.map(part => {
    const [column, other] = part.columns;
    const edges = usual.get(part.page.width);
    const isNarrow = edges && column && !other && widthOf(column.edges) < NARROW * widthOf(edges);
    return isNarrow ? { ...part, columns: [{ ...column, edges }] } : part;
  });
}

function edgesOfColumn(lines: readonly BodyLine[], page: DocxPage): ColumnEdges {
  const { left, right } = edgesOf(lines, page);
  return { left, right: sharedEnd(lines.map(line => extentOf(line)[1])) ?? right };
}

function edgesOf(lines: readonly BodyLine[], { width }: DocxPage) {
  const extents = lines.map(extentOf);
  const left = Math.min(0.2 * width, ...extents.map(([x]) => x));
  return lines.length
    ? { left: Math.min(...extents.map(([x]) => x)), right: Math.max(...extents.map(([, x]) => x)) }
    : { left, right: width - left };
}

/** Whether a line is drawn in each gap between the columns, along most of their text. */
export function areRuled({ page: { uprights = [] }, columns }: PagePart) {
  const ys = columns.flatMap(({ lines }) => lines.map(({ y }) => y));
  const [top, bottom] = [Math.max(...ys), Math.min(...ys)];
  const isBetween = ({ edges: { right } }: PageColumn, next: PageColumn) =>
    uprights.some(
      ([x1, y1, x2, y2]) =>
        x1 > right - 1 && x2 < next.edges.left + 1 && Math.min(y2, top) - Math.max(y1, bottom) > (top - bottom) / 2,
    );
  return columns.length > 1 && columns.slice(1).every((next, at) => isBetween(columns[at] as PageColumn, next));
}
