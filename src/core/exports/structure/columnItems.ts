import { clamp } from '../../../shared/clamp';
import type { Rect } from '../../geometry/geometry';
import type { DrawnTable } from '../../tables/findDrawnTables';
import type { DocxImage, ElementId } from '../pages/exportPage';
import { bandsOf } from './bands';
import type { BodyLine } from './decorateLines';
import { drawnTable } from './drawnTable';
import type { PageItem } from './exportStructure';
import { edgesOf, type FoundTable, findTablesInLines, type LineRange, type TableMarks } from './findTablesInLines';
import { type Draft, LABEL, paragraphs } from './paragraphs';
import { type ColumnEdges, foundTable, taggedTable, taggedTables } from './tableItems';

/** What stands in a column, from its top down: paragraphs can still become headings and lists. */
export type ColumnPart = Draft | { item: PageItem };

export interface PageColumn {
  lines: BodyLine[];
  images: readonly DocxImage[];
  edges: ColumnEdges;
  /** All of it is one table. */
  isTable: boolean;
}

interface Table extends LineRange {
  /** What the lines become. */
  parts: () => ColumnPart[];
}

export function columnParts(
  { lines, images, edges, isTable }: PageColumn,
  marks: TableMarks,
  pitch: number,
): ColumnPart[] {
  const tagged = taggedTables(lines).map(
    ({ table, from, to }): Table => ({
      from,
      to,
      parts: () => partsOfTagged(lines.slice(from, to + 1), table, { edges, pitch, drawn: marks.drawnTables }),
    }),
  );
  const parts: { y: number; part: ColumnPart }[] = [];
  const add = (from: number, to: number) => {
    const joined = lines.slice(from, to).map(withItsLabel);
    const tables = findTablesInLines(joined, marks);
    let next = 0;
    for (const table of [...tables, undefined]) {
      const text = joined.slice(next, table?.from);
      const above = joined[next - 1] ?? lines[from - 1];
      for (const draft of paragraphs(text, edges, pitch, above)) parts.push({ y: draft.lines[0]?.y ?? 0, part: draft });
      if (!table) break;
      const rows = joined.slice(table.from, table.to + 1);
      addTable(rows[0], { item: { kind: 'table', table: foundTable(rows, table, edges) } });
      next = table.to + 1;
    }
  };
  const addTable = (first: BodyLine | undefined, ...all: ColumnPart[]) => {
    const above = parts.at(-1)?.part;
    const last = above && 'block' in above && above.lines.at(-1);
    // The upper edge of the table.
    if (last) delete above.block.ruleBelow;
    if (last && first) above.block.spaceBelow = clamp(last.y - first.y - 1.2 * first.size, 0, 40);
    for (const part of all) parts.push({ y: first?.y ?? 0, part });
  };
  if (isTable) addTable(lines[0], { item: { kind: 'table', table: wholeTable(lines, marks, edges) } });
  let next = isTable ? lines.length : 0;
  for (const table of isTable ? [] : tagged.toSorted((a, b) => a.from - b.from)) {
    add(next, table.from);
    addTable(lines[table.from], ...table.parts());
    next = table.to + 1;
  }
  add(next, lines.length);

  for (const image of images.toSorted((a, b) => b.rect[3] - a.rect[3])) {
    const below = parts.findIndex(({ y }) => y <= topOf(image.rect));
    const part = { item: { kind: 'image' as const, image } };
    const next = parts[below]?.part;
    const line = next && 'block' in next && next.lines[0];
    // The picture was the room above it.
    if (line) next.block.space = clamp(image.rect[1] - line.y - line.size, 0, 40);
    parts.splice(below < 0 ? parts.length : below, 0, { y: topOf(image.rect), part });
  }
  return parts.map(({ part }) => part);
}

const topOf = ([, , , y2]: Rect) => y2;

/** With the lines beside it as text below. */
function partsOfTagged(
  lines: readonly BodyLine[],
  table: ElementId,
  { edges, pitch, drawn = [] }: { edges: ColumnEdges; pitch: number; drawn?: DrawnTable[] | undefined },
): ColumnPart[] {
  const others = lines.flatMap(line => {
    const segments = line.segments.filter(({ cell }) => cell?.table !== table);
    return segments.length ? [{ ...line, segments }] : [];
  });
  const found = drawn.find(one => one.table === table);
  const item = found ? drawnTable(lines, found, edges) : taggedTable(lines, table, edges);
  return [{ item: { kind: 'table', table: item } }, ...paragraphs(others, edges, pitch)];
}

function wholeTable(lines: readonly BodyLine[], marks: TableMarks, edges: ColumnEdges) {
  const found = bandsOf(lines);
  const bands: FoundTable['bands'] = found.length ? found : [{ x1: edges.left, x2: edges.right }];
  return { ...foundTable(lines, { bands, edges: edgesOf(lines, marks) }, edges), bordered: true };
}

/** The number or the bullet of an item may stand far from its text. */
function withItsLabel(line: BodyLine): BodyLine {
  const [label, text] = line.segments;
  if (line.segments.length !== 2 || !label || !text || !LABEL.test(label.text)) return line;
  const [a, b] = [label, text].map(each => each.pieces ?? [{ text: each.text, font: line.font ?? '' }]) as [
    NonNullable<typeof label.pieces>,
    NonNullable<typeof label.pieces>,
  ];
  const pieces = a.map((piece, index) => (index === a.length - 1 ? { ...piece, text: `${piece.text} ` } : piece));
  const joined = {
    ...text,
    text: `${label.text} ${text.text}`,
    x: label.x,
    width: text.x + text.width - label.x,
    ...((label.pieces || text.pieces) && { pieces: [...pieces, ...b] }),
  };
  return { ...line, segments: [joined] };
}
