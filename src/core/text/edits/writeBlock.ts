import { dot, type Point } from '../../document/geometry';
import { penOf } from './pen';
import type { BlockPlan } from './planBlock';
import { type FontWriter, type PlacedMark, writeMarks } from './writeMarks';

/** The operations that draw what an edit writes anew. */
export function writeBlock(plan: BlockPlan, fonts: FontWriter): string {
  const lines = [...plan.composed.map(line => composedMarks(plan, line)), ...plan.moved.map(movedMarks)];
  return lines.map(marks => writeMarks(marks, plan.style, fonts)).join('\n');
}

/** Along and across the lines of a block, as a point of the page. */
export const pointIn = ({ style: { u, n }, offset }: BlockPlan, along: number, across: number): Point => [
  u[0] * along + n[0] * across + offset[0],
  u[1] * along + n[1] * across + offset[1],
];

const composedMarks = (plan: BlockPlan, { letters, across }: BlockPlan['composed'][number]): PlacedMark[] =>
  letters.flatMap(({ letter, along }) =>
    letter.marks.map(mark => ({
      ...mark,
      at: pointIn(plan, along + mark.along, across + mark.above),
      run: letter.run,
    })),
  );

/** Glyph for glyph as they stood. */
const movedMarks = ({ line, by }: BlockPlan['moved'][number]): PlacedMark[] =>
  line.runs.flatMap(run => {
    const pen = penOf(run.style);
    return run.glyphs.map(({ origin, code, width }) => ({
      along: dot(origin, run.style.u),
      above: 0,
      at: [origin[0] + by[0], origin[1] + by[1]] as const,
      pen,
      shown: run.style.font.codeBytes([code]),
      advance: width + pen.tc * pen.th * pen.sx,
      run,
    }));
  });
