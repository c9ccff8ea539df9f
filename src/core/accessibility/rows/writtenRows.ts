// The rows of a page's tables, as the order of its text tells them: a file writes rows from the left, and cells from the top.
import { type Rect, unionOf } from '../../geometry/geometry';
import type { Run } from '../../text/lines/linesFromTop';

/** As the engine reads it. */
export interface TextItem extends Run {
  str: string;
  width: number;
  height: number;
  hasEOL: boolean;
}

interface Line<Item> {
  items: Item[];
  /** Along the text, and upwards. */
  rect: Rect;
  /** Of the baseline. */
  y: number;
  size: number;
}

export interface Cell<Item> {
  lines: Line<Item>[];
  rect: Rect;
}

export interface Row<Item> {
  cells: Cell<Item>[];
  rect: Rect;
}

/** Figures below each other are cells of their own. */
export const FIGURE = /^[^\p{L}]*\d[^\p{L}]*$/u;

/** As a number of an invoice has letters. */
const CODE = /^\S*\d\S*$/;
const AMOUNT = /\d[.,]\d\d\D*$/;
/** With what stands close behind it in the next column. */
const AMOUNT_FIRST = /^[^\p{L}\d]*\d[\d\s]*[.,]\d\d(?!\d)/u;

/** In text sizes: wider gaps part cells. Those of justified text are wide too. */
const [FIGURE_GAP, WORD_GAP] = [1, 2];
/** In text sizes: signs of some fonts stand closer than they are wide. */
const OVERLAP = -0.6;
/** In text sizes: lines of one cell are nearer to each other. */
export const PITCH = 1.9;

/** From side to side, or from top to bottom. */
export const overlap = (a: Rect, b: Rect, side: 0 | 1) =>
  Math.min(a[side === 0 ? 2 : 3], b[side === 0 ? 2 : 3]) - Math.max(a[side], b[side]);

/** In points: the box of a text is hardly ever exact. */
export const NEAR = 1;

export const areBelowEachOther = (a: Rect, b: Rect) => overlap(a, b, 0) > NEAR;
export const areBesideEachOther = (a: Rect, b: Rect) => overlap(a, b, 1) > Math.min(a[3] - a[1], b[3] - b[1]) / 3;
export const isAbove = (a: Rect, b: Rect) => a[3] > b[3] && !areBesideEachOther(a, b);

/** `texts` are in the order of the file. What stands in columns is one row, with a cell for each column. */
export function writtenRows<Item extends TextItem>(texts: readonly Item[]): Row<Item>[] {
  const rows: Row<Item>[] = [];
  const cells = cellsOf(linesOf(texts));
  const steps = leastSteps(cells);
  for (const cell of cells) {
    partAbove(rows, cell, steps);
    const last = rows.at(-1)?.cells.at(-1);
    const row = last && cell.rect[0] > last.rect[2] - NEAR ? rowBeside(rows, cell) : undefined;
    if (row) {
      row.cells.push(cell);
      row.rect = unionOf(row.rect, cell.rect);
    } else rows.push({ cells: [cell], rect: cell.rect });
  }
  return rows;
}

/**
 * The last cell may begin with lines that stand above the row: the name of a group of rows, which reaches over others, or the
 * end of a text in the row before, which is farther away than lines of one cell are.
 */
function partAbove<Item>(rows: Row<Item>[], { rect }: Cell<Item>, steps: ReadonlyMap<string, number>) {
  const row = rows.at(-1);
  const [cell, ...others] = row?.cells ?? [];
  if (!cell || others.length) return;
  const isFar = farLines(cell.lines, steps.get(columnOf(cell.lines[0])));
  const start = cell.lines.findLastIndex((_, at) => isFar[at] || (cell.lines[at - 1]?.rect[2] ?? 0) > rect[0] + NEAR);
  const [above, own] = [cell.lines.slice(0, start), cell.lines.slice(start)];
  if (start < 1 || areBesideEachOther(boxOf(above), rect) || !areBesideEachOther(boxOf(own), rect)) return;
  rows.pop();
  for (const lines of [above, own]) rows.push({ cells: [{ lines, rect: boxOf(lines) }], rect: boxOf(lines) });
}

/** In text sizes: lines of one cell are equally far from each other. */
export const ALIKE = 0.08;

/** Which lines are farther from the one above than others are. */
export function farLines<Item>(lines: readonly Line<Item>[], known = Infinity): boolean[] {
  const steps = stepsOf(lines);
  const least = Math.min(known, ...steps);
  return lines.map(({ size }, at) => at > 0 && (steps[at] ?? 0) > least + ALIKE * size);
}

const stepsOf = <Item>(lines: readonly Line<Item>[]) => lines.map(({ y }, at) => (lines[at - 1]?.y ?? Infinity) - y);

/** Texts of one size that begin below each other. */
const columnOf = <Item>(line?: Line<Item>) => `${Math.round(line?.rect[0] ?? 0)} ${line?.size}`;

/** From line to line, in each column. */
function leastSteps<Item>(cells: readonly Cell<Item>[]) {
  const found = new Map<string, number>();
  for (const { lines } of cells) {
    const column = columnOf(lines[0]);
    found.set(column, Math.min(found.get(column) ?? Infinity, ...stepsOf(lines)));
  }
  return found;
}

export const boxOf = (parts: readonly { rect: Rect }[]) => parts.map(({ rect }) => rect).reduce(unionOf);

/** Lines below each other are one cell, but each amount is a cell of its own. */
function cellsOf<Item extends TextItem>(lines: readonly Line<Item>[]): Cell<Item>[] {
  const cells: Cell<Item>[] = [];
  for (const line of lines) {
    joinStretched(cells, line);
    const cell = cells.at(-1);
    const last = cell?.lines.at(-1);
    if (cell && last && goesOn(last, line)) {
      cell.lines.push(line);
      cell.rect = unionOf(cell.rect, line.rect);
    } else cells.push({ lines: [line], rect: line.rect });
  }
  return cells;
}

/** Words far apart are one line of a justified text if the next line begins below the first and reaches over the gap. */
function joinStretched<Item extends TextItem>(cells: Cell<Item>[], next: Line<Item>) {
  let at = cells.length - 1;
  while (at > 0 && cells[at]?.lines.length === 1 && isBehind(cells[at - 1], cells[at])) at--;
  const [first, ...others] = cells.slice(Math.max(at, 0));
  const last = first?.lines.at(-1);
  const gapEnd = others[0]?.rect[0] ?? Infinity;
  if (
    !first ||
    !last ||
    next.rect[2] < gapEnd + NEAR ||
    Math.abs(next.rect[0] - last.rect[0]) > NEAR ||
    !goesOn(last, next)
  )
    return;
  const words = others.flatMap(({ lines }) => lines);
  if ([last, ...words].some(isFigure)) return;
  last.items.push(...words.flatMap(({ items }) => items));
  last.rect = boxOf([last, ...words]);
  first.rect = boxOf(first.lines);
  cells.splice(at + 1);
}

function isBehind<Item>(cell?: Cell<Item>, other?: Cell<Item>) {
  const [last, line] = [cell?.lines.at(-1), other?.lines[0]];
  return !!last && !!line && Math.abs(last.y - line.y) < NEAR && line.rect[0] > last.rect[2];
}

/** In the order of the file, row by row. */
export const textsOf = <Item>({ cells }: Row<Item>) =>
  cells.flatMap(({ lines }) => lines.flatMap(({ items }) => items));

const textOf = <Item extends TextItem>({ items }: Line<Item>) => items.map(({ str }) => str).join('');
const isFigure = <Item extends TextItem>(line: Line<Item>) => FIGURE.test(textOf(line)) || CODE.test(textOf(line));

function goesOn<Item extends TextItem>(last: Line<Item>, line: Line<Item>) {
  const step = last.y - line.y;
  return (
    step > 0.5 * line.size &&
    step < PITCH * Math.max(line.size, last.size) &&
    areBelowEachOther(last.rect, line.rect) &&
    !(AMOUNT_FIRST.test(textOf(last)) && AMOUNT_FIRST.test(textOf(line))) &&
    !(isFigure(line) && (isFigure(last) || AMOUNT.test(textOf(line))))
  );
}

/**
 * The row that a cell on its right goes on. Paragraphs above each other are one cell if it begins beside any of them, and so are
 * the two lines of a long figure.
 */
function rowBeside<Item extends TextItem>(rows: Row<Item>[], { rect }: Cell<Item>): Row<Item> | undefined {
  for (let at = rows.length - 1; at >= 0; at--) {
    const row = rows[at] as Row<Item>;
    if (areBesideEachOther(row.rect, rect)) {
      for (const below of rows.splice(at + 1)) {
        const cell = row.cells.at(-1) as Cell<Item>;
        cell.lines.push(...below.cells.flatMap(({ lines }) => lines));
        cell.rect = unionOf(cell.rect, below.rect);
        row.rect = unionOf(row.rect, below.rect);
      }
      return row;
    }
    const above = rows[at - 1]?.cells.at(-1);
    const isText = row.cells.length === 1 && (at === rows.length - 1 || !row.cells[0]?.lines.some(isFigure));
    if (!isText || !above || !areBelowEachOther(row.rect, above.rect) || !isAbove(above.rect, row.rect))
      return undefined;
  }
  return undefined;
}

/** In points: texts that run otherwise lie so far apart for each degree between them, and never meet. */
const APART = 1e4;

function placeOf({ transform: [a = 1, b = 0, , , x = 0, y = 0], height }: TextItem) {
  const length = Math.hypot(a, b) || 1;
  const [cos, sin] = [a / length, b / length];
  const apart = APART * Math.round((Math.atan2(b, a) * 180) / Math.PI);
  return { along: cos * x + sin * y + apart, up: cos * y - sin * x + apart, size: height || length };
}

/** Texts that follow each other on one line. */
function linesOf<Item extends TextItem>(texts: readonly Item[]): Line<Item>[] {
  const lines: Line<Item>[] = [];
  for (const item of texts) {
    const { along, up, size } = placeOf(item);
    const rect: Rect = [along, up - 0.2 * size, along + item.width, up + 0.7 * size];
    const last = lines.at(-1);
    const gap = last ? along - last.rect[2] : Infinity;
    const most = last && (FIGURE.test(item.str) || isFigure(last)) ? FIGURE_GAP : WORD_GAP;
    if (last && Math.abs(up - last.y) < 0.5 * last.size && gap > OVERLAP * last.size && gap < most * last.size) {
      last.items.push(item);
      last.rect = unionOf(last.rect, rect);
    } else lines.push({ items: [item], rect, y: up, size });
  }
  return lines;
}
