/*
 * Turns the lines, pictures and obstacles of one column into parts ordered from its top down.
 * Tagged tables cut the lines into stretches; each stretch is searched for tables that only its
 * texts show, and what remains becomes paragraphs. Pictures and boxes are then put among these
 * parts by height, so the text has to be complete first. Heights grow upwards: a larger y stands
 * higher on the page. Some tables keep their lines, from which the next page can take up their
 * columns.
 */
import { type Rect, type Size, unionOf } from '../../geometry/geometry';
import type { DrawnTable } from '../../tables/findDrawnTables';
import { isFromRight } from '../../text/lines/fromRight';
import type { DocxImage, DocxSegment, ElementId, TextPiece } from '../pages/exportPage';
import { boxOfSegment } from '../pages/segments';
import { type BodyLine, extentOf } from './decorateLines';
import type { ColumnEdges, ImagePlace, TableItem, TextBox } from './exportStructure';
import { OWN_NUMBER } from './itemStart';
import { type Draft, isDraft, LABEL, paragraphs } from './paragraphs';
import type { Obstacle } from './places/flowAround';
import { frameParts } from './places/frames';
import { bandsOf } from './tables/bands';
import { drawnTable, withTextBeside } from './tables/drawnTable';
import { edgesOf, findTablesInLines, type LineRange, type TableMarks } from './tables/findTablesInLines';
import { type TableGrid, tableOfGrid } from './tables/gridTable';
import { foundTable, taggedTable, taggedTables } from './tables/textTables';

/** What stands in a column, from its top down: paragraphs can still become headings and lists. */
export type ColumnPart = Draft | PlacedItem;

/** With its place on the page. */
type PlacedItem = PlacedTable | PlacedImage | PlacedBox;

/**
 * The two optional fields serve the next page, which gets these parts as `before`. A table that
 * fills its column, or one found as drawn, carries neither.
 */
interface PlacedTable {
  kind: 'table';
  table: TableItem;
  rect: Rect;
  /** Where its texts alone tell its columns. */
  lines?: readonly BodyLine[];
  /** Where tags tell them, and it may go on over the end of its page. */
  tagged?: { table: ElementId; lines: readonly BodyLine[] };
}

export interface PlacedImage {
  kind: 'image';
  image: DocxImage;
  place: ImagePlace;
  rect: Rect;
}

/**
 * Its paragraphs stay drafts, which draftsOf hands out along with those of the column.
 */
export interface PlacedBox {
  kind: 'box';
  box: Omit<TextBox, 'paragraphs'>;
  drafts: Draft[];
  place: ImagePlace;
  rect: Rect;
}

export const draftsOf = (part: ColumnPart): Draft[] =>
  isDraft(part) ? [part] : part.kind === 'box' ? part.drafts : [];

export interface PageColumn {
  lines: BodyLine[];
  /** What they flow around. */
  obstacles: readonly Obstacle[];
  images: readonly DocxImage[];
  edges: ColumnEdges;
  /** All of it is one table. */
  isTable: boolean;
}

interface Table extends LineRange {
  /** What the lines become. */
  parts: () => ColumnPart[];
}

/** `before` is what the page before ends with: its table may go on. */
export function columnParts(
  { lines, images, obstacles, edges, isTable }: PageColumn,
  page: TableMarks & Size,
  pitch: number,
  before?: readonly ColumnPart[],
): ColumnPart[] {
  // Here `to` is the last line of the table itself, hence the + 1 in each slice; in `add` below,
  // `to` is the line after the stretch.
  const tagged = taggedTables(lines).map(
    ({ table, from, to }): Table => ({
      from,
      to,
      parts: () => partsOfTagged(lines.slice(from, to + 1), table, { edges, pitch, marks: page, before }),
    }),
  );
  const parts: { y: number; part: ColumnPart }[] = [];
  const add = (from: number, to: number) => {
    // Labels are joined before tables are looked for: a list whose numbers stand apart has two
    // segments a line, just like a table of two columns.
    const joined = lines.slice(from, to).map(withItsLabel);
    const last = before?.at(-1);
    // Only a stretch that begins with the column's first line can go on with a table, and only if
    // the page before ended with one told by its texts.
    const above = !from && last && !isDraft(last) && last.kind === 'table' ? last.lines : undefined;
    const tables = findTablesInLines(joined, page, above);
    let next = 0;
    for (const table of [...tables, undefined]) {
      const text = joined.slice(next, table?.from);
      for (const draft of paragraphs(text, edges, pitch)) parts.push({ y: draft.lines[0]?.y ?? 0, part: draft });
      if (!table) break;
      const rows = joined.slice(table.from, table.to + 1);
      addTable(rows[0], { ...tableItem(foundTable(rows, table)), lines: rows });
      next = table.to + 1;
    }
  };
  const addTable = (first: BodyLine | undefined, ...all: ColumnPart[]) => {
    const above = parts.at(-1)?.part;
    // The upper edge of the table.
    if (isDraft(above)) delete above.block.ruleBelow;
    for (const part of all) parts.push({ y: first?.y ?? 0, part });
  };
  if (isTable) addTable(lines[0], tableItem(wholeTable(lines, page, edges)));
  // A column that is one table leaves nothing over: `next` starts at the end, and the last `add`
  // gets an empty stretch.
  let next = isTable ? lines.length : 0;
  // Sorted by first line because `next` only moves forward; out of order, lines between two tables
  // would be lost or taken twice.
  for (const table of isTable ? [] : tagged.toSorted((a, b) => a.from - b.from)) {
    add(next, table.from);
    addTable(lines[table.from], ...table.parts());
    next = table.to + 1;
  }
  add(next, lines.length);

  const placed = images.map((image): PlacedImage => {
    const { rect } = image;
    const isBeside = images.some(other => isBesideLarger(rect, other.rect));
    // The first that fits decides: a picture of the whole page lies over the text, then lines at
    // its height count, then a larger picture beside it. Without any of these, `place` stays empty
    // and the picture takes its own turn between the paragraphs.
    const text = isWholePage(image, page) ? 'over' : (textAround(rect, lines) ?? (isBeside ? 'beside' : undefined));
    return { kind: 'image', image, rect, place: text ? { text } : {} };
  });
  // What floats belongs to the part beside which it begins, and comes before that.
  const inOrder = (a: PlacedImage | PlacedBox, b: PlacedImage | PlacedBox) =>
    Number(!!a.place.text) - Number(!!b.place.text) || b.rect[3] - a.rect[3];
  for (const part of [...placed, ...obstacles.map(obstacle => partOfObstacle(obstacle, pitch))].toSorted(inOrder)) {
    const top = part.rect[3];
    // What floats goes before the first part that ends at or below its top, anything else before
    // the first part that begins there. Take a paragraph with lines from 700 down to 600 and a
    // picture with its top at 650: floating, it comes before the paragraph; otherwise after it.
    const below = parts.findIndex(other => (part.place.text ? endOf(other.part) : other.y) <= top);
    parts.splice(below < 0 ? parts.length : below, 0, { y: top, part });
  }
  const ordered = parts.map(({ part }) => part);
  frameParts(ordered);
  return ordered;
}

export function partOfObstacle(
  { rect, gap, image, lines, ...looks }: Obstacle,
  pitch: number,
): PlacedImage | PlacedBox {
  const place = { text: 'around' as const, gap };
  if (image) return { kind: 'image', image, rect, place };
  const extents = lines.map(extentOf);
  // The narrowest gap between a line's end and the side of the box, and never less than 0. In a
  // box from 100 to 300, lines from 106 to 280 and from 110 to 296 leave 6, 20, 10 and 4, so the
  // padding is 4 and the text runs from 104 to 296.
  const padding = Math.max(0, Math.min(...extents.flatMap(([x1, x2]) => [x1 - rect[0], rect[2] - x2])));
  const edges = { left: rect[0] + padding, right: rect[2] - padding };
  return { kind: 'box', box: { rect, padding, ...looks }, drafts: paragraphs(lines, edges, pitch), place, rect };
}

/** The last baseline of a text, and the lower edge of a picture. */
const endOf = (part: ColumnPart) =>
  isDraft(part) ? (part.lines.at(-1)?.y ?? 0) : part.rect[part.kind === 'table' ? 3 : 1];

/** Whether most of a picture stands at the height of a larger one. */
function isBesideLarger(rect: Rect, other: Rect) {
  const [height, otherHeight] = [rect[3] - rect[1], other[3] - other[1]];
  // Negative where the two share no height. Of two equally high pictures the right one counts as
  // beside the left, never both; compared with itself, a picture gives false.
  const shared = Math.min(rect[3], other[3]) - Math.max(rect[1], other[1]);
  return shared > height / 2 && (height < otherHeight || (height === otherHeight && rect[0] > other[0]));
}

function tableItem(grid: TableGrid): PlacedTable {
  const { xs, ys } = grid;
  // The xs rise and the ys fall, so the first y is the top; a Rect wants left, bottom, right, top.
  const rect = [xs[0] ?? 0, ys.at(-1) ?? 0, xs.at(-1) ?? 0, ys[0] ?? 0] as const;
  return { kind: 'table', table: tableOfGrid(grid), rect };
}

const WHOLE = 0.9;

const isWholePage = ({ rect: [x1, y1, x2, y2] }: DocxImage, { width, height }: Size) =>
  x2 - x1 > WHOLE * width && y2 - y1 > WHOLE * height;

/** Whether lines stand at the height of a picture. */
function textAround([x1, y1, x2, y2]: Rect, lines: readonly BodyLine[]): ImagePlace['text'] {
  // Letters are taken to reach 0.7 of their size above the baseline, and more than 0.3 must
  // overlap. Text of size 10 at 500 counts for a picture whose lower edge is at 503 (4 shared),
  // but not at 505 (2 shared). The reduce has no starting value, so each line needs at least one
  // segment.
  const boxes = lines
    .filter(({ y, size }) => Math.min(y + 0.7 * size, y2) - Math.max(y, y1) > 0.3 * size)
    .map(line => line.segments.map(segment => boxOfSegment(line, segment)).reduce(unionOf));
  if (!boxes.length) return undefined;
  return boxes.some(([left, , right]) => left < x2 - 2 && right > x1 + 2) ? 'over' : 'beside';
}

interface TableSurroundings {
  edges: ColumnEdges;
  pitch: number;
  marks: TableMarks;
  before: readonly ColumnPart[] | undefined;
}

/** With the lines beside it as text below. */
function partsOfTagged(
  lines: readonly BodyLine[],
  table: ElementId,
  { edges, pitch, marks, before = [] }: TableSurroundings,
): ColumnPart[] {
  // A line wholly inside the table drops out; of a mixed one, only the segments outside it remain.
  const others = lines.flatMap(line => {
    const segments = line.segments.filter(({ cell }) => cell?.table !== table);
    return segments.length ? [{ ...line, segments }] : [];
  });
  // A drawn grid with the same id comes first: its edges are known, so neither the tags nor the
  // page before are needed.
  const found = marks.drawnTables?.find((one: DrawnTable) => one.table === table);
  if (found) {
    const { grid, left } = withTextBeside(drawnTable(lines, found), others);
    return [tableItem(grid), ...paragraphs(left, edges, pitch)];
  }
  const above = before.flatMap(part =>
    !isDraft(part) && part.kind === 'table' && part.tagged?.table === table ? part.tagged.lines : [],
  );
  const grid = withUprights(taggedTable(lines, table, edgesOf(lines, marks), edges, above), marks);
  // Hands on the longer set of lines. If twelve stood on the page before and two stand here, a
  // third page still gets the twelve to tell the columns by.
  const tagged = { table, lines: lines.length < above.length ? above : lines };
  return [{ ...tableItem(grid), tagged }, ...paragraphs(others, edges, pitch)];
}

/** Where lines are drawn around all cells of a tagged table, it keeps the upright ones too. */
function withUprights(grid: TableGrid, { grids = [] }: TableMarks): TableGrid {
  const { xs, ys } = grid;
  const middle = ((ys[0] ?? 0) + (ys.at(-1) ?? 0)) / 2;
  // A drawn grid matches by its number of columns and rows and by spanning the table's middle
  // height; where it stands sideways is not compared.
  const isDrawn = grids.some(
    drawn =>
      drawn.xs.length === xs.length &&
      drawn.ys.length === ys.length &&
      middle < (drawn.ys[0] ?? 0) &&
      middle > (drawn.ys.at(-1) ?? 0),
  );
  return isDrawn ? { ...grid, borders: 'all' } : grid;
}

function wholeTable(lines: readonly BodyLine[], marks: TableMarks, edges: ColumnEdges): TableGrid {
  const found = bandsOf(lines);
  // Without bands, the whole width of the column serves as a single one.
  const bands = found.length ? found : [{ x1: edges.left, x2: edges.right }];
  return { ...foundTable(lines, { bands, edges: edgesOf(lines, marks) }), borders: 'all' };
}

/** The number or the bullet of an item may stand far from its text. */
function withItsLabel(line: BodyLine): BodyLine {
  const [first, last] = line.segments;
  // In text written from the right, the label is the last segment, as segments run from left to
  // right; joining puts it first.
  if (line.segments.length === 2 && first && last && isFromRight(first.text) && LABEL.test(last.text)) {
    return { ...line, segments: [joinLabel(last, first, line)] };
  }
  // A label already inside a single segment is tested by its first word, and the place where its
  // text begins is passed up to the line.
  const [label, text] = line.segments;
  if (!text && label?.labelled && LABEL.test(label.text.replace(/\s.*/s, '')))
    return { ...line, labelled: label.labelled };
  if (line.segments.length !== 2 || !label || !text || !(LABEL.test(label.text) || isTaggedLabel(label, text)))
    return line;
  // A label at 50 with its text at 80 becomes one segment from 50, and `labelled` keeps the 80
  // that joining would hide.
  return { ...line, segments: [joinLabel(label, text, line)], labelled: text.x };
}

/** « Article 3 – » may be the first cell of a row, or the number of an item. */
const isTaggedLabel = ({ tag, text: label }: DocxSegment, text: DocxSegment) =>
  (tag?.role === 'li' || tag?.role === 'ol') && tag.element === text.tag?.element && OWN_NUMBER.test(`${label} `);

function joinLabel(label: DocxSegment, text: DocxSegment, { font = '' }: BodyLine): DocxSegment {
  const [before = [], after = []] = [label, text].map(({ text, pieces }): TextPiece[] => pieces ?? [{ text, font }]);
  // The space goes into the label's last piece, so that the pieces put together still read the
  // same as the joined text.
  const pieces = before.map((piece, index) =>
    index === before.length - 1 ? { ...piece, text: `${piece.text} ` } : piece,
  );
  // The label may stand on either side, so both ends are compared: a label from 50 to 60 and a
  // text from 80 to 200 give x 50 and width 150. Everything else, such as the cell or the tag,
  // comes from the text.
  const x = Math.min(label.x, text.x);
  return {
    ...text,
    text: `${label.text} ${text.text}`,
    x,
    width: Math.max(label.x + label.width, text.x + text.width) - x,
    ...((label.pieces || text.pieces) && { pieces: [...pieces, ...after] }),
  };
}
