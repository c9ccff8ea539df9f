// Some programs draw the words of a line in another order than they are read: the last one first, or the bold ones at the end.
import { groupBy } from '../../shared/groupBy';
import { dot } from '../geometry/geometry';
import { behindCells, inTallCells } from './cutWords';
import { frameOf, type PageTextItem } from './prepare';

/** In shares of the size of its letters: how far two parts of a line may stand apart, and how far one may lie above another. */
const [GAP, RISE] = [0.8, 0.2];
/** What stands beside a text of several lines may be another cell, unless a usual space parts them. */
const SPACE = 0.4;
/** Parts that are only near to each other reach less far into each other. */
const MIXED = 0.5;
/** From a line to the next one of its text, in the same shares. */
const NEXT = 1.8;

interface Part {
  item: PageTextItem;
  /** Among the items that show something. */
  rank: number;
  /** In which direction it runs. */
  turn: string;
  start: number;
  end: number;
  /** Across the line. */
  base: number;
  height: number;
  /** A text of several lines. */
  isBehind: boolean;
  /** Of several lines. */
  cell: unknown;
}

/**
 * The lines, from the left to the right, whose parts don't follow each other among the items. « … » parts those between
 * which the page has others: the end of one and the beginning of the next are no name.
 */
export function linesAsSeen(items: readonly PageTextItem[]): PageTextItem[] {
  const lines = allLines(items).filter(line => line.some(({ rank }, at) => rank !== (line[0]?.rank ?? 0) + at));
  return lines.flatMap((line, at) => {
    const next = lines[at + 1];
    return [...itemsOf(line), ...(next && !goesOn(line, next) ? breakBehind(line) : [])];
  });
}

/** Whether letters of one part stand between those of another: only letter by letter are such lines read as they are seen. */
export const hasMixedLetters = (items: readonly PageTextItem[]): boolean =>
  allLines(items).some(line =>
    line.some(({ start, height }, at) => at > 0 && (line[at - 1]?.end ?? start) - start > MIXED * height),
  );

/**
 * What stands in several lines below each other, of which the page draws others in between: the cells of a table that is
 * drawn line by line.
 */
export function cellsAsSeen(items: readonly PageTextItem[]): PageTextItem[] {
  const lines = allLines(items);
  const nextOf = new Map<readonly Part[], readonly Part[]>();
  const taken = new Set<readonly Part[]>();
  for (const [at, line] of lines.entries()) {
    for (let below = at + 1; below < lines.length; below++) {
      const next = lines[below] as Part[];
      if (dropTo(line, next) >= NEXT || next[0]?.turn !== line[0]?.turn) break;
      if (taken.has(next) || dropTo(line, next) < RISE || !goesOn(line, next)) continue;
      nextOf.set(line, next);
      taken.add(next);
      break;
    }
  }
  return lines.flatMap(first => {
    if (taken.has(first)) return [];
    const cell = [first];
    for (let next = nextOf.get(first); next; next = nextOf.get(next)) cell.push([...next]);
    const isParted = cell.some((line, at) => at > 0 && line[0]?.rank !== (cell[at - 1]?.at(-1)?.rank ?? 0) + 1);
    return isParted ? [...cell.flatMap(itemsOf), ...breakBehind(cell.at(-1) ?? first)] : [];
  });
}

const itemsOf = (line: readonly Part[]) =>
  line.map(({ item: { isCut: _, ...item } }, at): PageTextItem => ({ ...item, hasEOL: at === line.length - 1 }));

const breakBehind = (line: readonly Part[]) =>
  itemsOf(line.slice(-1)).map((item): PageTextItem => ({ ...item, str: '…', width: 0 }));

function allLines(items: readonly PageTextItem[]): Part[][] {
  const shown = items.filter(({ str }) => str.trim());
  const behind = behindCells(shown);
  const tallCells = inTallCells(shown);
  const parts = shown.flatMap((item, rank): Part[] => {
    const frame = frameOf(item);
    if (!frame) return [];
    const { origin, u, v, height } = frame;
    const turn = [...u, ...v].map(share => share.toFixed(2)).join(' ');
    const start = dot(origin, u);
    return [
      {
        item,
        rank,
        turn,
        start,
        end: start + item.width,
        base: dot(origin, v),
        height,
        isBehind: behind.has(item),
        cell: tallCells.get(item),
      },
    ];
  });
  return Array.from(groupBy(parts, ({ turn }) => turn).values()).flatMap(linesOf);
}

/** How far below a line another one stands, in shares of the size of its letters. */
const dropTo = ([first]: readonly Part[], [next]: readonly Part[]) =>
  first && next ? (first.base - next.base) / first.height : Infinity;

/** Whether the other line stands beside one, or right below it. */
function goesOn([first, ...more]: readonly Part[], [next, ...others]: readonly Part[]) {
  if (!first || first.turn !== next?.turn) return false;
  const drop = dropTo([first], [next]);
  const [end, nextEnd] = [(more.at(-1) ?? first).end, (others.at(-1) ?? next).end];
  return Math.abs(drop) < RISE || (drop < NEXT && next.start < end && first.start < nextEnd);
}

function linesOf(parts: readonly Part[]): Part[][] {
  const rows: Part[][] = [];
  for (const part of parts.toSorted((a, b) => b.base - a.base)) {
    const above = rows.at(-1)?.[0];
    if (above && above.base - part.base < RISE * part.height) rows.at(-1)?.push(part);
    else rows.push([part]);
  }
  return rows.flatMap(row => {
    const lines: Part[][] = [];
    for (const part of row.sort((a, b) => a.start - b.start)) {
      const before = lines.at(-1)?.at(-1);
      // Bold letters may be drawn twice.
      const isCopy = before?.item.str === part.item.str && part.start - before.start < RISE * part.height;
      if (isCopy) continue;
      const isOther = part.isBehind || (before?.cell && part.cell && before.cell !== part.cell);
      if (before && part.start - before.end < (isOther ? SPACE : GAP) * part.height) lines.at(-1)?.push(part);
      else lines.push([part]);
    }
    return lines;
  });
}
