import { dot, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../../text/fragmentStyle';
import type { FragmentLine } from '../../text/lines/buildLines';
import { lineText } from '../../text/lines/cells';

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

const MARK = /^(?:\d{1,3}|[*†‡§]{1,3})\s?$/;

/** The raised mark of a note is read as a line of its own where the note goes on lower, in larger letters: they are one. */
export function withNoteMarks(lines: readonly FragmentLine[]): FragmentLine[] {
  const joined: FragmentLine[] = [];
  for (const line of lines) {
    const mark = joined.at(-1);
    if (mark && isMarkOf(mark, line))
      joined.splice(-1, 1, {
        ...line,
        runs: [...mark.runs, ...line.runs],
        cells: [...mark.cells, ...line.cells],
        origin: mark.origin,
      });
    else joined.push(line);
  }
  return joined;
}

function isMarkOf(mark: FragmentLine, { style, origin }: FragmentLine) {
  if (mark.style.fs > 0.8 * style.fs || !sameDirection(mark.style, style) || !MARK.test(lineText(mark.cells)))
    return false;
  const step = vectorBetween(mark.end, origin);
  const [along, down] = [dot(step, style.u), -dot(step, style.n)];
  return Math.abs(along) < style.fs && down > 0.1 * style.fs && down < 0.6 * style.fs;
}
