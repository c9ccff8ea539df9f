import { beginsAnew } from '../lines/pageLines';
import type { ScanEdit } from './erasedAreas';

/** Letters are measured with a font that only resembles the printed one, and a wider letter moves no word. */
const SLACK = 1.05;

/**
 * A running text that was read from a picture, with what no longer fits in a line moved to the next one. A space and a
 * line feed change places for it: every letter keeps its rank. The lines of an address stay as they are.
 */
export function wrapScan({ text, original, scan }: ScanEdit, measure: (text: string) => number): string {
  const printed = original.split('\n');
  const widths = scan.lines.map(({ width }) => width);
  const natural = printed.reduce((sum, line) => sum + measure(line), 0);
  const stretch = widths.reduce((sum, width) => sum + width, 0) / natural;
  const room = Math.max(...widths);
  const widthOf = (line: string) => measure(line.trimEnd()) * stretch;
  /** The next line begins where it does because its first word had no room. */
  function runsOn(rank: number) {
    const [line, next] = [printed[rank], printed[rank + 1]];
    if (line === undefined || next === undefined || beginsAnew(next)) return false;
    return widthOf(`${line} ${next.split(' ')[0]}`) > room;
  }
  if (scan.align !== 'left' || !(stretch > 0 && stretch < Infinity) || !printed.some((_, rank) => runsOn(rank)))
    return text;

  const lines = text.split('\n');
  for (let rank = 0; rank < lines.length; rank++) {
    const line = lines[rank] as string;
    if (line === printed[rank] || widthOf(line) <= room * SLACK) continue;
    let end = line.trimEnd().lastIndexOf(' ');
    while (end > 0 && widthOf(line.slice(0, end)) > room * SLACK) end = line.lastIndexOf(' ', end - 1);
    if (end <= 0) continue;
    const rest = line.slice(end + 1);
    lines[rank] = line.slice(0, end);
    const next = lines[rank + 1];
    if (next !== undefined && (runsOn(rank) || rank >= printed.length - 1)) lines[rank + 1] = `${rest} ${next}`;
    else lines.splice(rank + 1, 0, rest);
  }
  return lines.join('\n');
}
