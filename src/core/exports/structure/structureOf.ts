import { clamp } from '../../../shared/clamp';
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { DocxPage } from '../pages/exportPage';
import { placeOfSegment } from '../pages/segments';
import { isPale } from '../pages/windowsLook';
import { type ColumnPart, columnParts, type PageColumn } from './columnItems';
import { type BodyLine, decorateLines, extentOf } from './decorateLines';
import type { ColumnEdges, ExportStructure, MarginLine, PageItem, ParagraphBlock, StyledRun } from './exportStructure';
import { takeObstacles } from './flowAround';
import { withFrames } from './frames';
import { takeLabels } from './graphicLabels';
import { markHeadings } from './headings';
import { settleHyphens } from './hyphens';
import { bottomOfLine, topOfLine } from './lineRoom';
import { markLevels, markLists } from './lists';
import { type FoundMargin, splitMargins } from './margins';
import { takeNotes } from './notes';
import { sharedEnd, textEdges } from './pageFrames';
import type { Draft } from './paragraphs';
import { addLines, areJustified, heightsOf, indentParts, spaceParts, takesNoLine, usualPitch } from './placeParts';
import { columnAt, linesOfColumns, type PageRegion, pageRegions } from './regions';
import { joinRuns, textOf } from './runs';
import { beginsSmall, endsSentence } from './sentences';
import { withoutFrames } from './tables/drawnTable';
import { textLook } from './textLook';
import { placeText } from './textPlace';

/** What a document is made of, as its pages show it. Word, RTF and WordPerfect files are written from it. */
export function structureOf(read: readonly DocxPage[]): ExportStructure {
  const { pages: bodies, firstPage = 1, ...margins } = splitMargins(read.map(page => withoutFrames(takeLabels(page))));
  const pages = bodies.map(takeNotes);
  const parts = pages.flatMap(({ page, lowest }) => partsOf(page, lowest));
  const { size, pitch: found } = textLook(parts.flatMap(({ columns }) => columns.map(({ lines }) => lines)));
  const filled = parts.map(({ page, columns }) => columns.map(column => columnParts(column, page, found)));
  const drafts = filled.flat(2).flatMap(draftsOf);
  const pitch = usualPitch(drafts) ?? found;

  const frames = groupBy(
    parts.map((part, index): FilledPart => ({ part, columns: filled[index] ?? [] })),
    ({ part: { page } }) => `${Math.round(page.width)} ${Math.round(page.height)}`,
  );
  const framed = new Map<PagePart, PageFrame>();
  for (const alike of frames.values()) {
    const frame = frameOf(alike, pitch);
    for (const { part } of alike) framed.set(part, frame);
  }
  parts.forEach((part, index) => {
    const { top } = framed.get(part) as PageFrame;
    const columns = filled[index] ?? [];
    const above = part.isBelow ? spaceBetween(filled[index - 1] ?? [], columns, pitch) : top;
    for (const column of columns) spaceParts(column, above, pitch);
  });

  markHeadings(drafts, size);
  markLists(drafts);
  markLevels(drafts);
  const isJustified = areJustified(drafts);
  const edges = parts.map(part => columnEdges(part, framed.get(part) as PageFrame));
  filled.forEach((columns, index) => {
    for (const [at, column] of columns.entries()) indentParts(column, edges[index]?.[at] as ColumnEdges, isJustified);
  });
  const flowing = joinAcross(parts, filled, isJustified);
  const isFull = (part: PagePart, column: readonly ColumnPart[] | undefined) =>
    fillsColumn(column, (framed.get(part) as PageFrame).bottom, pitch);
  const flowsOn = parts.map((part, index) => {
    const [before, columns] = [parts[index - 1], filled[index - 1]];
    if (!before || flowing.has(filled[index]?.[0])) return !!before;
    const areColumns = before.columns.length > 1 && before.columns.length === part.columns.length;
    return areColumns ? isFull(before, columns?.at(-1)) : isFilled(before, columns, filled[index]);
  });
  const opensColumn = (part: PagePart, columns: readonly ColumnPart[][], at: number) =>
    at > 0 && !flowing.has(columns[at]) && !isFull(part, columns[at - 1]);
  // Columns may take a line more: text that flows through them fills them anyway.
  const isTight = parts.some(({ columns, lowest }, index) => {
    const flowsHere = flowsOn[index] && parts[index - 1]?.columns.length === 1;
    return columns.length === 1 && (flowsHere || lowest !== undefined);
  });
  const usual = heaviest(
    drafts.flatMap(({ block: { role, space = 0 } }) => (role ? [] : [[Math.round(2 * space) / 2, 1] as const])),
  );
  for (const [index, columns] of filled.entries()) {
    const first = columns[0]?.[0];
    // The room above it isn't seen at the top of a page. It is needed where the text moves.
    if (flowsOn[index] && !flowing.has(columns[0]) && isDraft(first) && !first.block.space && usual)
      first.block.space = usual;
  }
  settleHyphens(filled.flat(2).flatMap(textsOf), bodies);
  const marginLines = (found: readonly FoundMargin[]) =>
    found.map((each, at) =>
      marginLine(each, found[at - 1], framed.get(parts.find(part => isOn(part, each.page)) as PagePart) as PageFrame),
    );
  const [top, bottom] = [margins.header[0], margins.footer.at(-1)];
  return {
    header: marginLines(margins.header),
    footer: marginLines(margins.footer),
    headerPictures: margins.pictures.map(({ image, page }) => ({ image, pageHeight: page.height })),
    headerTop: top ? Math.max(0, top.page.height - topOfLine(top.line)) : DISTANCE,
    footerBottom: bottom ? Math.max(0, bottomOfLine(bottom.line)) : DISTANCE,
    firstPage,
    hasTitlePage: margins.hasTitlePage,
    pitch,
    isKerned: areKerned(bodies),
    pages: parts.map((part, index) => ({
      width: part.page.width,
      height: part.page.height,
      columns: edges[index] ?? [],
      top: framed.get(part)?.top ?? 0,
      bottom: bottomMargin(framed.get(part)?.bottom ?? 0, isTight),
      ...(areRuled(part) && { isRuled: true as const }),
      ...(part.isBelow && { isBelow: true as const }),
      ...(flowsOn[index] && { flowsOn: true as const }),
      items: (filled[index] ?? []).flatMap((column, at, columns) => itemsOf(column, opensColumn(part, columns, at))),
    })),
  };
}

interface PageFrame extends ColumnEdges {
  top: number;
  bottom: number;
}

/** Of a header or footer from the edge of the paper, where a document has none. */
const DISTANCE = 36;

const isOn = ({ page }: PagePart, { width, height }: DocxPage) => page.width === width && page.height === height;

function marginLine({ parts, line }: FoundMargin, above: FoundMargin | undefined, edges: ColumnEdges): MarginLine {
  const { size, color, font } = line;
  const [x1, x2] = extentOf(line);
  const hasTabs = parts.some(part => typeof part === 'string' && part.includes('\t'));
  const room = above ? bottomOfLine(above.line) - topOfLine(line) : 0;
  return {
    parts,
    size,
    ...(!hasTabs && placeText([{ x1, x2, word: 0 }], edges)),
    ...(font && { font }),
    ...(color && !isPale(color) && { color }),
    ...(room > 0.5 && { space: room }),
  };
}

/** Of the letters of a text: fewer pairs stand nearer to each other by chance. */
const FEWEST_KERNS = 0.002;

function areKerned(pages: readonly DocxPage[]) {
  let [kerns, letters] = [0, 0];
  for (const line of pages.flatMap(({ lines }) => lines)) {
    kerns += line.kerns ?? 0;
    letters += line.segments.reduce((sum, { text }) => sum + text.length, 0);
  }
  return kerns > FEWEST_KERNS * letters;
}

/** What a page may hold more than it did, in points. */
const SPARE = 24;

/** A page has to hold what it held, and no line more where its text goes on by itself. */
const bottomMargin = (lowest: number, flows: boolean) =>
  flows ? Math.max(0, lowest - 4) : clamp(lowest - SPARE, Math.min(lowest, 12), 57);

interface FilledPart {
  part: PagePart;
  columns: ColumnPart[][];
}

/** What the pages of one size have between their margins. */
function frameOf(alike: readonly FilledPart[], pitch: number): PageFrame {
  const { width = 0, height = 0 } = alike[0]?.part.page ?? {};
  const extents = (lines: readonly BodyLine[] = []) => lines.map(extentOf);
  const starts = alike.flatMap(({ part }) => extents(part.columns[0]?.lines).map(([x]) => x));
  const ends = alike.flatMap(({ part }) => extents(part.columns.at(-1)?.lines).map(([, x]) => x));
  const heights = alike.flatMap(({ part: { page, lowest = Infinity }, columns }) => {
    const ofParts = columns.flat().flatMap(part => (takesNoLine(part) ? [] : [heightsOf(part, pitch)]));
    const [top, bottom] = [Math.max(...ofParts.map(([y]) => y)), Math.min(lowest, ...ofParts.map(([, y]) => y))];
    return ofParts.length ? [{ page, top, bottom }] : [];
  });
  return {
    ...textEdges(starts, ends, width),
    ...heightsOfText([...groupBy(heights, ({ page }) => page).values()], height),
  };
}

/** Of pages whose text begins at one height. */
const MOST_PAGES = 0.5;

/** Of the page: what begins lower has room above it, and no high margin. */
const LOWEST_TOP = 0.5;

/** Where the text of most pages begins, if what stands higher on others fits all the same, and ends. */
function heightsOfText(pages: readonly { top: number; bottom: number }[][], height: number) {
  if (!pages.length) return { top: 0.92 * height, bottom: 0.08 * height };
  const texts = pages.map(parts => ({
    top: Math.min(height, Math.max(...parts.map(({ top }) => top))),
    bottom: Math.min(...parts.map(({ bottom }) => bottom)),
  }));
  const [highest, lowest] = [Math.max(...texts.map(({ top }) => top)), Math.min(...texts.map(({ bottom }) => bottom))];
  const usual = heaviest(texts.map(({ top }) => [Math.round(top), 1])) ?? highest;
  const alike = texts.filter(({ top }) => Math.abs(top - usual) < 1.5);
  const top = Math.max(...alike.map(({ top }) => top));
  const fits =
    alike.length > 1 &&
    alike.length > MOST_PAGES * texts.length &&
    texts.every(text => text.top - text.bottom <= top - lowest);
  return { top: Math.max(LOWEST_TOP * height, fits ? top : highest), bottom: lowest };
}

const lowestOf = (columns: readonly ColumnPart[][], pitch: number) =>
  Math.min(...columns.flat().map(part => heightsOf(part, pitch)[1]));

/**
 * Where columns begin below another part of the page. The room between the two belongs to the text above: that of their
 * own first texts, Word puts into the columns, and LibreOffice puts that of the first column above all of them.
 */
function spaceBetween(above: readonly ColumnPart[][], columns: readonly ColumnPart[][], pitch: number): number {
  const lowest = lowestOf(above, pitch);
  const last = above.length === 1 ? above[0]?.at(-1) : undefined;
  const tops = columns.flatMap(([first]) => (first && !takesNoLine(first) ? [heightsOf(first, pitch)[0]] : []));
  const room = lowest - Math.max(...tops);
  if (!isDraft(last) || tops.length < 2 || room < 0.5) return lowest;
  last.block.spaceBelow = room;
  return lowest - room;
}

/** The outer edges of the first and the last column are those of the page. */
function columnEdges({ columns }: PagePart, frame: PageFrame): ColumnEdges[] {
  return columns.map(({ edges }, at) => {
    const next = columns[at + 1];
    return {
      left: at ? edges.left : frame.left,
      right: next ? Math.min(edges.right, next.edges.left) : frame.right,
    };
  });
}

/** Whether a line is drawn in each gap between the columns, along most of their text. */
function areRuled({ page: { uprights = [] }, columns }: PagePart) {
  const ys = columns.flatMap(({ lines }) => lines.map(({ y }) => y));
  const [top, bottom] = [Math.max(...ys), Math.min(...ys)];
  const isBetween = ({ edges: { right } }: PageColumn, next: PageColumn) =>
    uprights.some(
      ([x1, y1, x2, y2]) =>
        x1 > right - 1 && x2 < next.edges.left + 1 && Math.min(y2, top) - Math.max(y1, bottom) > (top - bottom) / 2,
    );
  return columns.length > 1 && columns.slice(1).every((next, at) => isBetween(columns[at] as PageColumn, next));
}

/** After a column whose text ends at the foot of the page, no break is needed: a line more would leave the next one empty. */
function fillsColumn(column: readonly ColumnPart[] = [], bottom: number, pitch: number) {
  const last = column.at(-1);
  return (
    isDraft(last) &&
    !isHeading(last) &&
    heightsOf(last, pitch)[1] - bottomMargin(bottom, false) < SPARE + last.block.size
  );
}

/** A page that its text fills needs no break after it: a line more than there would take a page of its own. */
function isFilled(before: PagePart, columns: ColumnPart[][] | undefined, next: ColumnPart[][] | undefined) {
  const [last, first] = [columns?.at(-1)?.at(-1), next?.[0]?.[0]];
  // A heading moves on to the page of its text.
  if (!isDraft(last) || !isDraft(first) || [last, first].some(isHeading)) return false;
  const lowest = last.lines.at(-1)?.y ?? Infinity;
  return lowest < 0.14 * before.page.height && first.lines.length > 1;
}

const isHeading = ({ block }: Draft) => !!block.role?.startsWith('h');

const isDraft = (part: ColumnPart | undefined): part is Draft => !!part && 'block' in part;

const draftsOf = (part: ColumnPart): Draft[] => (isDraft(part) ? [part] : part.kind === 'box' ? part.drafts : []);

/** All that has runs. */
function textsOf(part: ColumnPart): { runs: StyledRun[] }[] {
  if (isDraft(part)) return [part.block, ...part.block.runs.flatMap(({ note }) => note ?? [])];
  if (part.kind === 'box') return part.drafts.flatMap(textsOf);
  return part.kind === 'table' ? part.table.rows.flatMap(({ cells }) => cells) : [];
}

interface PagePart {
  page: DocxPage;
  columns: PageColumn[];
  isBelow: boolean;
  /** Where the notes at the foot of the page end. */
  lowest: number | undefined;
}

/** The parts of a page that have columns of their own, from its top down. */
function partsOf(read: DocxPage, lowest: number | undefined): PagePart[] {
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
  const left = new Set([...page.images, ...written]);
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
    return { page, columns, isBelow: index > 0, lowest };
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

/** A paragraph that goes on in the next column or on the next page is one. Tells the columns that begin with such an end. */
function joinAcross(
  parts: readonly PagePart[],
  filled: ColumnPart[][][],
  isJustified: boolean,
): Set<ColumnPart[] | undefined> {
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
      addLines(last, first, isJustified);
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
    else if (part.kind === 'box') {
      const { box, drafts, place } = part;
      items.push({ kind: 'box', box: { ...box, paragraphs: drafts.map(({ block }) => block) }, place });
    } else {
      const { rect: _, ...item } = part;
      items.push(item);
    }
  }
  return items;
}
