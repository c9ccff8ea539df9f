// What no longer fits in a column of text goes to the top of the next one.
import type { Point } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { bandsWithColumns, fromTop } from './columns';
import type { Extents } from './pushes';
import type { FlowingText } from './tableRows';

/** A paragraph where it stands now. */
export interface StandingText extends FlowingText {
  block: TextBlock;
}

export interface NextColumns {
  /** How far each paragraph goes that changes its column: along the lines, and down. */
  moves: ReadonlyMap<string, Point>;
  /** How far the text of that column goes down for it, with its tables and pictures. */
  pushes: ReadonlyMap<string, number>;
}

/** In points: columns of one text are equally wide. */
const SAME_WIDTH = 5;
/** Between two paragraphs of which the page has no example, in lines. */
const USUAL_GAP = 0.4;

const looksLike = ({ block: a }: StandingText, { block: b }: StandingText) =>
  a.bold === b.bold && Math.abs(a.fontSize - b.fontSize) < 0.1;

/** As the column has it between two such paragraphs, else between any. */
function gapBelow(text: StandingText, next: StandingText, column: readonly StandingText[]) {
  const gaps = fromTop(column).flatMap((above, at, all) => {
    const below = all[at + 1];
    return below && looksLike(above, text) && looksLike(below, next) ? above.perp[0] - below.perp[1] : [];
  });
  return gaps.length ? Math.min(...gaps) : USUAL_GAP * text.spacing;
}

const middleOf = ([from, to]: readonly [number, number]) => (from + to) / 2;

/** Nothing where all of it fits, or where there is no other column. `canMove` tells what isn't part of something else. */
export function intoNextColumns(
  texts: readonly StandingText[],
  drawings: readonly (Extents & { key: string })[],
  limitOf: (text: StandingText) => number,
  canMove: (text: StandingText) => boolean,
): NextColumns | undefined {
  const isOver = (text: StandingText) => text.perp[0] < limitOf(text) - 0.5;
  if (!texts.some(isOver)) return undefined;
  const moves = new Map<string, Point>();
  const pushes = new Map<string, number>();
  for (const columns of bandsWithColumns(texts)) {
    if (columns.length < 2 || !columns.every(column => column.some(({ isText }) => isText))) continue;
    const widths = columns.map(column => Math.max(...column.map(({ along }) => along[1] - along[0])));
    for (const [at, column] of columns.slice(0, -1).entries()) {
      const next = columns[at + 1] as StandingText[];
      const over = fromTop(column.filter(isOver));
      const [first] = fromTop(next);
      const isWide = Math.abs((widths[at] ?? 0) - (widths[at + 1] ?? 0)) < SAME_WIDTH;
      if (!first || !over.length || !isWide || !over.every(canMove) || moves.size) continue;
      const left = (items: readonly StandingText[]) => Math.min(...items.map(({ along }) => along[0]));
      const aside = left(next) - left(column);
      let top = first.perp[1];
      for (const [rank, text] of over.entries()) {
        moves.set(text.key, [aside, text.perp[1] - top]);
        top -= text.perp[1] - text.perp[0] + gapBelow(text, over[rank + 1] ?? first, column);
      }
      const [from, to] = [left(next), Math.max(...next.map(({ along }) => along[1]))];
      const among = drawings.filter(({ along, perp }) => {
        const middle = middleOf(along);
        return middle > from && middle < to && middleOf(perp) < first.perp[1];
      });
      for (const { key } of [...next, ...among]) pushes.set(key, first.perp[1] - top);
    }
  }
  return moves.size ? { moves, pushes } : undefined;
}
