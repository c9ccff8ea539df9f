// Lines of justified text that are spaced so widely that each word seemed to be a cell of a table.
import { dot, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import type { TextCell, TextFragment } from '../pageText';
import type { FragmentLine } from './buildLines';
import { glyphEnd, isBlank, lineText, needsSpace } from './cells';
import { inkEnd, lineWidth } from './lineWidth';

type Parts = [FragmentLine, ...FragmentLine[]];

interface Word {
  text: string;
  from: number;
  to: number;
}

/** In points: by how much the ends of justified lines differ. */
const FLUSH = 0.7;
/** How many lines before and after one tell where it should end, and how wide they are at least, in font sizes. */
const [NEIGHBOURS, LEAST_WIDTH] = [4, 8];
/** In font sizes: by how much the spaces of a line may differ, and the usual space of a wide font. */
const [ALIKE, SPACE] = [0.12, 0.35];
/** Spaces keep their width before these, and after the others: « 12 000 € », « Article 5 : ». */
const [KEPT_BEFORE, KEPT_AFTER] = [/^[»:;!?%€\d]/, /[«\d]$/];
/** The one after a word. */
const isKept = (words: readonly Word[], index: number) =>
  KEPT_AFTER.test(words[index]?.text ?? '') || KEPT_BEFORE.test(words[index + 1]?.text ?? '');

/** Joins what stands beside one another where the spaces are alike, and lines nearby begin and end in the same places. */
export function joinStretched(lines: FragmentLine[]): FragmentLine[] {
  const joined: FragmentLine[] = [];
  for (let index = 0; index < lines.length; ) {
    let end = index + 1;
    while (end < lines.length && isBeside(lines[end - 1] as FragmentLine, lines[end] as FragmentLine)) end++;
    const parts = lines.slice(index, end) as Parts;
    if (parts.length > 1 && isStretched(parts, joined.slice(-NEIGHBOURS), lines.slice(end, end + NEIGHBOURS))) {
      joined.push(joinParts(parts));
    } else for (const line of parts) joined.push(line);
    index = end;
  }
  return joined;
}

function isBeside({ end, style }: FragmentLine, { origin, style: next }: FragmentLine) {
  const step = vectorBetween(end, origin);
  return (
    Math.abs(dot(step, style.n)) < 0.1 * style.fs &&
    dot(step, style.u) > 0 &&
    Math.abs(next.fs - style.fs) < 0.1 * style.fs &&
    sameDirection(style, next)
  );
}

function isStretched(parts: Parts, before: readonly FragmentLine[], after: readonly FragmentLine[]) {
  const [{ origin, style, cells }] = parts;
  if (cells.every(({ text }) => isBlank(text))) return false;
  const { u, n, fs } = style;
  const end = dot(inkEnd(parts.at(-1) as FragmentLine), u);
  const beginsAlike = (line: FragmentLine) =>
    sameDirection(style, line.style) && Math.abs(dot(vectorBetween(origin, line.origin), u)) < 3 * fs;
  const endsAlike = (line: FragmentLine) =>
    beginsAlike(line) &&
    Math.abs(dot(inkEnd(line), u) - end) < FLUSH &&
    lineWidth(line) > LEAST_WIDTH * fs &&
    line.cells.some(({ text }) => isBlank(text));
  if (![...before, ...after].some(endsAlike)) return false;

  const words = wordsIn(parts);
  const spaces = words.slice(1).map((word, index) => word.from - (words[index] as Word).to);
  const widest = Math.max(...spaces);
  // Spaces that keep their width tell nothing: « 2 Ariane 8,1 » may be a row of a table.
  const others = spaces.filter((_, index) => !isKept(words, index));
  if (!others.length || others.some(width => width < widest - ALIKE * fs)) return false;

  const isNext = (down: number) => down > 0.85 * fs && down < 2.2 * fs;
  const down = (line: FragmentLine) => -dot(vectorBetween(origin, line.origin), n);
  const [above, below] = [before.at(-1), after[0]];
  if (below && beginsAlike(below) && isNext(down(below))) {
    // A single space is like itself: « Jeudi fermé » above « Vendredi ouvert » are rows.
    if (spaces.length === 1 && [cells, below.cells].every(beginsWithCapital)) return false;
    // Its first word had no room here.
    const free = spaces.reduce((sum, width) => sum + width - SPACE * fs, 0);
    const next = wordsIn([below]);
    const last = next.findIndex((_, index) => !isKept(next, index));
    return free < SPACE * fs + (next[last]?.to ?? 0) - (next[0]?.from ?? 0);
  }
  // The last line of a column.
  return spaces.length > 1 && !!above && endsAlike(above) && isNext(-down(above));
}

const beginsWithCapital = (cells: readonly TextCell[]) => /^\s*\p{Lu}/u.test(lineText(cells));

/** Where they begin and end along the lines. */
function wordsIn(lines: readonly FragmentLine[]): Word[] {
  const words: Word[] = [];
  for (const { cells, style } of lines) {
    let word: Word | undefined;
    for (const { text, glyph, run } of cells) {
      if (text !== '' && isBlank(text)) word = undefined;
      else if (glyph) {
        const from = dot(glyph.origin, style.u);
        if (!word) {
          word = { text: '', from, to: from };
          words.push(word);
        }
        word.text += text;
        word.to = dot(glyphEnd(glyph, run.style), style.u);
      }
    }
  }
  return words;
}

function joinParts([first, ...others]: Parts): FragmentLine {
  const line: FragmentLine = { ...first, runs: [...first.runs], cells: [...first.cells] };
  for (const { runs, cells, end } of others) {
    const run = line.runs.at(-1) as TextFragment;
    if (needsSpace(line.cells, (cells[0] as TextCell).text)) line.cells.push({ text: ' ', run });
    for (const cell of cells) line.cells.push(cell);
    line.runs.push(...runs);
    line.end = end;
  }
  return line;
}
