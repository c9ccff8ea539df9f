import { dot } from '../../geometry/geometry';
import { sameDirection } from '../../text/fragmentStyle';
import type { FragmentLine } from '../../text/lines/buildLines';

/** As a share of the font size: less than that apart, two lines stand beside each other. */
const BELOW = 0.5;

/**
 * The lines of a page, in the order of its content but for those that go back to a gap further up. A corrected paragraph
 * is written after all others: it is read where it stands. What stands beside other text, as a column does, stays.
 */
export function linesInPlace(lines: readonly FragmentLine[]): FragmentLine[] {
  const ordered: FragmentLine[] = [];
  for (const line of lines) {
    const last = ordered.at(-1);
    const at = last && isAbove(line, last) ? gapFor(line, ordered) : -1;
    if (at < 0) ordered.push(line);
    else ordered.splice(at, 0, line);
  }
  return ordered;
}

/** Before which line it belongs: below the one before that, if any, and in the same column as both. */
const gapFor = (line: FragmentLine, lines: readonly FragmentLine[]) =>
  lines.findIndex((next, at) => {
    const before = lines[at - 1];
    return (
      isAbove(line, next) &&
      sharesColumn(line, next) &&
      (!before || (isAbove(before, line) && sharesColumn(before, line)))
    );
  });

function isAbove(line: FragmentLine, other: FragmentLine) {
  const { n, fs } = line.style;
  return sameDirection(line.style, other.style) && dot(line.origin, n) - dot(other.origin, n) > BELOW * fs;
}

function sharesColumn(line: FragmentLine, other: FragmentLine) {
  const { u } = line.style;
  return dot(line.origin, u) < dot(other.end, u) && dot(other.origin, u) < dot(line.end, u);
}
