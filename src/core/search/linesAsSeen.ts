// Some programs draw the words of a line in another order than they are read: the last one first, or the bold ones at the end.
import { groupBy } from '../../shared/groupBy';
import { dot } from '../geometry/geometry';
import { frameOf, type PageTextItem } from './prepare';

/** In shares of the size of its letters: how far two parts of a line may stand apart, and how far one may lie above another. */
const [GAP, RISE] = [0.8, 0.2];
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
}

/**
 * The lines, from the left to the right, whose parts don't follow each other among the items. « … » parts those between
 * which the page has others: the end of one and the beginning of the next are no name.
 */
export function linesAsSeen(items: readonly PageTextItem[]): PageTextItem[] {
  const shown = items.filter(({ str }) => str.trim());
  const parts = shown.flatMap((item, rank): Part[] => {
    const frame = frameOf(item);
    if (!frame) return [];
    const { origin, u, v, height } = frame;
    const turn = [...u, ...v].map(share => share.toFixed(2)).join(' ');
    const start = dot(origin, u);
    return [{ item, rank, turn, start, end: start + item.width, base: dot(origin, v), height }];
  });
  const lines = Array.from(groupBy(parts, ({ turn }) => turn).values())
    .flatMap(linesOf)
    .filter(line => line.some(({ rank }, at) => rank !== (line[0]?.rank ?? 0) + at));
  return lines.flatMap((line, at) => {
    const ordered = line.map(({ item }, at) => ({ ...item, hasEOL: at === line.length - 1 }));
    const [last, next] = [ordered.at(-1), lines[at + 1]];
    return last && next && !goesOn(line, next) ? [...ordered, { ...last, str: '…', width: 0 }] : ordered;
  });
}

/** Whether the other line stands beside one, or right below it. */
function goesOn([first, ...more]: readonly Part[], [next, ...others]: readonly Part[]) {
  if (!first || first.turn !== next?.turn) return false;
  const drop = (first.base - next.base) / first.height;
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
      if (before && part.start - before.end < GAP * part.height) lines.at(-1)?.push(part);
      else lines.push([part]);
    }
    return lines;
  });
}
