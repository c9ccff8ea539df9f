import { CONTRAST, darkenRules } from './darkenRules';
import { findStrokes, type Stroke } from './findStrokes';
import { type GrayImage, paintWhite } from './grayImage';
import { drawnShade } from './ink';
import { createGroups } from './joinedGroups';
import { type PixelBox, surround } from './pixelBox';

export interface RuledTable {
  box: PixelBox;
  lines: readonly PixelBox[];
  /** Merged ones are one, by row and then by column. */
  cells: readonly PixelBox[];
}

/** A border is there when so much of it is drawn. */
const DRAWN = 0.6;

/** So much of what lies beside a line goes with it: its soft rim. */
const RIM = 2;
/** In centimetres: no stroke of a letter is so long. */
const LONG = 2;

interface Strokes {
  across: readonly Stroke[];
  down: readonly Stroke[];
}

interface Rules extends Strokes {
  /** From the top, then from the left. */
  tables: RuledTable[];
}

/** The thin lines of a picture, and the tables that they make. */
export function findRules(image: GrayImage, dpi: number, paper = drawnShade(image)): Rules {
  const centimetres = (length: number) => Math.round((length * dpi) / 2.54);
  const strokes = (isVertical: boolean) =>
    findStrokes(darkenRules(image, isVertical, dpi, paper), isVertical, centimetres(0.5), centimetres(0.15), paper);
  const found = { across: strokes(false), down: strokes(true) };
  return { ...found, tables: tablesOf(found, image, dpi) };
}

/**
 * Takes the lines out of a picture: between them, whole rows would be read as garbage. Answers the tables that they make, from
 * the top, then from the left.
 */
export function takeOutRules(image: GrayImage, dpi = 300): RuledTable[] {
  const paper = drawnShade(image);
  const { tables, ...rules } = findRules(image, dpi, paper);
  const ofTables = new Set(tables.flatMap(({ lines }) => lines));
  paintWhite(image, [...ofTables], RIM);
  for (const isVertical of [false, true]) {
    for (const rule of isVertical ? rules.down : rules.across) {
      const length = isVertical ? rule.y1 - rule.y0 : rule.x1 - rule.x0;
      if (length >= (LONG * dpi) / 2.54 && !rule.isBorder && !ofTables.has(rule))
        eraseBetweenLetters(image, rule, isVertical, paper);
    }
  }
  return tables;
}

/** A line under words goes, but for where their letters reach through it. */
function eraseBetweenLetters({ width, height, data }: GrayImage, rule: PixelBox, isVertical: boolean, paper: number) {
  const { x0, x1, y0, y1 } = rule;
  const [from, to, first, last] = isVertical ? [y0, y1, x0, x1] : [x0, x1, y0, y1];
  const [step, across, most] = isVertical ? [width, 1, width] : [1, width, height];
  const [start, end] = [Math.max(0, first - RIM), Math.min(most - 1, last + RIM)];
  const isInk = (line: number, at: number) =>
    line >= 0 && line < most && (data[line * across + at * step] as number) < paper;
  for (let at = from; at <= to; at++) {
    if (isInk(start - 1, at) && isInk(end + 1, at)) continue;
    for (let line = start; line <= end; line++) data[line * across + at * step] = 255;
  }
}

const areApart = (one: PixelBox, other: PixelBox, room: number) =>
  other.x0 > one.x1 + room || other.x1 < one.x0 - room || one.y0 > other.y1 + room || one.y1 < other.y0 - room;

/** The strokes of lines with two crossings at least. A line lies in pieces where a short one crosses it that wasn't found. */
function crossed(strokes: readonly Stroke[], crossings: Uint32Array, room: number): Stroke[] {
  const lines = createGroups(strokes.length);
  for (const [i, one] of strokes.entries())
    for (let j = 0; j < i; j++) if (!areApart(one, strokes[j] as Stroke, room)) lines.join(i, j);
  return lines
    .all()
    .filter(pieces => pieces.reduce((sum, piece) => sum + (crossings[piece] as number), 0) >= 2)
    .flatMap(pieces => pieces.map(piece => strokes[piece] as Stroke));
}

function tablesOf({ across, down }: Strokes, image: GrayImage, dpi: number): RuledTable[] {
  const tolerance = Math.max(3, Math.round(dpi / 100));
  if (across.length < 2 || down.length < 2) return [];

  const groups = createGroups(across.length + down.length);
  const crossings = new Uint32Array(across.length + down.length);
  for (const [i, one] of across.entries()) {
    for (const [j, other] of down.entries()) {
      if (areApart(one, other, tolerance)) continue;
      groups.join(i, across.length + j);
      for (const stroke of [i, across.length + j]) crossings[stroke] = (crossings[stroke] as number) + 1;
    }
  }

  const ofLines = new Set([
    ...crossed(across, crossings.subarray(0, across.length), 2 * tolerance),
    ...crossed(down, crossings.subarray(across.length), 2 * tolerance),
  ]);

  return groups
    .all()
    .flatMap(group => {
      const members = (strokes: readonly Stroke[], first: number) =>
        group.flatMap(stroke => strokes[stroke - first] ?? []).filter(stroke => ofLines.has(stroke));
      const { rows, columns } = withoutStamps(members(across, 0), members(down, across.length), tolerance);
      const lines = [...rows, ...columns];
      // A photograph has nothing but borders.
      if (rows.length < 2 || columns.length < 2 || lines.every(({ isBorder }) => isBorder)) return [];
      return [{ box: surround(lines), lines, cells: gridCells(rows, columns, image, tolerance) }];
    })
    .sort((a, b) => a.box.y0 - b.box.y0 || a.box.x0 - b.box.x0);
}

/** Of the width or height of a table: the pieces of a faint line are longer together. */
const SUPPORTED = 0.4;

/** What lies across a table, such as the frame of a stamp, is short, and ends between its lines. */
function withoutStamps(rows: readonly Stroke[], columns: readonly Stroke[], tolerance: number) {
  const flat = (strokes: readonly Stroke[], isLevel: boolean) =>
    strokes.map(stroke => {
      const { x0, x1, y0, y1 } = stroke;
      return isLevel
        ? { stroke, at: (y0 + y1) / 2, from: x0, to: x1 }
        : { stroke, at: (x0 + x1) / 2, from: y0, to: y1 };
    });
  const [level, upright] = [flat(rows, true), flat(columns, false)];
  type Line = (typeof level)[number];
  const isNear = (place: number, from: number, to: number) => place >= from - tolerance && place <= to + tolerance;
  const isLong = (lines: readonly Line[]) => {
    const length = Math.max(...lines.map(({ to }) => to)) - Math.min(...lines.map(({ from }) => from));
    return ({ at }: Line) =>
      lines.reduce((sum, other) => sum + (isNear(other.at, at, at) ? other.to - other.from : 0), 0) >=
      SUPPORTED * length;
  };
  const kept = new Set([...level.filter(isLong(level)), ...upright.filter(isLong(upright))]);
  const endsAt = ({ at, from, to }: Line, others: readonly Line[]) =>
    [from, to].every(end =>
      others.some(other => kept.has(other) && isNear(end, other.at, other.at) && isNear(at, other.from, other.to)),
    );
  /** As they do at the sides of the table. */
  const holdsEnds = ({ at, from, to }: Line, others: readonly Line[]) =>
    others.some(
      other => kept.has(other) && isNear(other.at, from, to) && [other.from, other.to].some(end => isNear(end, at, at)),
    );
  for (let before = 0; before < kept.size; ) {
    before = kept.size;
    for (const line of level) if (endsAt(line, upright) || holdsEnds(line, upright)) kept.add(line);
    for (const line of upright) if (endsAt(line, level) || holdsEnds(line, level)) kept.add(line);
  }
  const left = (lines: readonly Line[]) => lines.flatMap(line => (kept.has(line) ? line.stroke : []));
  return { rows: left(level), columns: left(upright) };
}

/** The means of values that lie close together, in their order. */
function cluster(values: readonly number[], tolerance: number): number[] {
  const clusters: number[][] = [];
  for (const value of values.toSorted((a, b) => a - b)) {
    const last = clusters.at(-1);
    if (last && value - (last.at(-1) as number) <= tolerance) last.push(value);
    else clusters.push([value]);
  }
  return clusters.map(members => members.reduce((sum, value) => sum + value, 0) / members.length);
}

/** Of a line, beside which letters may stand too near for a stroke to be found. */
const TRACED = 0.85;

/** Whether there is a line along the side of a cell, darker than the paper on one side at least. */
function isTraced({ width, height, data }: GrayImage, isVertical: boolean, side: PixelBox, tolerance: number) {
  const [step, across, most] = isVertical ? [width, 1, width] : [1, width, height];
  const [from, to, place] = isVertical ? [side.y0, side.y1, side.x0] : [side.x0, side.x1, side.y0];
  const reach = 2 * tolerance;
  for (let at = place - tolerance; at <= place + tolerance; at++) {
    if (at < reach || at + reach >= most) continue;
    let seen = 0;
    for (let pixel = from * step + at * across, end = to * step + at * across; pixel < end; pixel += step) {
      const shade = (away: number) => data[pixel + away * across] as number;
      // A line that isn't quite level goes on beside itself.
      if (Math.max(shade(-reach), shade(reach)) - Math.min(shade(0), shade(1)) >= CONTRAST) seen++;
    }
    if (seen >= TRACED * (to - from)) return true;
  }
  return false;
}

function gridCells(
  across: readonly PixelBox[],
  down: readonly PixelBox[],
  image: GrayImage,
  tolerance: number,
): PixelBox[] {
  const rulesAcross = across.map(({ x0, x1, y0, y1 }) => ({ at: (y0 + y1) / 2, from: x0, to: x1 }));
  const rulesDown = down.map(({ x0, x1, y0, y1 }) => ({ at: (x0 + x1) / 2, from: y0, to: y1 }));
  const [ys, xs] = [rulesAcross, rulesDown].map(rules =>
    cluster(
      rules.map(({ at }) => at),
      tolerance,
    ),
  ) as [number[], number[]];
  const [rows, columns] = [ys.length - 1, xs.length - 1];

  const isDrawn = (rules: typeof rulesDown, place: number, from: number, to: number) =>
    rules.some(
      rule =>
        Math.abs(rule.at - place) <= tolerance &&
        Math.min(rule.to, to) - Math.max(rule.from, from) >= DRAWN * (to - from),
    );
  const isSide = (isVertical: boolean, place: number, from: number, to: number) => {
    if (isDrawn(isVertical ? rulesDown : rulesAcross, place, from, to)) return true;
    const [at, start, end] = [place, from + tolerance, to - tolerance].map(Math.round) as [number, number, number];
    const side = isVertical ? { x0: at, x1: at, y0: start, y1: end } : { x0: start, x1: end, y0: at, y1: at };
    return isTraced(image, isVertical, side, tolerance);
  };
  const groups = createGroups(rows * columns);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const [left, right, top, bottom] = [xs[column], xs[column + 1], ys[row], ys[row + 1]] as [
        number,
        number,
        number,
        number,
      ];
      const cell = row * columns + column;
      if (column + 1 < columns && !isSide(true, right, top, bottom)) groups.join(cell, cell + 1);
      if (row + 1 < rows && !isSide(false, bottom, left, right)) groups.join(cell, cell + columns);
    }
  }

  return groups
    .all()
    .map(members => {
      const ofRows = members.map(cell => Math.floor(cell / columns));
      const ofColumns = members.map(cell => cell % columns);
      return {
        top: Math.min(...ofRows),
        bottom: Math.max(...ofRows) + 1,
        left: Math.min(...ofColumns),
        right: Math.max(...ofColumns) + 1,
      };
    })
    .sort((a, b) => a.top - b.top || a.left - b.left)
    .map(({ top, bottom, left, right }) => {
      const [x0, x1, y0, y1] = [xs[left], xs[right], ys[top], ys[bottom]].map(place => Math.round(place as number)) as [
        number,
        number,
        number,
        number,
      ];
      return { x0, x1, y0, y1 };
    });
}

/** The cell that holds the middle of a box. */
export function cellAt(tables: readonly RuledTable[], box: PixelBox): PixelBox | undefined {
  const [x, y] = [(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2];
  const isAround = (cell: PixelBox) => x >= cell.x0 && x <= cell.x1 && y >= cell.y0 && y <= cell.y1;
  return tables.flatMap(({ cells }) => cells).find(isAround);
}

/** The text of a table comes cell by cell, at the place of its first word. */
export function orderByCells<Item>(
  items: readonly Item[],
  tables: readonly RuledTable[],
  boxOf: (item: Item) => PixelBox,
): Item[] {
  const placed = items.map(item => {
    const cell = cellAt(tables, boxOf(item));
    const table = cell && tables.find(({ cells }) => cells.includes(cell));
    return { item, table, cell: table ? table.cells.indexOf(cell) : -1 };
  });
  const done = new Set<RuledTable>();
  return placed.flatMap(({ item, table }) => {
    if (!table) return [item];
    if (done.has(table)) return [];
    done.add(table);
    return placed
      .filter(other => other.table === table)
      .sort((a, b) => a.cell - b.cell)
      .map(other => other.item);
  });
}
