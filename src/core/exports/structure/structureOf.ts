import { clamp } from '../../../shared/clamp';
import { centerOf, isInRect, type Rect, unionOf } from '../../geometry/geometry';
import type { DocxImage, DocxPage } from '../pages/exportPage';
import { placeOfSegment } from '../pages/segments';
import { type ColumnPart, columnParts, type PageColumn } from './columnItems';
import { type BodyLine, decorateLines, extentOf } from './decorateLines';
import { withoutFrames } from './drawnTable';
import type { ExportStructure, PageItem, ParagraphBlock, StyledRun } from './exportStructure';
import { takeLabels } from './graphicLabels';
import { markHeadings } from './headings';
import { settleHyphens } from './hyphens';
import { markLevels, markLists } from './lists';
import { splitMargins } from './margins';
import type { Draft } from './paragraphs';
import { columnAt, linesOfColumns, type PageRegion, pageRegions } from './regions';
import { joinRuns, textOf } from './runs';
import { beginsSmall, endsSentence } from './sentences';
import { textLook } from './textLook';

/** What a document is made of, as its pages show it. Word, RTF and WordPerfect files are written from it. */
export function structureOf(read: readonly DocxPage[]): ExportStructure {
  const pages = read.map(page => withoutFrames(takeLabels(page)));
  const { header, footer, firstPage = 1, bodies } = splitMargins(pages);
  const parts = pages.flatMap((page, index) => partsOf(page, bodies[index] ?? []));
  const { size, pitch } = textLook(parts.flatMap(({ columns }) => columns.map(({ lines }) => lines)));
  const filled = parts.map(({ page, columns }) => columns.map(column => columnParts(column, page, pitch)));

  const drafts = filled.flat(2).filter(isDraft);
  markHeadings(drafts, size);
  markLists(drafts);
  markLevels(drafts);
  const flowing = joinAcross(parts, filled);
  settleHyphens(filled.flat(2).flatMap(textsOf), pages);
  return {
    header,
    footer,
    firstPage,
    pitch,
    pages: parts.map(({ page, area, columns, isBelow }, index) => ({
      width: page.width,
      height: page.height,
      columns: columns.length,
      ...(columns.length > 1 && { gap: gapOf(columns) }),
      ...(isBelow && { isBelow }),
      ...((flowing.has(filled[index]?.[0]) || isFilled(parts[index - 1], filled[index - 1], filled[index])) && {
        flowsOn: true as const,
      }),
      area,
      items: (filled[index] ?? []).flatMap((column, at) =>
        itemsOf(column, !flowing.has(column) && endsEarly(columns[at - 1], parts[index + 1], area)),
      ),
    })),
  };
}

const gapOf = (columns: readonly PageColumn[]) =>
  clamp(
    Math.min(...columns.slice(1).map(({ edges }, index) => edges.left - (columns[index]?.edges.right ?? 0))),
    8,
    36,
  );

/**
 * Where a column ends above the others, the next one has to be opened. Any other text goes on there by itself, also when it
 * takes a line more than on the page.
 */
function endsEarly(column: PageColumn | undefined, next: PagePart | undefined, area: Rect | null) {
  // Word makes columns equally long where other text follows below them.
  if (!column || !area || next?.isBelow) return false;
  const last = column.lines.at(-1);
  const lowest = Math.min(last?.y ?? Infinity, ...column.images.map(({ rect }) => rect[1]));
  return lowest - area[1] > 4 * (last?.size ?? 10);
}

/** A page that its text fills needs no break after it: a line more than there would take a page of its own. */
function isFilled(before: PagePart | undefined, columns: ColumnPart[][] | undefined, next: ColumnPart[][] | undefined) {
  const [last, first] = [columns?.at(-1)?.at(-1), next?.[0]?.[0]];
  if (!before?.area || !isDraft(last) || !isDraft(first) || first.block.role?.startsWith('h')) return false;
  const lowest = last.lines.at(-1)?.y ?? Infinity;
  return lowest < 0.14 * before.page.height && first.lines.length > 1;
}

const isDraft = (part: ColumnPart | undefined): part is Draft => !!part && 'block' in part;

/** All that has runs. */
function textsOf(part: ColumnPart): { runs: StyledRun[] }[] {
  if (isDraft(part)) return [part.block];
  return part.item.kind === 'table' ? part.item.table.rows.flatMap(({ cells }) => cells) : [];
}

interface PagePart {
  page: DocxPage;
  area: Rect | null;
  columns: PageColumn[];
  isBelow: boolean;
}

/** The parts of a page that have columns of their own, from its top down. */
function partsOf(page: DocxPage, body: BodyLine[]): PagePart[] {
  const lines = decorateLines(page, body);
  const area = areaOf(page, lines);
  const regions: PageRegion<BodyLine>[] = regionsAround(page, lines);
  if (!regions.length) regions.push({ lines: [], gutters: [] });
  const whole = edgesOf(
    regions.flatMap(region => (region.gutters.length ? [] : region.lines)),
    page,
  );
  const left = new Set(page.images);
  return regions.map(({ lines, gutters, isTable = false }, index) => {
    const lowest = index === regions.length - 1 ? -Infinity : (lines.at(-1)?.y ?? 0);
    const images = [...left].filter(({ rect }) => centerOf(rect)[1] > lowest);
    for (const image of images) left.delete(image);
    const columns = linesOfColumns(lines, gutters).map(
      (inColumn, at): PageColumn => ({
        lines: inColumn,
        images: images.filter(({ rect }) => columnAt(centerOf(rect)[0], gutters) === at),
        edges: gutters.length ? edgesOf(inColumn, page) : whole,
        isTable,
      }),
    );
    return { page, area, columns, isBelow: index > 0 };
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

function edgesOf(lines: readonly BodyLine[], { width }: DocxPage) {
  const extents = lines.map(extentOf);
  const left = Math.min(0.2 * width, ...extents.map(([x]) => x));
  return lines.length
    ? { left: Math.min(...extents.map(([x]) => x)), right: Math.max(...extents.map(([, x]) => x)) }
    : { left, right: width - left };
}

/** A paragraph that goes on in the next column or on the next page is one. Tells the columns that begin with such an end. */
function joinAcross(parts: readonly PagePart[], filled: ColumnPart[][][]): Set<ColumnPart[] | undefined> {
  const flowing = new Set<ColumnPart[] | undefined>();
  const columns = parts.flatMap((part, index) => (filled[index] ?? []).map(column => ({ part, column })));
  let before = columns[0];
  for (const next of columns.slice(1)) {
    const [last, first] = [before?.column.at(-1), next.column[0]];
    const sameSheet =
      before?.part.columns.length === next.part.columns.length &&
      before.part.page.width === next.part.page.width &&
      before.part.page.height === next.part.page.height;
    if (sameSheet && isDraft(last) && isDraft(first) && isOne(last, first) && !isHeader(next.column, next.part.page)) {
      joinRuns(last.block.runs, first.block.runs);
      last.lines.push(...first.lines);
      next.column.shift();
      flowing.add(next.column);
      if (!next.column.length) continue;
    }
    before = next;
  }
  return flowing;
}

/** A line of its own at the top, as some pages have it that share it with too few others. */
function isHeader([first, next]: readonly ColumnPart[], { height }: DocxPage) {
  const line = isDraft(first) && first.lines.length === 1 && first.lines[0];
  const room = isDraft(next) ? (next.block.space ?? 0) : 0;
  return !!line && line.y > 0.9 * height && (!!line.ruleBelow || room > 0.5 * line.size);
}

function isOne(last: Draft, first: Draft) {
  const text = textOf(last.block.runs);
  const line = last.lines.at(-1);
  const [, reach] = line ? extentOf(line) : [0, 0];
  const { left, right } = last.edges;
  return (
    (!first.block.role || first.block.role === last.block.role) &&
    !last.block.role?.startsWith('h') &&
    Math.abs(last.block.size - first.block.size) < 0.5 &&
    reach - left > 0.6 * (right - left) &&
    beginsSmall(textOf(first.block.runs)) &&
    !endsSentence(text)
  );
}

function itemsOf(column: readonly ColumnPart[], opensColumn: boolean): PageItem[] {
  const items: PageItem[] = [];
  const addText = (paragraph: ParagraphBlock) => {
    const last = items.at(-1);
    if (last?.kind === 'text') last.paragraphs.push(paragraph);
    else items.push({ kind: 'text', paragraphs: [paragraph] });
  };
  const [first] = column;
  if (opensColumn && first) {
    if (isDraft(first)) first.block.columnBreak = true;
    else addText({ runs: [], size: 2, bold: false, columnBreak: true });
  }
  for (const part of column) {
    if (isDraft(part)) addText(part.block);
    else items.push(part.item);
  }
  return items;
}

function areaOf({ images }: { images: readonly DocxImage[] }, lines: readonly BodyLine[]): Rect | null {
  const rects = [...images.map(({ rect }) => rect), ...lines.map(rectOf)];
  return rects.length ? rects.reduce(unionOf) : null;
}

function rectOf(line: BodyLine): Rect {
  const [left, right] = extentOf(line);
  return [left, line.y - 0.2 * line.size, right, line.y + 0.8 * line.size];
}
