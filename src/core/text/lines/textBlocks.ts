import { compact } from '../../../shared/compact';
import { dot, type Point, type Rect, unionOf, vectorBetween } from '../../geometry/geometry';
import { boundsOfGlyphs } from '../boundsOfGlyphs';
import { dominantStyle } from '../fragmentStyle';
import type { FragmentStyle, PageText, TextCell, TextFragment } from '../pageText';
import type { FragmentLine } from './buildLines';
import { type BlockSpan, lookOf, spansOf, type TextFlow, type TextLook } from './flow';
import { extentAsRead } from './linesAsRead';
import { lineWidth } from './lineWidth';
import { itemIndent } from './listItems';
import { isLong } from './pageLines';
import { pageParagraphs } from './pageParagraphs';

export interface BlockLine {
  text: string;
  origin: Point;
  width: number;
  /** In an item of a list, how far from its beginning the text stands after the mark. */
  itemIndent?: number;
}

/** A paragraph as the text editor shows it. Its look is that of most of its glyphs. */
export interface TextBlock extends TextLook {
  /** The key of its first fragment. */
  key: string;
  /** The keys of all its fragments. */
  runs: string[];
  /** The text of its lines, with a line feed between them: an edit applies only where it finds this text again. */
  text: string;
  flowText: string;
  /** Over `flowText`. */
  spans: BlockSpan[];
  lines: BlockLine[];
  /** From the descent to the ascent of every glyph. */
  bbox: Rect;
  fontSize: number;
  /** Of the baseline, in degrees, counter-clockwise. */
  angle: number;
  /** From baseline to baseline. */
  lineSpacing: number;
  align: 'left' | 'center' | 'right' | 'justify';
  /** It is Arabic or Hebrew. */
  fromRight?: true;
  /** The block has more than one font or colour. */
  mixed: boolean;
  /** On some of its black boxes a reason is written. */
  hasReasons?: true;
}

/** The paragraphs of a page's visible text, in the order of its content. */
export const textBlocks = (text: PageText): TextBlock[] =>
  pageParagraphs(text).map(({ lines, flow }) => blockInfo(lines, flow));

/** Describes one line or more as a block. */
export function blockInfo(lines: readonly FragmentLine[], flow: TextFlow): TextBlock {
  const runs = lines.flatMap(line => line.runs);
  const { key, style: firstStyle } = runs[0] as TextFragment;
  const style = dominantStyle(cellsOf(lines));
  const described = lines.map((line, index) =>
    compact({
      text: flow.lines[index] as string,
      origin: line.origin,
      width: lineWidth(line),
      itemIndent: itemIndent(line),
    }),
  );

  return {
    key,
    runs: runs.map(run => run.key),
    text: described.map(line => line.text).join('\n'),
    flowText: flow.text,
    spans: spansOf(flow, lines),
    lines: described,
    bbox: runs.map(run => boundsOfGlyphs(run.glyphs, run.style)).reduce(unionOf),
    fontSize: style.fs,
    angle: (Math.atan2(style.u[1], style.u[0]) * 180) / Math.PI,
    ...lookOf(style),
    lineSpacing: lineSpacingOf(lines, style),
    align: lines[0]?.fromRight ? otherSide(alignmentOf(lines, style.u)) : alignmentOf(lines, style.u),
    ...(lines[0]?.fromRight && { fromRight: true }),
    mixed: runs.some(run => run.style.fontKey !== firstStyle.fontKey || run.style.fill.ops !== firstStyle.fill.ops),
    ...(runs.some(({ boxes }) => boxes?.some(({ label }) => label)) && { hasReasons: true }),
  };
}

/** `flatMap` takes several times as long, which shows in a document's worth of cells. */
function cellsOf(lines: readonly FragmentLine[]) {
  const cells: TextCell[] = [];
  for (const line of lines) for (const cell of line.cells) cells.push(cell);
  return cells;
}

function lineSpacingOf(lines: readonly FragmentLine[], { n, fs }: FragmentStyle) {
  const [first, last] = [lines[0], lines.at(-1)];
  if (!first || !last || first === last) return 1.2 * fs;
  return -dot(vectorBetween(first.origin, last.origin), n) / (lines.length - 1);
}

const OTHER_SIDES: Readonly<Record<string, string>> = { left: 'right', right: 'left' };

/** An alignment seen in a mirror. */
export const otherSide = <Align extends string | undefined>(align: Align) =>
  (align && (OTHER_SIDES[align] ?? align)) as Align;

/** The tolerances are points. For a text that is read from the right, the left is where it begins. */
export function alignmentOf(lines: readonly FragmentLine[], u: Point): TextBlock['align'] {
  const extents = lines.map(line => extentAsRead(line, u, !!line.fromRight));
  const lefts = extents.map(([from]) => from);
  const rights = extents.map(([, to]) => to);
  const [firstRight = 0, secondRight] = rights;
  if (secondRight === undefined) return 'left';

  if (spreadOf(lefts) > 2) {
    const middles = lefts.map((left, index) => (left + (rights[index] as number)) / 2);
    // Lines that are nearly as long as each other have all three near each other.
    if (spreadOf(middles) < Math.min(2, spreadOf(rights))) return 'center';
    // Full lines after an indented one end together too, where a text goes on on the next page.
    const isFull = lines.length > 2 ? spreadOf(lefts.slice(1)) < 1.5 : lines.some(isLong);
    if (spreadOf(rights) < 2) return isFull ? 'justify' : 'right';
  }
  const ends = rights.slice(0, -1);
  if (lines.slice(0, -1).every(isUnspread)) return 'left';
  const flush = spreadOf(ends) < 3 && spreadOf(lefts.slice(1)) < 1.5;
  return flush && (lines.length > 2 || secondRight < firstRight - 2 || areStretched(lines, secondRight - firstRight))
    ? 'justify'
    : 'left';
}

/** Of the font size: a space that is wider by more was spread. */
const LEAST_SPREAD = 0.01;

/** Its spaces are as wide as their font has them, so nothing has made the line longer or shorter. */
function isUnspread({ cells, seen = cells, style: { u, fs } }: FragmentLine) {
  const spread = seen.flatMap(({ text, glyph }, index) => {
    const next = seen[index + 1]?.glyph;
    return text === ' ' && glyph && next ? dot(vectorBetween(glyph.origin, next.origin), u) - glyph.width : [];
  });
  const middle = spread.sort((a, b) => a - b)[Math.floor(spread.length / 2)];
  return middle !== undefined && Math.abs(middle) < LEAST_SPREAD * fs;
}

/** Two full lines end together by chance only in a font whose letters are all as wide. */
const areStretched = ([first, second]: readonly FragmentLine[], difference: number) =>
  Math.abs(difference) < 0.1 && !!first && isLong(first) && first.cells.length !== second?.cells.length;

const spreadOf = (values: readonly number[]) =>
  values.reduce((a, b) => Math.max(a, b)) - values.reduce((a, b) => Math.min(a, b));
