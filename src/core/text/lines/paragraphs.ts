import { dot, vectorBetween } from '../../geometry/geometry';
import { type BlockLines, buildLooseBlocks, isHeld } from './buildBlocks';
import type { FragmentLine } from './buildLines';
import { flowOf, type TextFlow } from './flow';
import { linesAsRead } from './linesAsRead';
import { PageLines } from './pageLines';

export interface Paragraph {
  lines: BlockLines;
  flow: TextFlow;
}

interface Step {
  down: number;
  size: number;
  /** The text flows on there. */
  wraps: boolean;
  held: boolean;
}

/** The paragraphs of all lines of a page. */
export function paragraphsOf(lines: readonly FragmentLine[]): Paragraph[] {
  const page = new PageLines(lines);
  const blocks = buildLooseBlocks(lines).map(lines => paragraphOf(lines, page));
  const steps = blocks.map(stepsIn);
  const wrapped = steps.flat().filter(({ wraps }) => wraps);
  /** Paragraphs of a single line follow each other as evenly as lines do, but farther apart than those of one text. */
  const isApart = ({ down, size, wraps, held }: Step) =>
    !held ||
    (!wraps && wrapped.some(step => Math.abs(step.size - size) < 0.05 * size && step.down < down - 0.25 * size));
  return blocks.flatMap((block, index) => {
    const ends = (steps[index] ?? []).flatMap((step, line) => (isApart(step) ? line + 1 : []));
    if (!ends.length) return block;
    return [0, ...ends].map((start, part) => {
      return paragraphOf(block.lines.slice(start, ends[part]) as BlockLines, page);
    });
  });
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
