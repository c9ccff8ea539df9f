import type { BodyLine } from './decorateLines';

/** What a line takes below its baseline, in text sizes. Word and LibreOffice put all other room above it. */
const BELOW = 0.22;

/** From one baseline to the next in text sizes, as most fonts have it by themselves. */
export const SINGLE = 1.16;

type Line = Pick<BodyLine, 'y' | 'size'>;

export const topOfLine = ({ y, size }: Line, pitch: number) => y + (pitch - BELOW) * size;

export const bottomOfLine = ({ y, size }: Line) => y - BELOW * size;

/** Of a text with several lines, from one to the next. */
export function pitchOf(lines: readonly Line[]): number | undefined {
  const [first, last] = [lines[0], lines.at(-1)];
  return first && last && first.y > last.y ? (first.y - last.y) / (lines.length - 1) / first.size : undefined;
}
