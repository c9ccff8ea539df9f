import type { BodyLine } from '../decorateLines';

/** What a line takes below its baseline, in text sizes. */
const BELOW = 0.22;

/** From one baseline to the next in text sizes, as most fonts have it by themselves. */
export const SINGLE = 1.16;

type Line = Pick<BodyLine, 'y' | 'size'>;

/** Word and LibreOffice put what a line has more than usual below it, and take what it lacks from above. */
export const topOfLine = ({ y, size }: Line, pitch = SINGLE) => y + (Math.min(pitch, SINGLE) - BELOW) * size;

export const bottomOfLine = ({ y, size }: Line, pitch = SINGLE) => y - (BELOW + Math.max(0, pitch - SINGLE)) * size;

/** Of a text with several lines, from one to the next, in sizes as Word has them: in half points. */
export function pitchOf(lines: readonly Line[]): number | undefined {
  const [first, last] = [lines[0], lines.at(-1)];
  if (!first || !last || first.y <= last.y) return undefined;
  return (first.y - last.y) / (lines.length - 1) / (Math.round(first.size * 2) / 2);
}
