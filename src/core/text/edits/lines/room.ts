// How far a paragraph may reach, and how it is aligned, seen from what stands around it: most paragraphs have one line.
import { dot, type Point, type Rect } from '../../../geometry/geometry';
import { type DrawnLine, drawnFrames, drawnLines } from '../../drawnLines';
import { sameDirection } from '../../fragmentStyle';
import { AMOUNT } from '../../lines/amount';
import { buildLines, type FragmentLine } from '../../lines/buildLines';
import { isBlank, lineText } from '../../lines/cells';
import { type Stretch, stretchOf } from '../../lines/pageLines';
import type { FragmentStyle, PageText } from '../../pageText';
import type { EditStyle } from '../textEdit';
import { darkAreas, isPale } from './ground';

export interface Room {
  /** Up to the next text or nearly to the edge of the page. */
  from: number;
  to: number;
  /** Up to the next text, and so near to it as only a text may come that has no room otherwise. */
  nearest: number;
  /** Up to the margin, or to where the text ends that begins where this one does. */
  column: number;
  /** How far the lines reach that begin where this block does, or a little before it, if there are enough of them. */
  usual: number | undefined;
  /** So much farther such lines may reach: the more of them there are, the nearer the longest one comes to its margin. */
  slack: number;
  /** Where the next text goes on in the same line, so that this one can't be wrapped. */
  next: number | undefined;
  /** Between which places the text of a cell or a frame lies, if rules stand on both sides of it. */
  cell?: { from: number; to: number } | undefined;
  /** How a single line is aligned. */
  align: NonNullable<EditStyle['align']>;
}

const NEAR = 0.8;
/** Sheets and margins are rounded, and seldom to the same unit. */
const NEAR_MARGIN = 2;
const IS_AMOUNT = new RegExp(String.raw`^\s*[-–−+]?\s?${AMOUNT}\s*$`, 'u');

/**
 * Where text may stand around some lines of a block, and how far the block may grow below. `pageBox` is what the reader
 * sees of the page. A text that is read from the right is seen in a mirror, as its letters are.
 */
export function roomOf(
  text: PageText,
  lines: readonly FragmentLine[],
  block: readonly FragmentLine[],
  style: FragmentStyle,
  pageBox: Rect,
): Room & { below: number } {
  const fromRight = !!block[0]?.fromRight;
  const mirrored = <Place extends { from: number; to: number }>(place: Place): Place =>
    fromRight ? { ...place, from: -place.to, to: -place.from } : place;
  const placeOf = (line: FragmentLine) => mirrored(stretchOf(line, style));
  const linesBut = (own: readonly FragmentLine[]) => {
    const runs = new Set(own.flatMap(line => line.runs));
    const others = buildLines(text.runs.filter(run => !runs.has(run) && sameDirection(run.style, style)));
    const printed = others.filter(line => line.cells.some(({ text }) => !isBlank(text)));
    return printed.map(placeOf).filter(({ from, to }) => to > from);
  };
  const around = linesBut(lines);
  const own = lines.map(placeOf).reduce(union);
  const whole = block.map(placeOf).reduce(union);
  const under = (block.length === lines.length ? around : linesBut(block)).flatMap(({ from, to, low, high }) =>
    from < whole.to && to > whole.from && low < whole.low ? high : [],
  );
  const [bottom] = extentOf(pageBox, style.n);
  const below = whole.low - Math.max(bottom + 0.5 * style.fs, ...under);
  const isAmount = IS_AMOUNT.test(lines.map(line => lineText(line.cells)).join('\n'));
  const [pageFrom, pageTo] = extentOf(pageBox, style.u);
  const page = mirrored({ from: pageFrom, to: pageTo });
  const free = roomAmong(own, around, [page.from, page.to], style.fs, isAmount);
  const ground = isPale(style.fill.rgb) ? groundOf(own, text, style, mirrored) : undefined;
  const room = ground ? within(free, ground) : free;
  const rules = uprightRules(drawnLines(text), style, fromRight);
  const sides = drawnFrames(text).flatMap(([left, low, right, high]) => [
    { from: [left, low], to: [left, high] } as const,
    { from: [right, low], to: [right, high] } as const,
    { from: [left, low], to: [right, low] } as const,
    { from: [left, high], to: [right, high] } as const,
  ]);
  const framed = [...rules, ...uprightRules(sides, style, fromRight)];
  const isInMiddle = room.align === 'left' && isCentred(own, around, framed, style.fs);
  if (isInMiddle) room.align = 'center';
  const cell = cellOf(own, isInMiddle ? framed : rules, room.align, style.fs);
  if (!cell) return { ...room, below };
  const [from, to] = [Math.max(room.from, cell.from), Math.min(room.nearest, cell.to)];
  return { ...room, from, to, nearest: to, column: to, cell: { from, to }, below };
}

/** Of the font size: how far the line of a ragged text may end before its margin, and how wide its words are. */
const [MOST_SLACK, WORD] = [0.5, 3];

/** Of the font size: so far text stands from the rules beside it, where nothing tells. */
const PADDING = 0.3;

/** Where a rule stands that crosses the lines of a text, and between which heights. */
type Upright = Pick<Stretch, 'low' | 'high'> & { at: number };

const uprightRules = (
  drawn: readonly Pick<DrawnLine, 'from' | 'to'>[],
  { u, n }: FragmentStyle,
  fromRight: boolean,
): Upright[] =>
  drawn.flatMap(({ from, to }) => {
    const [low, high] = [dot(from, n), dot(to, n)].sort((a, b) => a - b) as [number, number];
    const isUpright = Math.abs(dot(from, u) - dot(to, u)) < 0.1;
    return isUpright ? { low, high, at: dot(from, u) * (fromRight ? -1 : 1) } : [];
  });

/** How far the rules on both sides of a text are from it. */
function gapsBeside(own: Stretch, rules: readonly Upright[]): [before: number, after: number] | undefined {
  const middle = (own.low + own.high) / 2;
  const beside = rules.flatMap(({ low, high, at }) => (low < middle && high > middle ? at : []));
  const before = Math.max(...beside.filter(at => at <= own.from));
  const after = Math.min(...beside.filter(at => at >= own.to));
  return Number.isFinite(after - before) ? [own.from - before, after - own.to] : undefined;
}

/** In the middle of its cell, where that or another one of its row is too wide for this to be chance. */
function isCentred(own: Stretch, around: readonly Stretch[], rules: readonly Upright[], fs: number) {
  const inMiddle = (line: Stretch, least: number) => {
    const [before = 0, after = 0] = gapsBeside(line, rules) ?? [];
    return before > least && Math.abs(before - after) < NEAR;
  };
  const isBeside = ({ low, high }: Stretch) => Math.abs(low - own.low) < 1 && Math.abs(high - own.high) < 1;
  const isOfColumn = (line: Stretch) => Math.abs(line.from - own.from) < NEAR && !!gapsBeside(line, rules);
  if (!inMiddle(own, 0) || around.some(isOfColumn)) return false;
  return [own, ...around.filter(isBeside)].some(line => inMiddle(line, fs));
}

function cellOf(own: Stretch, rules: readonly Upright[], align: Room['align'], fs: number) {
  const gaps = gapsBeside(own, rules);
  if (!gaps) return undefined;
  const [before, after] = gaps;
  const beside = align === 'left' ? before : align === 'right' ? after : Infinity;
  const padding = beside < fs ? beside : PADDING * fs;
  return { from: own.from - Math.max(0, before - padding), to: own.to + Math.max(0, after - padding) };
}

/** The smallest dark area under a text, but for its padding. Nothing where another line would stand below it. */
function groundOf(
  own: Stretch,
  text: PageText,
  { u, n, fs }: FragmentStyle,
  mirrored: (place: Pick<Stretch, 'from' | 'to'>) => Pick<Stretch, 'from' | 'to'>,
) {
  const [smallest] = darkAreas(text)
    .flatMap(area => {
      const [[left, right], [low, high]] = [extentOf(area, u), extentOf(area, n)];
      const { from, to } = mirrored({ from: left, to: right });
      const isUnder = from <= own.from && to >= own.to && low <= own.low - fs && high >= (own.low + own.high) / 2;
      return isUnder ? { from, to } : [];
    })
    .sort((a, b) => a.to - a.from - b.to + b.from);
  if (!smallest) return undefined;
  const padding = Math.min(own.from - smallest.from, smallest.to - own.to, fs);
  return { from: smallest.from + padding, to: smallest.to - padding };
}

const within = (room: Room, { from, to }: Pick<Stretch, 'from' | 'to'>): Room => ({
  ...room,
  from: Math.max(room.from, from),
  to: Math.min(room.to, to),
  nearest: Math.min(room.nearest, to),
  column: Math.min(room.column, to),
});

/** Of the font size: a label that comes nearer to its amount is read as one text with it. */
const APART = 0.9;

/** The room of a text among lines of which only the places are known. */
export function roomAmong(
  own: Stretch,
  around: readonly Stretch[],
  [pageFrom, pageTo]: readonly [number, number],
  fs: number,
  isAmount = false,
): Room {
  const margin = Math.max(0, Math.min(own.from - pageFrom, ...around.map(({ from }) => from - pageFrom)));
  const gap = 0.5 * fs;
  const edge = Math.min(margin, gap);

  const beside = around.filter(({ low, high }) => low < own.high && high > own.low);
  const before = beside.flatMap(({ to }) => (to <= own.from ? to + gap : []));
  const after = beside.flatMap(({ from }) => (from >= own.to ? from : []));
  const upTo = (gap: number) => Math.max(own.to, Math.min(pageTo - edge, ...after.map(from => from - gap)));
  const to = upTo(APART * fs);
  const { end, isFlush, next, usual, slack } = columnOf(own, around, fs);
  // Deeds and bound documents have more room at the left: then the lines tell where the text ends, or what else is there.
  const ends = isFlush === undefined ? around.map(({ to }) => to) : [end];
  const reach = Math.max(pageTo - margin, ...ends);
  const beforeNext = Math.min(next - gap, isFlush === false ? end + slack : Infinity);
  const right = isFlush ? end : next - gap < reach ? beforeNext : reach;
  const follower = Math.min(...beside.flatMap(({ from }) => (from > own.to - gap ? from : [])));
  return {
    next: follower - own.to < 1.2 * fs ? follower : undefined,
    from: Math.min(own.from, Math.max(pageFrom + edge, ...before)),
    to,
    nearest: upTo(gap),
    column: Math.max(own.to, Math.min(to, right)),
    usual,
    slack,
    align: isAtRight(own, around, pageFrom, pageTo, margin)
      ? 'right'
      : isFullLine(own, around, fs)
        ? 'left'
        : alignmentOf(own, around, isAmount, fs),
  };
}

const union = (a: Stretch, b: Stretch): Stretch => ({
  from: Math.min(a.from, b.from),
  to: Math.max(a.to, b.to),
  low: Math.min(a.low, b.low),
  high: Math.max(a.high, b.high),
});

export function extentOf([x1, y1, x2, y2]: Rect, u: Point): [number, number] {
  const corners = [x1, x2].flatMap(x => [y1, y2].map(y => dot([x, y], u)));
  return [Math.min(...corners), Math.max(...corners)];
}

/** Of the font size: amounts and the like are shorter than the lines of a text. */
const LONG = 15;
/** Of what stands at the right of a column. */
const MOST_CELLS = 0.8;

/**
 * Where the next column of a table begins: however long the labels before it are, each may reach up to there. Nothing
 * beside another text.
 */
function nextCells(own: Stretch, peers: readonly Stretch[], around: readonly Stretch[], fs: number) {
  const lines = [own, ...peers];
  const beside = around.filter(
    ({ from, low, high }) => from >= own.to && lines.some(line => low < line.high && high > line.low),
  );
  const isInRow = (a: Stretch, b: Stretch) => Math.abs(a.low - b.low) < 1 && Math.abs(a.high - b.high) < 1;
  const cells = beside.filter(cell => cell.to - cell.from < LONG * fs && lines.some(line => isInRow(line, cell)));
  // A letter may have a date or a reference beside one of its lines.
  const areRows = 2 * lines.filter(line => cells.some(cell => isInRow(line, cell))).length > lines.length;
  return areRows && cells.length > MOST_CELLS * beside.length ? Math.min(...cells.map(({ from }) => from)) : undefined;
}

/** The lines below one another that begin where this one does, and where those beside them begin. */
function columnOf(own: Stretch, around: readonly Stretch[], fs: number) {
  const peers = around.filter(({ from }) => Math.abs(from - own.from) < NEAR);
  const { to: end } = [own, ...peers].reduce(union);
  const cells = together(own, peers, around, fs);
  const beside = around.filter(({ from, low, high }) => from > cells.to && low < cells.high && high > cells.low);
  // Full lines of a text end together, the cells of a table don't.
  const isLong = peers.length > 2 && end - own.from > LONG * fs;
  const next = isLong ? nextCells(own, peers, around, fs) : undefined;
  const isText = isLong && next === undefined;
  const isFlush = isText ? peers.filter(({ to }) => end - to < 2).length > 2 : undefined;
  /** Of the text in which a quotation or a list is set in. */
  const outer = around.filter(({ from, to }) => from < own.from && from > own.from - 3 * fs && to > own.from + 15 * fs);
  const outerEnd = outer.length > 2 ? outer.reduce((end, { to }) => Math.max(end, to), own.to) : undefined;
  return {
    end,
    isFlush,
    next: next ?? Math.min(...beside.map(({ from }) => from)),
    usual: isFlush === undefined ? outerEnd : end,
    slack: Math.min(MOST_SLACK, isText ? WORD / (peers.length + 1) : Infinity) * fs,
  };
}

/** The lines of a column up to where a text goes across it: an address has nothing to do with a table far below. */
function together(own: Stretch, peers: readonly Stretch[], around: readonly Stretch[], fs: number) {
  return peers.filter(peersOf(own, around, fs)).reduce(union, own);
}

function peersOf(own: Stretch, around: readonly Stretch[], fs: number) {
  // Amounts of one column begin in several places and end together.
  const across = around.filter(
    ({ from, to }) =>
      from < own.to && to > own.from && Math.abs(from - own.from) > 3 * fs && Math.abs(to - own.to) > NEAR_MARGIN,
  );
  const isParted = ({ low, high }: Stretch) =>
    across.some(line => low < (line.low + line.high) / 2 && high > (line.low + line.high) / 2);
  return (line: Stretch) => !isParted(union(own, line));
}

/** A date or a signature that stands alone at the right margin, where no other line begins. */
function isAtRight(own: Stretch, around: readonly Stretch[], pageFrom: number, pageTo: number, margin: number) {
  return (
    own.from > (pageFrom + pageTo) / 2 &&
    (Math.abs(pageTo - margin - own.to) < NEAR_MARGIN ||
      around.some(({ from, to }) => Math.abs(to - own.to) < NEAR && from < pageFrom + margin + NEAR)) &&
    !around.some(({ from }) => Math.abs(from - own.from) < NEAR)
  );
}

/** The first lines of a justified text begin and end together, indented or not: other lines end there too. */
const isFullLine = (own: Stretch, around: readonly Stretch[], fs: number) =>
  own.to - own.from > 15 * fs &&
  around.some(({ from, to }) => Math.abs(from - own.from) < NEAR && Math.abs(to - own.to) < NEAR);

/** Those of a text in the middle that begin together do so by chance: few of them end in other places. */
const MOST_ENDS = 4;

/** Lines of other lengths tell: they share the left, the middle or the right. */
function alignmentOf(own: Stretch, around: readonly Stretch[], isAmount: boolean, fs: number): Room['align'] {
  const others = around.filter(({ from, to }) => Math.abs(to - from - own.to + own.from) > 2 * NEAR);
  const isPeer = peersOf(own, around, fs);
  const middle = ({ from, to }: Stretch) => (from + to) / 2;
  /** Of a text that begins at one place, a line that ends alone has its middle anywhere, and so has each cell of a column. */
  function isRagged(line: Stretch) {
    const ends = around.flatMap(({ from, to }) => (Math.abs(from - line.from) < NEAR ? to - line.to : []));
    const isAlone = ends.filter(by => Math.abs(by) < NEAR_MARGIN).length === 1;
    const places = new Set(ends.map(by => Math.round(by / NEAR_MARGIN)));
    return Math.max(...ends) > NEAR_MARGIN && (isAlone || places.size > MOST_ENDS);
  }
  /** How many ways of having this in common there are: the full lines of a text all count as one. */
  const evidence = (
    shared: (line: Stretch) => number,
    free: (line: Stretch) => number,
    isChance: (line: Stretch) => boolean = () => false,
  ) => {
    const alike = others.filter(line => Math.abs(shared(line) - shared(own)) < NEAR && !isChance(line));
    return new Set(alike.map(line => Math.round(free(line)))).size;
  };
  const from = ({ from }: Stretch) => from;
  const to = ({ to }: Stretch) => to;
  const isApart = (line: Stretch) => !isPeer(line);
  const [left, center, right] = [
    evidence(from, to, isApart),
    evidence(middle, from, isRagged),
    evidence(to, from, isApart),
  ];
  // Amounts with as many digits share both ends.
  if (isAmount && left === 0 && around.some(line => Math.abs(to(line) - to(own)) < NEAR)) return 'right';
  // So do those below the head of their column, which is no full text.
  const isHead = others.filter(line => line.to - line.from < 10 * fs && Math.abs(to(line) - to(own)) < NEAR).length > 1;
  if ((right > 1 || isHead) && right > left && right > center) return 'right';
  if (center > left && center > 0) return 'center';
  return 'left';
}
