// Lines of justified text that are spaced so widely that each word seemed to be a cell of a table.
import { dot, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import type { FragmentLine } from './buildLines';
import { glyphEnd, isBlank, needsSpace } from './cells';
import { firstWordWidth, inkEnd, lineWidth } from './lineWidth';

/** In points: by how much the ends of justified lines differ. */
const FLUSH = 0.7;
/** In lines: how far away one may be that ends in the same place. */
const NEAR = 4;
/** In font sizes: the shortest line that can tell where others end. */
const LEAST_WIDTH = 8;
/** In font sizes: by how much the spaces of a line may differ. */
const ALIKE = 0.12;
/** Spaces that are not stretched stand beside these: « 12 000 € », « Article 5 : ». */
const [FIXED_BEFORE, FIXED_AFTER] = [/[«\d]$/, /^[»:;!?%€\d]/];

/** Joins what stands beside one another where the spaces are alike, and lines near it begin and end in the same places. */
export function joinStretched(lines: FragmentLine[]): FragmentLine[] {
  const joined: FragmentLine[] = [];
  for (let index = 0; index < lines.length; ) {
    let end = index + 1;
    while (end < lines.length && isBeside(lines[end - 1] as FragmentLine, lines[end] as FragmentLine)) end++;
    const parts = lines.slice(index, end) as [FragmentLine, ...FragmentLine[]];
    const near = [...joined.slice(-NEAR), ...lines.slice(end, end + NEAR)];
    if (parts.length > 1 && isStretched(parts, lines[end], near)) joined.push(joinParts(parts));
    else joined.push(...parts);
    index = end;
  }
  return joined;
}

function isBeside({ end, style }: FragmentLine, { origin, style: next }: FragmentLine) {
  const [x, y] = vectorBetween(end, origin);
  const { u, n, fs } = style;
  return (
    Math.abs(x * n[0] + y * n[1]) < 0.1 * fs &&
    x * u[0] + y * u[1] > 0 &&
    Math.abs(next.fs - fs) < 0.1 * fs &&
    sameDirection(style, next)
  );
}

function isStretched(
  parts: readonly [FragmentLine, ...FragmentLine[]],
  next: FragmentLine | undefined,
  near: FragmentLine[],
) {
  const [first] = parts;
  const { u, n, fs } = first.style;
  if (!next || !sameDirection(first.style, next.style)) return false;
  const down = -dot(vectorBetween(first.origin, next.origin), n);
  if (!(down > 0.85 * fs && down < 2.2 * fs && Math.abs(dot(vectorBetween(first.origin, next.origin), u)) < 3 * fs))
    return false;

  const end = dot(inkEnd(parts.at(-1) as FragmentLine), u);
  const endsAlike = (line: FragmentLine) =>
    Math.abs(dot(inkEnd(line), u) - end) < FLUSH &&
    Math.abs(dot(vectorBetween(first.origin, line.origin), u)) < 3 * fs &&
    lineWidth(line) > LEAST_WIDTH * fs &&
    sameDirection(first.style, line.style) &&
    line.cells.some(({ text }) => isBlank(text));
  if (!near.some(endsAlike)) return false;

  const spaces = spacesIn(parts);
  const widest = Math.max(...spaces.map(({ width }) => width));
  if (spaces.some(({ width, isFixed }) => width < widest - ALIKE * fs && !isFixed)) return false;
  // Else the next word would stand in this line.
  const free = spaces.reduce((sum, { width }) => sum + width - 0.25 * fs, 0);
  return free < 0.25 * fs + firstWordWidth(next);
}

/** Between words, as they are seen. */
function spacesIn(parts: readonly FragmentLine[]) {
  const spaces: { width: number; isFixed: boolean }[] = [];
  let word = '';
  let end: FragmentLine['end'] | undefined;
  for (const { cells, style } of parts) {
    let isParted = true;
    for (const { text, glyph, run } of cells) {
      if (text !== '' && isBlank(text)) isParted = true;
      if (!glyph || (text !== '' && isBlank(text))) continue;
      if (isParted && end) {
        const width = dot(vectorBetween(end, glyph.origin), style.u);
        spaces.push({ width, isFixed: FIXED_BEFORE.test(word) || FIXED_AFTER.test(text) });
      }
      if (isParted) word = '';
      word += text;
      isParted = false;
      end = glyphEnd(glyph, run.style);
    }
  }
  return spaces;
}

function joinParts(parts: readonly [FragmentLine, ...FragmentLine[]]): FragmentLine {
  const [first, ...others] = parts;
  const line = { ...first, runs: [...first.runs], cells: [...first.cells] } as FragmentLine;
  for (const { runs, cells, end } of others) {
    if (needsSpace(line.cells, cells[0]?.text ?? ''))
      line.cells.push({ text: ' ', run: line.runs.at(-1) as FragmentLine['runs'][0] });
    for (const cell of cells) line.cells.push(cell);
    line.runs.push(...runs);
    line.end = end;
  }
  return line;
}
