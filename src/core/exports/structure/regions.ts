import type { DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { beginsSmall, beginsWithFigure, isFigure } from './sentences';

/** A part of a page from its top down, whose lines stand in the same columns. */
export interface PageRegion<Line> {
  lines: Line[];
  /** Where the columns part: nowhere, or at one or two abscissas. */
  gutters: number[];
  /** All of it is one table, as the user says. */
  isTable?: true;
}

type Marks = Pick<DocxPage, 'width' | 'rules'>;

const STEP = 4;
/** Of the lines beside a text: as many may stand at its heights by chance. */
const SHARED = 0.25;
/** Fewer lines are no columns. */
const FEWEST = 6;
/** In each of them. */
const FEWEST_EACH = 3;

/** A title and an abstract above two columns are a part of their own, as is what stands below them. */
export function pageRegions<Line extends DocxLine>(lines: readonly Line[], marks: Marks): PageRegion<Line>[] {
  if (!lines.length) return [];
  const { width } = marks;
  const found =
    columnRun(lines, marks, 0.4 * width, 0.6 * width, []) ??
    threeColumns(lines, marks) ??
    columnRun(lines, marks, 0.2 * width, 0.4 * width, [], BESIDE) ??
    columnRun(lines, marks, 0.6 * width, 0.8 * width, [], BESIDE);
  if (!found) return [{ lines: [...lines], gutters: [] }];
  const { from, to, gutters } = found;
  return [
    ...pageRegions(lines.slice(0, from), marks),
    { lines: lines.slice(from, to), gutters },
    ...pageRegions(lines.slice(to), marks),
  ];
}

/** Between a running header or footer and the text, in text sizes. */
const APART = 2.5;
/** Of the page. What is narrower are the amounts or boxes of a table, which belong to their rows. */
const NARROWEST = 0.15;

/** Column by column, for those that keep the text alone. What stands apart above and below belongs to no column. */
export function linesInOrder<Line extends DocxLine>(lines: readonly Line[], marks: Marks): Line[] {
  const isApart = (at: number) => {
    const [above, line] = [lines[at - 1], lines[at]];
    return !!above && !!line && above.y - line.y > APART * line.size;
  };
  const from = isApart(1) ? 1 : 0;
  const to = isApart(lines.length - 1) ? lines.length - 1 : lines.length;
  const regions = pageRegions(lines.slice(from, to), marks);
  return [
    ...lines.slice(0, from),
    ...regions.flatMap(({ lines, gutters }) => linesOfColumns(lines, gutters).flat()),
    ...lines.slice(to),
  ];
}

interface ColumnRun {
  from: number;
  to: number;
  gutters: number[];
}

interface ColumnKind {
  areRight: (columns: readonly (readonly DocxLine[])[], width: number) => boolean;
  /** One of them may begin higher than the other. */
  hasOwnTop?: boolean;
}

function threeColumns(lines: readonly DocxLine[], marks: Marks): ColumnRun | undefined {
  const { width } = marks;
  const first = columnRun(lines, marks, 0.25 * width, 0.42 * width, [], { areRight: beginWithText });
  if (!first) return undefined;
  const inner = columnRun(lines.slice(first.from, first.to), marks, 0.58 * width, 0.75 * width, first.gutters);
  return inner && { ...inner, from: first.from + inner.from, to: first.from + inner.to };
}

/** The longest run of lines that has a gutter here, and text on either side of it. */
function columnRun(
  lines: readonly DocxLine[],
  { width, rules }: Marks,
  least: number,
  most: number,
  gutters: readonly number[],
  { areRight, hasOwnTop = false }: ColumnKind = { areRight: areColumns },
): ColumnRun | undefined {
  // Most pages have nothing further on the right.
  const onRight = lines.filter(({ segments }) => (segments.at(-1)?.x ?? 0) >= least).length;
  if (onRight < FEWEST_EACH) return undefined;
  let best: ColumnRun | undefined;
  let fewest = FEWEST;
  for (let x = least; x <= most; x += STEP) {
    for (let start = 0, to = 0; to <= lines.length; to++) {
      if (to < lines.length && !crosses(lines[to] as DocxLine, x)) continue;
      const [first, end] = to - start < fewest ? [to, to] : withoutRows(lines, start, to, x);
      const from = end - first < fewest ? end : first + (hasOwnTop ? 0 : leading(lines.slice(first, end), x));
      start = to + 1;
      if (end - from < fewest) continue;
      const run = lines.slice(from, end);
      if (!hasBothSides(run, x) || !standBeside(run, x) || areAmounts(run, x)) continue;
      const [top, bottom] = [run[0]?.y ?? 0, run.at(-1)?.y ?? 0];
      // Lines between the rows of a table go through.
      const ruled = rules.filter(rule => rule.y < top && rule.y > bottom && rule.x1 < x - 2 && rule.x2 > x + 2).length;
      const all = [...gutters, x];
      const columns = linesOfColumns(run, all);
      if (ruled > 1 || !areRight(columns, width) || (haveFigures(run) && columns.every(beginAnew))) continue;
      best = { from, to: end, gutters: all };
      fewest = end - from + 1;
    }
  }
  return best;
}

/** Such as marks or amounts, each with the text of its row beside it. */
const haveFigures = (run: readonly DocxLine[]) =>
  2 * run.filter(({ segments }) => segments.length > 1 && segments.some(({ text }) => beginsWithFigure(text))).length >=
  run.length;

/** Of a text, most lines go on in the middle of a sentence. */
const beginAnew = (lines: readonly DocxLine[]) =>
  lines.filter(({ segments }) => beginsSmall(segments.map(({ text }) => text).join(' '))).length < 0.1 * lines.length;

/** Most runs of short lines have nothing beside them. */
function hasBothSides(run: readonly DocxLine[], x: number) {
  const left = run.filter(({ segments }) => (segments[0]?.x ?? 0) < x).length;
  return left >= FEWEST_EACH && run.filter(({ segments }) => (segments.at(-1)?.x ?? 0) >= x).length >= FEWEST_EACH;
}

/** From a line to one beside it, as a part of the way to the next line: an address on the right below the sender's is no column. */
const BESIDE_LINE = 0.75;

/** Whether most lines of the shorter side have others of the longer one at their height. */
function standBeside(run: readonly DocxLine[], x: number) {
  const [left, right] = [
    run.filter(({ segments }) => (segments[0]?.x ?? 0) < x),
    run.filter(({ segments }) => (segments.at(-1)?.x ?? 0) >= x),
  ];
  const [short, long] = left.length < right.length ? [left, right] : [right, left];
  const steps = [short, long].flatMap(side =>
    side.slice(1).flatMap(({ y, size }, at) => {
      const step = (side[at] as DocxLine).y - y;
      return step > 0.9 * size ? step : [];
    }),
  );
  const near = BESIDE_LINE * Math.min(...steps);
  return 2 * short.filter(({ y }) => long.some(other => Math.abs(other.y - y) < near)).length > short.length;
}

/** Of the lines on the right: a stamp, headings and sums may stand there, too. */
const MOST_AMOUNTS = 0.7;

/** Of all lines: so many with several amounts beside a text are rows, whose texts may go on below them. */
const MOST_ROWS = 0.4;

/** Amounts are no text beside that of their rows, which may have several lines. */
function areAmounts(run: readonly DocxLine[], x: number) {
  const rows = run.filter(
    ({ segments }) =>
      (segments[0]?.x ?? x) < x && segments.filter(one => one.x >= x && beginsWithFigure(one.text)).length > 1,
  );
  if (rows.length > MOST_ROWS * run.length) return true;
  const onRight = run.filter(({ segments }) => (segments.at(-1)?.x ?? 0) >= x);
  const amounts = onRight.filter(({ segments }) => {
    const text = segments.flatMap(segment => (segment.x < x ? [] : segment.text)).join(' ');
    // Units such as « forf. » stand among them.
    // In the middle of a row, they may have no line of its text beside them.
    const isBeside = (segments[0]?.x ?? x) < x || beginsWithFigure(text.replace(/^[-−] /, ''));
    return isBeside && text.replace(/\D/g, '').length > text.replace(/\P{L}/gu, '').length;
  });
  return amounts.length > MOST_AMOUNTS * onRight.length;
}

/** Several amounts are a row, with the text beside them: an address above them may stand as far on the right as they do. */
function isRow({ segments }: DocxLine, x: number) {
  const onRight = segments.filter(segment => segment.x >= x);
  return (
    onRight.length > 1 &&
    onRight.every(({ text }) => isFigure(text)) &&
    onRight.some(({ text }) => beginsWithFigure(text))
  );
}

const crosses = (line: DocxLine, x: number) => isRow(line, x) || reachesOver(line, x);

const reachesOver = ({ segments }: DocxLine, x: number) =>
  segments.some(
    ({ cell }, at) =>
      cell &&
      at &&
      cell.table === segments[at - 1]?.cell?.table &&
      (segments[at] as DocxSegment).x > x - 2 &&
      (segments[at - 1] as DocxSegment).x < x,
  ) || segments.some(segment => segment.x < x - 2 && endOf(segment) > x + 2);

/** Where lines without a text across x begin and end, but for the short rows of a table that has longer ones beside them. */
function withoutRows(lines: readonly DocxLine[], start: number, to: number, x: number): [number, number] {
  let [from, end] = [start, to];
  while (from < end && areRows(lines[from - 1], lines[from], x)) from++;
  while (from < end && areRows(lines[end], lines[end - 1], x)) end--;
  return [from, end];
}

/** Whether they have two cells below each other on the right of x, and others before. */
function areRows(beside: DocxLine | undefined, line: DocxLine | undefined, x: number) {
  if (!beside || !line || (line.segments[0]?.x ?? x) >= x) return false;
  const isShared = (segment: DocxSegment) =>
    segment.x >= x &&
    beside.segments.some(other => other.x < endOf(segment) && endOf(other) > segment.x && other.x >= x);
  return line.segments.filter(isShared).length > 1;
}

/** How many lines at the top have neighbours on their own side only: a date, or a heading over both columns. */
function leading(lines: readonly DocxLine[], x: number) {
  const isLeft = ({ segments }: DocxLine) => segments.every(segment => segment.x < x);
  const isRight = ({ segments }: DocxLine) => segments.every(segment => segment.x >= x);
  let count = 0;
  for (const side of [isLeft, isRight]) {
    let same = 0;
    while (same < lines.length && side(lines[same] as DocxLine)) same++;
    count = Math.max(count, same);
  }
  // The last of them begins its column.
  return Math.max(0, count - 1);
}

const areWide = (columns: readonly (readonly DocxLine[])[], width: number) =>
  columns.every(lines => lines.length >= FEWEST_EACH && widthOf(lines) >= NARROWEST * width);

/** The first of three columns, and the others together. */
const beginWithText = (columns: readonly (readonly DocxLine[])[], width: number) =>
  areWide(columns, width) && isText(columns[0] ?? []);

/** Beside a résumé, its lines stand at heights of their own: those of a table would share them. */
function areApart(columns: readonly (readonly DocxLine[])[], width: number) {
  const [narrow = [], wide = []] = columns.toSorted((a, b) => widthOf(a) - widthOf(b));
  if (narrow.length < FEWEST || wide.length < FEWEST || widthOf(narrow) < NARROWEST * width) return false;
  const near = (most: number) => narrow.filter(({ y }) => wide.some(line => Math.abs(line.y - y) < most)).length;
  return (
    near(0.5) < SHARED * narrow.length &&
    near(0.8 * (wide[0]?.size ?? 0)) > narrow.length / 2 &&
    [narrow, wide].every(areSingle)
  );
}

const BESIDE: ColumnKind = { areRight: areApart, hasOwnTop: true };

/** One column may hold figures and their captions. Short names beside long texts are a table. */
function areColumns(columns: readonly (readonly DocxLine[])[], width: number) {
  if (!areWide(columns, width)) return false;
  const filled = columns.filter(isText).length;
  if (filled === columns.length) return true;
  return filled > 0 && columns.every(lines => lines.length >= 8 && widthOf(lines) > 0.3 * width);
}

const extentsOf = (lines: readonly DocxLine[]) =>
  lines.map(({ segments }) => [segments[0]?.x ?? 0, endOf(segments.at(-1) as DocxSegment)] as const);

const widthOf = (lines: readonly DocxLine[]) =>
  Math.max(...extentsOf(lines).map(([, to]) => to)) - Math.min(...extentsOf(lines).map(([from]) => from));

/** Lines of a text fill their column, those of a table hardly do. */
function isText(lines: readonly DocxLine[]) {
  const width = widthOf(lines);
  const full = extentsOf(lines).filter(([from, to]) => to - from > 0.7 * width).length;
  return full >= 0.5 * lines.length && areSingle(lines);
}

const areSingle = (lines: readonly DocxLine[]) =>
  lines.filter(({ segments }) => segments.length === 1).length >= 0.6 * lines.length;

/** The lines of each column from the left, each from its top down. */
export function linesOfColumns<Line extends DocxLine>(lines: readonly Line[], gutters: readonly number[]): Line[][] {
  if (!gutters.length) return [[...lines]];
  return [0, ...gutters].map((_, column) => linesWith(lines, ({ x }) => columnAt(x, gutters) === column));
}

/** The lines as they are with some of their segments only. */
export function linesWith<Line extends DocxLine>(
  lines: readonly Line[],
  isOwn: (segment: DocxSegment, line: Line) => boolean,
): Line[] {
  return lines
    .flatMap(line => {
      const segments = line.segments.filter(segment => isOwn(segment, line));
      const [first] = segments;
      if (!first) return [];
      const size = Math.max(...segments.map(segment => segment.size ?? line.size));
      const { tag: whole, ...others } = line;
      const tag = segments.length === line.segments.length ? whole : first.tag;
      const bold = isBold(segments) ?? line.bold;
      return [{ ...others, ...(tag && { tag }), y: first.y ?? line.y, size, bold, segments } as Line];
    })
    .toSorted((a, b) => b.y - a.y);
}

/** Whether most of its letters are; undefined where nobody knows. */
function isBold(segments: readonly DocxSegment[]): boolean | undefined {
  const pieces = segments.flatMap(segment => segment.pieces ?? []);
  const count = (some: typeof pieces) => some.reduce((sum, { text }) => sum + text.length, 0);
  return pieces.length ? count(pieces.filter(({ bold }) => bold)) > count(pieces) / 2 : undefined;
}

export const columnAt = (x: number, gutters: readonly number[]) => gutters.filter(gutter => gutter <= x).length;
