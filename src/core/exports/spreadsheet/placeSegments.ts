import { columnFor, columnsOf, type GridColumn } from './columns';
import type { WordSegment } from './wordSegments';

type Line = readonly WordSegment[];

interface Block {
  lines: Line[];
  columns: readonly GridColumn[];
}

/**
 * The column of the sheet for each segment of each line. Where the page's columns would put two segments of a line into
 * one cell, as the address above the table of an invoice does, the parts of the page have columns of their own.
 */
export function placeSegments(lines: readonly Line[]): { columns: readonly GridColumn[]; places: number[][] } {
  const columns = columnsOf(lines);
  if (fit(lines, columns)) return { columns, places: lines.map(line => placesIn(columns, line)) };
  const blocks = blocksOf(lines);
  const widest = blocks.reduce((a, b) => (b.columns.length > a.columns.length ? b : a)).columns;
  const placed = blocks.flatMap(({ lines, columns }) => {
    // In line with the largest table, where each column finds one.
    const aligned = columns.map(({ left, right }) => columnFor(widest, { left, right }));
    const isAligned = aligned.every((place, index) => index === 0 || place > (aligned[index - 1] as number));
    return lines.map(line => placesIn(columns, line).map(place => (isAligned ? (aligned[place] ?? place) : place)));
  });
  return { columns: widest, places: placed };
}

const placesIn = (columns: readonly GridColumn[], line: Line) => line.map(segment => columnFor(columns, segment));

/** In text sizes: texts nearer than this may share a cell. Recognised words often end too early. */
const SAME_CELL = 2;

/** Whether segments that lie apart have cells of their own. */
const isDistinct = (line: Line, places: readonly number[]) =>
  line.every(({ left, size, isDrawn }, index) => {
    const before = line[index - 1];
    const mayShare = !isDrawn && left - (before?.right ?? 0) < SAME_CELL * size;
    return !before || places[index] !== places[index - 1] || mayShare;
  });

/**
 * A line begins the next one where it and those before have no columns in common. The rows right above it go with it: of
 * the heading of a table alone, nobody could tell that it has other columns than a list before it.
 */
function blocksOf(lines: readonly Line[]): Block[] {
  const blocks: Block[] = [];
  let block: Block = { lines: [], columns: [] };
  for (const line of lines) {
    const joined = [...block.lines, line];
    const columns = line.length > 1 ? columnsOf(joined) : block.columns;
    if (line.length > 1 && !fit(joined, columns)) {
      const start = firstRow(joined);
      const before = joined.slice(0, start);
      blocks.push({ lines: before, columns: columnsOf(before) });
      const rows = joined.slice(start);
      block = { lines: rows, columns: columnsOf(rows) };
    } else block = { lines: joined, columns };
  }
  return [...blocks, block];
}

const fit = (lines: readonly Line[], columns: readonly GridColumn[]) =>
  lines.every(line => isDistinct(line, placesIn(columns, line)));

/** Of the last table of these lines: its rows have as many segments as its last one. */
function firstRow(lines: readonly Line[]): number {
  let start = lines.length - 1;
  while (lines[start - 1]?.length === lines[start]?.length) {
    const rows = lines.slice(start - 1);
    if (!fit(rows, columnsOf(rows))) break;
    start--;
  }
  return start;
}
