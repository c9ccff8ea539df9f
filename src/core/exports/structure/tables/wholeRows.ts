import { parseNumber } from '../../pages/parseNumber';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import { firstWordWidth } from '../runs';
import { areGoingOn, beginsAnew, beginsSmall, isFigureBelow } from '../sentences';

interface Text {
  text: string;
  x: number;
  width: number;
  size: number;
  bold?: boolean | undefined;
}

/** A line of a table. */
interface Row {
  lines: BodyLine[];
  cells: { column: number; texts: { segment: Text }[] }[];
}

/** In text sizes: what differs by less is equally far. */
const ALIKE = 0.03;
/** In points: browsers set rows at whole pixels, so a room that is larger by less parts no rows. */
const PIXEL = 0.8;
/** In text sizes, from one line of a text to the next. */
const MOST_ROOM = 1.9;
/** So many long texts tell how a table is set, and so large a part of them. */
const [ENOUGH, HALF] = [2, 0.6];

/** More texts that all begin anew are a row of their own, however near it is to the one above. */
const MOST_TEXTS = 3;

interface Line {
  /** The texts of its names, by column. */
  names: Map<number, Text>;
  hasAmounts: boolean;
  /** From the line above, and where it stands. */
  room: number;
  y: number;
  size: number;
}

/**
 * Which lines of a table go on with the row above them, and which begin one, as the table as a whole tells: by the rooms between
 * its lines or, where all of these are alike, by where its texts end. What nothing tells is absent.
 */
export function wholeRows<Some extends Row>(rows: readonly Some[]): Map<Some, boolean> {
  const known = new Map<Some, boolean>();
  const columns = amountColumns(rows);
  const isAmount = ({ column }: Row['cells'][number]) => columns.has(column);
  const first = rows.findIndex(({ cells }) => cells.some(cell => isAmount(cell) && cell.texts.some(isNumber)));
  const headings = rows.findLastIndex(({ cells }, at) => at < first && cells.some(isAmount));
  const inTable = rows.slice(headings + 1);
  const lines = inTable.map(({ lines: [line], cells }, at): Line => {
    const above = inTable[at - 1]?.lines[0];
    const { y = 0, size = 0, reach = 0 } = line ?? {};
    const texts = cells.filter(cell => !isAmount(cell));
    // That of a sum stands in a column of amounts.
    const names = texts.length ? texts : cells.filter(({ texts }) => !texts.some(isNumber));
    return {
      names: new Map(names.map(({ column, texts }) => [column, texts[0]?.segment as Text])),
      hasAmounts: names.length < cells.length,
      room: above ? above.y - (above.reach ?? 0) - y - reach : Infinity,
      y,
      size,
    };
  });
  if (lines.every(({ hasAmounts }) => hasAmounts)) return known;
  const starts =
    startsByRoom(lines) ?? startsByText(lines, CUT, MOST_ODD) ?? startsByText(lines, CUT_OFTEN, MOST_ODD_CUT);
  const isOwn = ({ names }: Line, above?: Line) =>
    !!above &&
    above.names.size > 1 &&
    names.size > MOST_TEXTS &&
    [...names.values()].every(({ text }) => beginsAnew(text));
  for (const [at, row] of inTable.entries()) {
    if (isOwn(lines[at] as Line, lines[at - 1])) known.set(row, false);
    else if (starts) known.set(row, !starts.has(at));
  }
  return known;
}

const isNumber = ({ segment }: { segment: Text }) => !!parseNumber(segment.text);

/** Those with more amounts than words. */
function amountColumns(rows: readonly Row[]): Set<number> {
  const counts = new Map<number, number>();
  for (const { cells } of rows) {
    for (const { column, texts } of cells)
      counts.set(column, (counts.get(column) ?? 0) + (texts.some(isNumber) ? 1 : -1));
  }
  return new Set([...counts].flatMap(([column, count]) => (count >= 0 ? [column] : [])));
}

/** Where the room between two rows is larger than any within one. */
function startsByRoom(lines: readonly Line[]): Set<number> | undefined {
  const size = lines[0]?.size ?? 0;
  const anchors = lines.flatMap(({ hasAmounts }, at) => (hasAmounts ? [at] : []));
  const rooms = anchors.slice(1).map((to, at) => lines.slice((anchors[at] ?? 0) + 1, to + 1).map(({ room }) => room));
  const long = rooms.filter(({ length }) => length > 1);
  if (long.length < ENOUGH) return undefined;
  let [best, most] = [Infinity, 0];
  for (const least of new Set(long.map(rooms => Math.max(...rooms) - ALIKE * size))) {
    const countOf = (rooms: readonly number[]) => rooms.filter(room => room >= least).length;
    // The names of groups stand between rows, too.
    const count = long.filter(rooms => countOf(rooms) === 1).length;
    if (rooms.every(countOf) && count >= HALF * long.length && count > most) [best, most] = [least, count];
  }
  const within = Math.max(...lines.map(({ room }) => (room < best ? room : 0)));
  const between = Math.min(...lines.map(({ room }) => (room < best ? Infinity : room)));
  return most && between - within > PIXEL
    ? new Set(lines.flatMap(({ room }, at) => (room >= best ? [at] : [])))
    : undefined;
}

/** Where the amounts of a row stand beside a long name. */
const PLACES = ['top', 'middle', 'bottom'] as const;
type Place = (typeof PLACES)[number];

/**
 * How odd it is that a text goes on though its next word had room in the line above, where texts are written to the end of their
 * lines, and where addresses and references have lines of their own.
 */
const [CUT, CUT_OFTEN] = [3, 1];
/** How odd it is that a row begins within a sentence, or with a figure, and that a text goes on with a capital or further below. */
const [SMALL, FIGURE, CAPITAL, FAR] = [3, 1, 0.2, 2];
/** How odd a row is without amounts, where most rows have one line, and where they have more; and one whose amounts have no name. */
const [GROUP, WITHOUT, UNNAMED] = [0.8, 2, 1.5];
/**
 * How odd a table may be in all, for each of its lines: first where texts are written to the end of their lines. Of few lines,
 * one that is odd tells less.
 */
const [MOST_ODD, MOST_ODD_CUT, FEW] = [0.2, 0.65, 12];
/** By how much each other reading has to be odder, in all and for each line without amounts. */
const [SURE, SURE_EACH] = [1, 0.1];
/** Of a row. */
const MOST_LINES = 9;

/** Where rows begin if their amounts stand at one place beside their names, as long as that reads clearly better than at others. */
function startsByText(lines: readonly Line[], cut: number, mostOdd: number): Set<number> | undefined {
  const odds = oddsOfLines(lines, cut);
  const names = lines.filter(({ hasAmounts }) => !hasAmounts).length;
  const without = names < HALF * (lines.length - names) ? GROUP : WITHOUT;
  const [best, next] = PLACES.map(place => leastOdd(lines, odds, row => oddsOfRow(row, place, without))).toSorted(
    (a, b) => a.odds - b.odds,
  );
  return best &&
    next &&
    next.odds - best.odds >= Math.max(SURE, SURE_EACH * names) &&
    best.odds < mostOdd * Math.max(lines.length, FEW)
    ? best.starts
    : undefined;
}

interface Odds {
  /** That a line goes on with the one above. */
  joined: number;
  /** That it begins a row. */
  apart: number;
}

function oddsOfLines(lines: readonly Line[], cut: number): Odds[] {
  const ends = new Map<number, number>();
  for (const { names } of lines)
    for (const [column, text] of names) ends.set(column, Math.max(ends.get(column) ?? -Infinity, endOf(text)));
  const inLines = lines.map(({ names }, at) =>
    Array.from(names, ([column, text]) => ({ column, text, above: textAbove(lines, at, column) })),
  );
  const areSmall = smallColumns(lines);
  const first = Math.min(...ends.keys());
  const pitch = Math.min(
    ...inLines.flat().flatMap(({ text, above }) => (above?.text.size === text.size ? above.room : [])),
  );
  const odds = lines.map(
    ({ room, size }): Odds => ({
      joined: room > MOST_ROOM * size ? Infinity : room > pitch + 0.1 * size ? FAR : 0,
      apart: 0,
    }),
  );
  for (const [at, texts] of inLines.entries()) {
    const own = odds[at] as Odds;
    const pairs = texts.flatMap(({ column, text, above }) =>
      above ? [{ column, text: text.text, above: above.text.text }] : [],
    );
    if (!areGoingOn(pairs, first)) own.joined += SMALL;
    for (const { column, text, above } of texts) {
      if (!above) continue;
      if (!above.text.bold !== !text.bold) own.joined += SMALL;
      // A day below another one is that of the next row.
      if (texts.length > 1 && isFigureBelow(text.text, above.text.text)) continue;
      if (endOf(above.text) + firstWordWidth(text) <= (ends.get(column) ?? 0)) own.joined += cut;
      // A code or a day may stand before the name.
      const below = lines[at + 1]?.names.get(column);
      const isIndented = above.text.x - text.x > text.size || (below && below.x - text.x > text.size);
      const name = isIndented ? text.text.replace(/^[\d\s/.-]+/, '') : text.text;
      const apart = /^\d/.test(name) ? FIGURE : beginsSmall(name) && !areSmall.has(column) ? SMALL : 0;
      if (!apart) own.joined += CAPITAL;
      for (const line of odds.slice(above.at + 1, at + 1)) line.apart += apart;
    }
  }
  return odds;
}

/** Those in which most texts begin small, such as « boîte de 10 », where this tells nothing of a sentence. */
function smallColumns(lines: readonly Line[]): Set<number> {
  const counts = new Map<number, number>();
  for (const [column, { text }] of lines.flatMap(({ names }) => [...names]))
    counts.set(column, (counts.get(column) ?? 0) + (beginsSmall(text) ? 1 : -1));
  return new Set([...counts].flatMap(([column, count]) => (count > 0 ? [column] : [])));
}

/** What a text may go on from: amounts in the middle of their row stand at half the height between two lines of its name. */
function textAbove(lines: readonly Line[], from: number, column: number) {
  const most = MOST_ROOM * (lines[from]?.size ?? 0);
  let room = lines[from]?.room ?? Infinity;
  for (let at = from - 1; at >= 0 && room <= most; at--) {
    const text = lines[at]?.names.get(column);
    if (text) return { text, at, room };
    room += lines[at]?.room ?? 0;
  }
  return undefined;
}

/** The rows that are least odd in all. */
function leastOdd(lines: readonly Line[], odds: readonly Odds[], oddsOf: (row: readonly Line[]) => number) {
  /** Of all rows that end before a line, with the start of the last one. */
  const ended = [{ odds: 0, start: 0 }];
  for (let end = 1; end <= lines.length; end++) {
    let best = { odds: Infinity, start: end - 1 };
    let joined = 0;
    for (let start = end - 1; start >= Math.max(0, end - MOST_LINES); start--) {
      const { odds: before = 0 } = ended[start] ?? {};
      const all = before + (odds[start]?.apart ?? 0) + joined + oddsOf(lines.slice(start, end));
      if (all < best.odds) best = { odds: all, start };
      joined += odds[start]?.joined ?? 0;
    }
    ended.push(best);
  }
  const starts = new Set<number>();
  for (let end = lines.length; end > 0; end = ended[end]?.start ?? 0) starts.add(ended[end]?.start ?? 0);
  return { odds: ended.at(-1)?.odds ?? Infinity, starts };
}

function oddsOfRow(row: readonly Line[], place: Place, without: number): number {
  const [amounts, other] = row.filter(({ hasAmounts }) => hasAmounts);
  const [first, last] = [row[0], row.at(-1)];
  if (!amounts || !first || !last) return without;
  const above = first.y - amounts.y;
  const below = amounts.y - last.y;
  const isThere = { top: !above, middle: Math.abs(above - below) < 0.15 * first.size, bottom: !below }[place];
  if (other || !isThere) return Infinity;
  const isNamed = row.every(({ names }) => [...names.keys()].every(column => amounts.names.has(column)));
  return place === 'middle' || isNamed ? 0 : UNNAMED;
}
