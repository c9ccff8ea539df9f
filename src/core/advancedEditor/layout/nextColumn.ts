// What no longer fits in a column of text goes to the top of the next one.
import type { Point } from '../../geometry/geometry';
import { endsSentence } from '../../text/lines/pageLines';
import type { TextBlock } from '../../text/lines/textBlocks';
import { bandsWithColumns, columnsOf, fromTop, type Standing, sharesColumn } from './columns';
import type { Extents } from './pushes';
import type { FlowingText } from './tableRows';

/** A paragraph where it stands now. */
export interface StandingText extends FlowingText {
  block: TextBlock;
}

export interface NextColumns {
  /** How far each paragraph goes that changes its column: along the lines, and down. */
  moves: ReadonlyMap<string, Point>;
  /** The text of that column above which each of them comes to stand. */
  above: ReadonlyMap<string, string>;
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

/** The parts of a paragraph that began at the foot of a column are its lines again. */
function gapWithin({ block: above }: StandingText, { block: below, perp, grown }: StandingText) {
  if (grown || endsSentence(above.flowText) || !/^\p{Ll}/u.test(below.flowText)) return undefined;
  const { lineSpacing } = below.lines.length > 1 ? below : above;
  return below.lines.length * lineSpacing - (perp[1] - perp[0]);
}

/** In points. */
const LARGER = 0.5;

/** The headings right above a text: they go along, rather than stay alone. */
export function headingsAbove<Text extends Pick<StandingText, 'along' | 'perp' | 'block'>>(
  texts: readonly Text[],
  first: Text,
): Text[] {
  const isHeading = ({ block }: Text) =>
    (block.fontSize > first.block.fontSize + LARGER || (block.bold && !first.block.bold)) &&
    block.lines.length < 3 &&
    !/[.,;]\s*$/.test(block.flowText);
  const column = fromTop(texts.filter(text => sharesColumn(text, first)));
  const higher = column.slice(0, column.indexOf(first));
  return higher.slice(higher.findLastIndex(text => !isHeading(text)) + 1);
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
  const above = new Map<string, string>();
  const pushes = new Map<string, number>();
  for (const band of bandsWithColumns(texts)) {
    const columns = band.length < 2 ? band : band.flatMap(textColumns);
    if (columns.length < 2 || moves.size || !columns.every(column => column.some(({ isText }) => isText))) continue;
    // New words may reach into the gutter.
    const asPrinted = (column: readonly StandingText[]) => column.filter(({ grown }) => !grown);
    const widths = columns.map(column => Math.max(...asPrinted(column).map(({ along }) => along[1] - along[0])));
    for (let at = 0; at + 1 < columns.length; at++) {
      const [column, next] = columns.slice(at, at + 2) as [StandingText[], StandingText[]];
      const tooLow = fromTop(column.filter(isOver));
      const headings = tooLow[0] ? headingsAbove(column, tooLow[0]) : [];
      const over = [...headings.filter(text => !moves.has(text.key) && canMove(text)), ...tooLow];
      const [first] = fromTop(next);
      const isWide = Math.abs((widths[at] ?? 0) - (widths[at + 1] ?? 0)) < SAME_WIDTH;
      const stays = (text: StandingText) => moves.has(text.key) || !canMove(text);
      if (!first || !over.length || !isWide || over.some(stays)) continue;
      const left = (items: readonly StandingText[]) => Math.min(...items.map(({ along }) => along[0]));
      const aside = left(next) - left(column);
      let top = first.perp[1];
      const arrived: StandingText[] = [];
      for (const [rank, text] of over.entries()) {
        const down = text.perp[1] - top;
        moves.set(text.key, [aside, down]);
        above.set(text.key, first.key);
        arrived.push(movedBy(text, aside, down));
        const below = over[rank + 1];
        const gap = below ? gapBelow(text, below, column) : (gapWithin(text, first) ?? gapBelow(text, first, column));
        top -= text.perp[1] - text.perp[0] + gap;
      }
      const push = first.perp[1] - top;
      const [from, to] = [left(next), Math.max(...next.map(({ along }) => along[1]))];
      const among = drawings.filter(({ along, perp }) => {
        const middle = middleOf(along);
        return middle > from && middle < to && middleOf(perp) < first.perp[1];
      });
      for (const { key } of [...next, ...among]) pushes.set(key, push);
      // What it then has no room for goes on to the one after it.
      columns[at + 1] = [...arrived, ...next.map(text => movedBy(text, 0, push))];
    }
  }
  return moves.size ? { moves, above, pushes } : undefined;
}

const movedBy = <Text extends StandingText>(text: Text, aside: number, down: number): Text => ({
  ...text,
  along: [text.along[0] + aside, text.along[1] + aside],
  perp: [text.perp[0] - down, text.perp[1] - down],
});

/** What stands on one side of a gutter can be several columns. */
export function textColumns<Text extends Standing>(side: Text[]): Text[][] {
  const columns = columnsOf(side);
  return columns.every(column => column.some(({ isText }) => isText)) ? columns : [side];
}
