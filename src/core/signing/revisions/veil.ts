import { clampInto } from '../../geometry/boxes';
import { type Point, type Rect, signedArea } from '../../geometry/geometry';

/** A part of a drawing that hides what lies under it. */
export interface Cover {
  /** The outlines that are filled, each closed by itself. */
  outlines: readonly (readonly Point[])[];
  isEvenOdd?: boolean;
  /** Around what is seen of it. */
  clip?: Rect | undefined;
  /** From 0 to 1: how little is seen through it, everywhere or at a point. */
  hides: number | ((point: Point) => number);
  /** It was drawn with a pen. */
  isLine?: boolean;
  /** It can't be told from paper: only who wants to hide something draws that. */
  isLikePaper?: boolean;
}

/** The least that is still seen: less can't be read any more. */
const LEAST_SEEN = 0.15;
/** Points: what is narrower hides no letter. */
const THINNEST = 3;
/** Points: a thinner line can be drawn through a word or around it, and the word is still read. */
export const THICK = 6;
const MOST_CELLS = 1_000_000;

/** What covers let through of a part of a page, cell by cell: forgers put them together of many that each hide nothing. */
export class Veil {
  /** Points. */
  private readonly cell: number;
  private readonly columns: number;
  private readonly rows: number;
  private readonly seen: Float32Array;
  /** Whatever pens have drawn. */
  private readonly seenWithoutLines: Float32Array;
  private readonly isPaper: Uint8Array;

  constructor(private readonly box: Rect) {
    const [width, height] = [box[2] - box[0], box[3] - box[1]];
    this.cell = Math.max(1, Math.sqrt((width * height) / MOST_CELLS));
    this.columns = Math.ceil(width / this.cell);
    this.rows = Math.ceil(height / this.cell);
    this.seen = new Float32Array(this.columns * this.rows).fill(1);
    this.seenWithoutLines = this.seen.slice();
    this.isPaper = new Uint8Array(this.seen.length);
  }

  put(cover: Cover) {
    const { box, cell } = this;
    const [left, bottom, right, top] = clampInto(cover.clip ?? box, box);
    const columnOf = (x: number) => Math.ceil((x - box[0]) / cell - 0.5);
    for (const [row, crossings] of this.crossingsOf(cover.outlines, bottom, top)) {
      crossings.sort(([a], [b]) => a - b);
      let turns = 0;
      for (const [index, [from, turn]] of crossings.entries()) {
        turns += turn;
        const [to = from] = crossings[index + 1] ?? [];
        if (cover.isEvenOdd ? index % 2 : !turns) continue;
        this.hide(row, columnOf(Math.max(from, left)), columnOf(Math.min(to, right)), cover);
      }
    }
  }

  /** By row: where the outlines cross the middle of its cells, and whether upwards. */
  private crossingsOf(outlines: Cover['outlines'], bottom: number, top: number) {
    const { box, cell } = this;
    const rowOf = (y: number) => Math.ceil((y - box[1]) / cell - 0.5);
    const crossings = new Map<number, [x: number, turn: number][]>();
    for (const outline of outlines) {
      for (const [at, [x2, y2]] of outline.entries()) {
        const [x1, y1] = outline.at(at - 1) as Point;
        const turn = y1 < y2 ? 1 : -1;
        const end = Math.min(rowOf(Math.max(y1, y2)), rowOf(top));
        for (let row = Math.max(rowOf(Math.min(y1, y2)), rowOf(bottom)); row < end; row++) {
          const y = box[1] + (row + 0.5) * cell;
          const crossing: [number, number] = [x1 + ((y - y1) / (y2 - y1)) * (x2 - x1), turn];
          const others = crossings.get(row);
          if (others) others.push(crossing);
          else crossings.set(row, [crossing]);
        }
      }
    }
    return crossings;
  }

  /** The cells of a row from one column to the one before another. */
  private hide(row: number, from: number, to: number, { hides, isLine, isLikePaper }: Cover) {
    const { box, cell, seen, seenWithoutLines } = this;
    for (let column = from; column < to; column++) {
      const at = row * this.columns + column;
      const share =
        typeof hides === 'number' ? hides : hides([box[0] + (column + 0.5) * cell, box[1] + (row + 0.5) * cell]);
      seen[at] = (seen[at] as number) * (1 - share);
      if (!isLine) seenWithoutLines[at] = (seenWithoutLines[at] as number) * (1 - share);
      if (share > 0.5) this.isPaper[at] = isLikePaper ? 1 : 0;
    }
  }

  /** Whether most of what can't be seen through looks like paper. */
  get isMostlyPaper() {
    let [hidden, paper] = [0, 0];
    for (const [at, seen] of this.seen.entries()) {
      if (seen > LEAST_SEEN) continue;
      hidden++;
      paper += this.isPaper[at] as number;
    }
    return paper > hidden / 2;
  }

  /** Where nothing is seen any more, and was before: boxes side by side. */
  hiddenSince(before: Veil): Rect[] {
    const found = new Uint8Array(this.columns * this.rows);
    for (const [seen, width] of [
      [this.seen, THICK],
      [this.seenWithoutLines, THINNEST],
    ] as const) {
      const hidden = new Uint8Array(seen.length);
      for (let at = 0; at < seen.length; at++)
        if ((seen[at] as number) <= LEAST_SEEN && !before.wasHidden(at)) hidden[at] = 1;
      if (hidden.includes(1)) this.addWide(hidden, Math.max(1, Math.round(width / this.cell)), found);
    }
    return this.boxesOf(found);
  }

  /** There or right beside it: programs round when they draw something anew. */
  private wasHidden(at: number): boolean {
    const { columns, rows, seen } = this;
    const [column, row] = [at % columns, Math.floor(at / columns)];
    for (let y = Math.max(0, row - 1); y <= Math.min(rows - 1, row + 1); y++)
      for (let x = Math.max(0, column - 1); x <= Math.min(columns - 1, column + 1); x++)
        if ((seen[y * columns + x] as number) <= LEAST_SEEN) return true;
    return false;
  }

  /** Takes over all that is part of a square of this size. */
  private addWide(hidden: Uint8Array, size: number, found: Uint8Array) {
    const { columns, rows } = this;
    /** The side of the largest square that ends at each cell. */
    const sides = new Uint16Array(hidden.length);
    for (let row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) {
        const at = row * columns + column;
        if (!hidden[at]) continue;
        const around = (back: number) => (row && column ? (sides[at - back] as number) : 0);
        sides[at] = Math.min(size, 1 + Math.min(around(1), around(columns), around(columns + 1)));
        if (sides[at] < size) continue;
        for (let y = row - size + 1; y <= row; y++)
          found.fill(1, y * columns + column - size + 1, y * columns + column + 1);
      }
    }
  }

  private boxesOf(found: Uint8Array): Rect[] {
    const { box, cell, columns, rows } = this;
    const boxes: Rect[] = [];
    for (let at = found.indexOf(1); at >= 0; at = found.indexOf(1, at)) {
      const [column, row] = [at % columns, Math.floor(at / columns)];
      let width = 1;
      while (column + width < columns && found[at + width]) width++;
      let height = 0;
      for (let from = at; row + height < rows && !found.subarray(from, from + width).includes(0); from += columns) {
        found.fill(0, from, from + width);
        height++;
      }
      const [left, bottom] = [box[0] + column * cell, box[1] + row * cell];
      boxes.push([left, bottom, left + width * cell, bottom + height * cell]);
    }
    return boxes;
  }
}

/** Along the lines between the points, each with the same turn: where they cross, they don't cut holes into each other. */
export function outlinesOfLines(lines: readonly (readonly Point[])[], width: number): Point[][] {
  return lines.flatMap(points =>
    points.slice(1).map(([x2, y2], at) => {
      const [x1, y1] = points[at] as Point;
      const length = Math.hypot(x2 - x1, y2 - y1) || 1;
      const [x, y] = [((y1 - y2) / length) * (width / 2), ((x2 - x1) / length) * (width / 2)];
      const outline: Point[] = [
        [x1 + x, y1 + y],
        [x1 - x, y1 - y],
        [x2 - x, y2 - y],
        [x2 + x, y2 + y],
      ];
      return signedArea(outline) < 0 ? outline.reverse() : outline;
    }),
  );
}
