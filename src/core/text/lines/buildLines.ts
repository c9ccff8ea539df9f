import { dot, moveAlong, type Point, vectorBetween } from '../../geometry/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { sameDirection } from '../fragmentStyle';
import { joinAccent } from '../glyphs/joinAccent';
import type { FragmentStyle, TextCell, TextFragment } from '../pageText';
import { AMOUNT } from './amount';
import { endOfRun, isBlank, lineText, needsSpace, SPACE_GAP, STEP_BACK } from './cells';
import { FROM_RIGHT, isFromRight } from './fromRight';
import { joinStretched } from './stretchedLines';

export interface FragmentLine {
  runs: [TextFragment, ...TextFragment[]];
  /** With the spaces that gaps between the fragments stand for. */
  cells: TextCell[];
  /** Of a line whose cells are in the order in which they are read: as they stand, from the left. See `linesAsRead`. */
  seen?: readonly TextCell[];
  /** It is read from its right end. */
  fromRight?: boolean;
  origin: Point;
  /** Where the pen stands after the last glyph. */
  end: Point;
  /** Of its first fragment, but for the raised number of a footnote. */
  style: FragmentStyle;
}

/** From this share of the font size on, a gap leads to the next cell of a table. One after a space may be justified text. */
export const [CELL_GAP, GAP_AFTER_SPACE] = [0.35, 0.9];
/** Between the parts of an Arabic or Hebrew line. */
const PART_GAP = 0.55;
/** Of smaller letters, as a share of the font size. Footnote marks are raised by 0.36 to 0.46. */
const MOST_RISE = 0.5;
/** Between two elements of a tagged text. */
const TAGGED_GAP = 0.3;
/** What stands before an item of a list belongs to it, and so do dots that lead to the end of a line, with what is there. */
const MARKER = /^\s*(?:\S{1,2}|\w{1,3}[.)]|[\d.]+)[\s\u200b]*$/u;
/** A bill has how many there are before the price of one. Two other numbers may be parts of one, such as « 12 000 ». */
const QUANTITY = /^\s*\d+\s*$/;
const IS_PRICE = String.raw`\d{1,2}(?:[\s.,'’]\d{3})+\s*$|.*(?:[.,]\d{2,3}|[^\d\s.,'’])\s*$`;
const PRICE = new RegExp(String.raw`^\s*(?!0\d)(?=${IS_PRICE})${AMOUNT}\s*$`, 'u');
const [LEADER_BEFORE, LEADER_AFTER] = [/[.…_·]\s?[.…_·]\s*$|…\s*$/u, /^\s*(?:…|[._·]\s?[._·])/u];

/** Those that write their spaces. Others leave gaps of any width. */
export function fontsWithSpaces(fragments: readonly TextFragment[]): ReadonlySet<FontInfo> {
  const fonts = new Set<FontInfo>();
  for (const { cells, style } of fragments)
    if (!fonts.has(style.font) && cells.some(({ text, glyph }) => glyph && text === ' ')) fonts.add(style.font);
  return fonts;
}

/**
 * Joins each fragment to the line before it where it goes on from there, and the words of widely spaced lines. The fragments
 * stay as they are.
 */
export function buildLines(fragments: readonly TextFragment[]): FragmentLine[] {
  const lines: FragmentLine[] = [];
  const spaced = fontsWithSpaces(fragments);
  const ordered = fragmentsInOrder(fragments);
  for (const [index, run] of ordered.entries()) {
    const line = lines.at(-1);
    const end = endOfRun(run);
    if (line && isVowel(run) && sameDirection(line.style, run.style) && isOver(line, run)) {
      line.runs.push(run);
      line.cells.push(...run.cells);
      continue;
    }
    // A line may begin with the vowel of its last letter.
    if (line?.runs.every(isVowel) && isOver(line, run)) {
      const { n } = line.style;
      line.origin = moveAlong(line.origin, n, dot(vectorBetween(line.origin, run.glyphs[0].origin), n));
      line.end = line.origin;
    }
    if (line && isMarkBefore(line, run) && !isMarkBehind(line, lines.at(-2))) {
      const { n } = run.style;
      const down = dot(vectorBetween(line.end, run.glyphs[0].origin), n);
      const [origin, end] = [line.origin, line.end].map(point => moveAlong(point, n, down)) as [Point, Point];
      Object.assign(line, { origin, end, style: run.style });
    }
    const takesRun = (line: FragmentLine) =>
      sameDirection(line.style, run.style) &&
      (joinByAccent(line, run) || joinByPlace(line, run, spaced.has(run.style.font), () => cellFrom(ordered, index)));
    const open = line && (takesRun(line) ? line : joinFromRight(lines));
    if (open && (open === line || takesRun(open))) {
      open.runs.push(run);
      open.end = end;
    } else {
      lines.push({ runs: [run], cells: [...run.cells], origin: run.glyphs[0].origin, end, style: run.style });
    }
  }
  joinFromRight(lines);
  return joinStretched(lines);
}

const NOTE_MARK = /^\s*(?:\d{1,3}|[*†‡]{1,3})\s*$/u;

/** Whether the line is the raised number with which a footnote begins: its text stands lower, and is larger. */
function isMarkBefore({ runs, cells, end, style }: FragmentLine, { glyphs: [{ origin }], style: next }: TextFragment) {
  const { u, n, fs } = next;
  if (runs.length > 1 || style.fs > 0.85 * fs || style.fs < 0.5 * fs || !sameDirection(style, next)) return false;
  const step = vectorBetween(end, origin);
  const [along, down] = [dot(step, u) / fs, -dot(step, n) / fs];
  return along > -0.1 && along < 1.6 && down > 0.15 && down < MOST_RISE && NOTE_MARK.test(lineText(cells));
}

/** It belongs to the text that it stands behind, such as the name of an amount. */
function isMarkBehind({ origin, style }: FragmentLine, before: FragmentLine | undefined) {
  if (!before || !sameDirection(before.style, style)) return false;
  const { u, n, fs } = before.style;
  const step = vectorBetween(before.end, origin);
  return Math.abs(dot(step, u)) < 0.3 * fs && Math.abs(dot(step, n)) < MOST_RISE * fs;
}

/** Puts the last line before the one that it goes on. An amount comes in several parts, which are read from the left. */
function joinFromRight(lines: FragmentLine[]): FragmentLine | undefined {
  const [line, next] = lines.slice(-2);
  if (!line || !next || !sameDirection(line.style, next.style) || !goesOnFromRight(line, next)) return undefined;
  if (vectorGap(next.end, line) > SPACE_GAP * line.style.fs && needsSpace(next.cells, line.cells[0]?.text ?? ''))
    next.cells.push({ text: ' ', run: next.runs.at(-1) as TextFragment });
  line.runs.unshift(...next.runs);
  line.cells.unshift(...next.cells);
  line.origin = next.origin;
  lines.pop();
  return line;
}

/** The vowels of Arabic and Hebrew take no room, and stand above or below their letters. */
const isVowel = ({ glyphs, cells: [{ text }], style: { fs } }: TextFragment) =>
  isFromRight(text) && glyphs.every(({ width }) => Math.abs(width) < 0.01 * fs);

function isOver({ end, style: { u, n, fs } }: FragmentLine, { glyphs: [{ origin }] }: TextFragment) {
  const step = vectorBetween(end, origin);
  return Math.abs(dot(step, u)) < 1.5 * fs && Math.abs(dot(step, n)) < 0.8 * fs;
}

const vectorGap = (end: Point, { origin, style: { u } }: FragmentLine) => dot(vectorBetween(end, origin), u);

/** Office programs draw the parts of Arabic and Hebrew lines as they are read: the next one stands before the others. */
function goesOnFromRight(line: FragmentLine, { cells, end }: FragmentLine) {
  const { n, fs } = line.style;
  const gap = vectorGap(end, line);
  if (!(gap > STEP_BACK * fs && gap < PART_GAP * fs && Math.abs(dot(vectorBetween(end, line.origin), n)) < 0.35 * fs))
    return false;
  return [...cells, ...line.cells].some(({ text }) => isFromRight(text));
}

/**
 * Office programs draw a letter of another font after its line, into the gap that they have left for it. Others draw the
 * beginning of a word after its end.
 */
export function fragmentsInOrder(fragments: readonly TextFragment[]): readonly TextFragment[] {
  let ordered: TextFragment[] | undefined;
  for (const [index, run] of fragments.entries()) {
    const known = ordered ?? fragments;
    let at = index;
    while (at > 0 && isAhead(run, known[at - 1] as TextFragment)) at--;
    const [before, after] = [known[at - 1], known[at]];
    if (at === index || !after || !adjoin(run, after)) continue;
    // One letter by itself may be that of an accent.
    if (run.glyphs.length === 1 && !(before && adjoin(before, run))) continue;
    if (FROM_RIGHT.test(lineText(run.cells))) continue;
    ordered ??= [...fragments];
    ordered.splice(index, 1);
    ordered.splice(at, 0, run);
  }
  return ordered ?? fragments;
}

/** Whether a fragment begins before another one in the same line. */
function isAhead({ glyphs: [glyph], style }: TextFragment, { glyphs: [other], style: { u, n } }: TextFragment) {
  const step = vectorBetween(glyph.origin, other.origin);
  return dot(step, u) > 0 && Math.abs(dot(step, n)) < 0.01 * style.fs;
}

function adjoin(run: TextFragment, { glyphs: [next] }: TextFragment) {
  const step = vectorBetween(endOfRun(run), next.origin);
  return Math.hypot(...step) < SPACE_GAP * run.style.fs;
}

/** The two cells are copies: were the fragments' own changed, the same fragments would give other lines next time. */
function joinByAccent(line: FragmentLine, run: TextFragment) {
  const last = { ...(line.cells.at(-1) as TextCell) };
  const text = joinAccent(last, run.cells[0].text, run.glyphs[0]);
  if (text === null) return false;
  line.cells.splice(-1, 1, last, { ...run.cells[0], text });
  for (const cell of run.cells.slice(1)) line.cells.push(cell);
  return true;
}

/** The text that begins with a fragment and has no gap as wide as between two cells. */
function cellFrom(fragments: readonly TextFragment[], index: number) {
  let text = '';
  for (let at = index; at < fragments.length; at++) {
    const [before, run] = [fragments[at - 1], fragments[at] as TextFragment];
    if (at > index && before) {
      const { u, n, fs } = before.style;
      const step = vectorBetween(endOfRun(before), run.glyphs[0].origin);
      const gap = dot(step, u) / fs;
      if (Math.abs(dot(step, n)) > 0.35 * fs || gap < STEP_BACK || gap > CELL_GAP) break;
      if (gap > SPACE_GAP) text += ' ';
    }
    text += lineText(run.cells);
  }
  return text;
}

function joinByPlace(line: FragmentLine, run: TextFragment, isSpaced: boolean, cell: () => string) {
  const { u, n, fs } = line.style;
  const step = vectorBetween(line.end, run.glyphs[0].origin);
  const along = dot(step, u);
  const ratio = run.style.fs / fs;
  const isOtherSize = Math.abs(run.style.fs - (line.runs.at(-1) as TextFragment).style.fs) > 0.1 * fs;
  const goesOn =
    Math.abs(dot(step, n)) < (isOtherSize ? MOST_RISE : 0.35) * fs && along > STEP_BACK * fs && along < 1.6 * fs;
  // Office programs raise letters of 58 % of the size.
  if (!(goesOn && ratio > 0.55 && ratio < 1.6)) return false;
  const isTaggedApart = run.mcid !== undefined && run.mcid !== line.runs.at(-1)?.mcid;
  const most = needsSpace(line.cells, run.cells[0].text) ? (isTaggedApart ? TAGGED_GAP : CELL_GAP) : GAP_AFTER_SPACE;
  if (isSpaced && along > most * fs && isOtherCell(lineText(line.cells), lineText(run.cells), cell)) return false;

  if (along > SPACE_GAP * fs && needsSpace(line.cells, run.cells[0].text)) {
    line.cells.push({ text: ' ', run: line.runs.at(-1) as TextFragment });
  }
  for (const cell of run.cells) line.cells.push(cell);
  return true;
}

const isOtherCell = (before: string, after: string, cell: () => string) =>
  !isBlank(after.charAt(0)) &&
  (!MARKER.test(before) || (QUANTITY.test(before) && PRICE.test(cell()))) &&
  !LEADER_BEFORE.test(before) &&
  !LEADER_AFTER.test(after);
