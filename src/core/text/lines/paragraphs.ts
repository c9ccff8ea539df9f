import { dot, type Point, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import { type BlockLines, buildLooseBlocks, isHeld } from './buildBlocks';
import type { FragmentLine } from './buildLines';
import { lineText } from './cells';
import { flowOf, type TextFlow } from './flow';
import { linesAsRead } from './linesAsRead';
import { inkEnd } from './lineWidth';
import { beginsAnew, endsSentence, PageLines } from './pageLines';

export interface Paragraph {
  lines: BlockLines;
  flow: TextFlow;
}

interface Rule {
  from: Point;
  to: Point;
}

interface Step {
  down: number;
  size: number;
  /** The text flows on there. */
  wraps: boolean;
  held: boolean;
}

/** The paragraphs of all lines of a page. `rules` gives the lines that are drawn there. */
export function paragraphsOf(lines: readonly FragmentLine[], rules: () => readonly Rule[] = () => []): Paragraph[] {
  const page = new PageLines(lines);
  const blocks = buildLooseBlocks(lines).map(lines => paragraphOf(lines, page));
  const steps = blocks.map(stepsIn);
  const wrapped = steps.flat().filter(({ wraps }) => wraps);
  /** Paragraphs of a single line follow each other as evenly as lines do, but farther apart than those of one text. */
  const isApart = ({ down, size, wraps, held }: Step) =>
    !held ||
    (!wraps && wrapped.some(step => Math.abs(step.size - size) < 0.05 * size && step.down < down - 0.25 * size));
  return blocks.flatMap((block, index) => {
    let begin = 0;
    const ends = (steps[index] ?? []).flatMap((step, at) => {
      const [before, line] = block.lines.slice(at, at + 2) as [FragmentLine, FragmentLine];
      const above = block.lines.slice(begin, at + 1) as BlockLines;
      const isEnd =
        isApart(step) ||
        areAmountsOfRows(before, line, lines, step) ||
        isAboveColumn(above, line, lines, step) ||
        isRuledOff(before, line, lines, rules);
      if (!isEnd) return [];
      begin = at + 1;
      return begin;
    });
    if (!ends.length) return block;
    return [0, ...ends].map((start, part) => {
      return paragraphOf(block.lines.slice(start, ends[part]) as BlockLines, page);
    });
  });
}

/** With decimals or thousands: "06 12" may be the first line of a number that found no room in its cell. */
const WHOLE_AMOUNT =
  /^[^\p{L}\d]*(?!0\d)(?:\d[\d\s.,'’]*[.,]\d+|\d{1,3}(?:[\s'’]\d{3})+)[^\p{L}\d]*(?:EUR|CHF|euros?)?\s*$/u;

/** Whether two lines are amounts of a table's rows: some programs write those of a column one after the other. */
function areAmountsOfRows(before: FragmentLine, line: FragmentLine, lines: readonly FragmentLine[], { wraps }: Step) {
  const pair = [before, line];
  return (
    !wraps && pair.every(({ cells }) => WHOLE_AMOUNT.test(lineText(cells))) && pair.every(one => isInRow(one, lines))
  );
}

/** Whether something stands beside a line. */
function isInRow(line: FragmentLine, lines: readonly FragmentLine[]) {
  const { n, fs } = line.style;
  const base = dot(line.origin, n);
  return lines.some(
    other =>
      other !== line && Math.abs(dot(other.origin, n) - base) < 0.5 * fs && sameDirection(other.style, line.style),
  );
}

/** In points: the rules of two cells are no farther apart. */
const TOUCHING = 1;

/** Whether a line stands beside a column of which those before reach above, or below: two columns may begin right there. */
function isAboveColumn(above: BlockLines, line: FragmentLine, lines: readonly FragmentLine[], { wraps }: Step) {
  const before = above.at(-1) as FragmentLine;
  // A text that flows around a box goes on in its sentence. That of a column makes the line above look full.
  const isEnd = beginsAnew(lineText(line.cells)) && (!wraps || endsSentence(lineText(before.cells)));
  return isEnd && (reachOver(above, line, lines) || reachOver([line], before, lines));
}

/** In font sizes: lines of one text are farther apart. Rows of a table stand at other heights than the text beside it. */
const NO_LINE = 0.7;

/** Whether what stands beside a line, on its right, begins where others still go on. */
function reachOver(others: BlockLines, line: FragmentLine, lines: readonly FragmentLine[]) {
  const { u, n, fs } = line.style;
  const [base, right] = [dot(line.origin, n), dot(inkEnd(line), u)];
  const end = Math.max(...others.map(other => dot(inkEnd(other), u))) - fs;
  if (end < right) return false;
  return lines.some(({ origin, style }) => {
    const along = dot(origin, u);
    const isBetween = along > right && along < end;
    return isBetween && Math.abs(dot(origin, n) - base) < NO_LINE * fs && sameDirection(style, line.style);
  });
}

/** Whether a line is in another row of a table than the one before, or in its head, with a title right above that. */
function isRuledOff(
  before: FragmentLine,
  line: FragmentLine,
  lines: readonly FragmentLine[],
  rules: () => readonly Rule[],
) {
  const { u, n, fs } = line.style;
  const [base, top] = [dot(line.origin, n), dot(before.origin, n)];
  const [left, right] = [dot(line.origin, u), dot(inkEnd(line), u)];
  const hasBeside = (base: number) =>
    lines.some(({ origin, style }) => {
      const along = dot(origin, u);
      return sameDirection(style, line.style) && Math.abs(dot(origin, n) - base) < 0.2 * fs && along > right;
    });
  const isTitle = hasBeside(base) && !hasBeside(top);
  if (!isTitle && ![before, line].every(one => isInRow(one, lines))) return false;
  const level = rules().flatMap(({ from, to }) => {
    const up = dot(from, n);
    const isBetween = up > base + 0.6 * fs && up < top && Math.abs(dot(to, n) - up) < 0.1;
    return isBetween ? [[dot(from, u), dot(to, u)].sort((a, b) => a - b) as [number, number]] : [];
  });
  // Each cell may have its own. A line under a word of the text before ends with that.
  let [start, end] = [Infinity, -Infinity];
  for (const [from, to] of level.sort(([a], [b]) => a - b)) {
    if (from < end + TOUCHING) end = Math.max(end, to);
    else if (end < right) [start, end] = [from, to];
  }
  const farthest = Math.max(right, dot(inkEnd(before), u));
  if (isTitle) return start < left + 0.1 && end > farthest + TOUCHING;
  // Where a text is underlined, the line begins with it.
  return start < Math.min(left, dot(before.origin, u)) - 0.5 && end > farthest;
}

function paragraphOf(printed: BlockLines, page: PageLines): Paragraph {
  const lines = linesAsRead(printed);
  return { lines, flow: flowOf(lines, page) };
}

/** From each line to the next one. */
const stepsIn = ({ lines, flow: { starts, text } }: Paragraph): Step[] =>
  lines.slice(1).map((line, index) => {
    const before = lines[index] as FragmentLine;
    const { origin, style } = before;
    const wraps = text.charAt((starts[index + 1] ?? 0) - 1) !== '\n';
    const down = -dot(vectorBetween(origin, line.origin), style.n);
    return { down, size: style.fs, wraps, held: isHeld(before, line, down, wraps) };
  });
