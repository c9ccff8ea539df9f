import { heaviest } from '../../../shared/heaviest';
import { dot, moveAlong, type Point, vectorBetween } from '../../geometry/geometry';
import { sameDirection } from '../../text/fragmentStyle';
import { joinLines } from '../../text/lines/buildBlocks';
import type { ShownText } from './shownText';

interface Line {
  texts: ShownText[];
  origin: Point;
  end: Point;
  style: ShownText['style'];
  look: string;
}

/** In font sizes: how far a text may begin before and after the end of the one before it in its line. */
const [STEP_BACK, GAP] = [1, 1.6];
/** How high smaller letters stand that belong to it. */
const RAISED = 0.6;

/** The paragraph of each text that shows something. They come in the order of the content. */
export function paragraphsOf(texts: readonly ShownText[]): Map<ShownText, number> {
  const lines: Line[] = [];
  for (const text of texts) {
    const line = lines.at(-1);
    if (line && goesOn(line, text)) {
      line.texts.push(text);
      line.end = text.end;
      // The line began with the raised number of a note.
      if (text.style.fs > 1.1 * line.style.fs) {
        const rise = dot(vectorBetween(line.origin, text.origin), text.style.n);
        Object.assign(line, { origin: moveAlong(line.origin, text.style.n, rise), style: text.style });
      }
    } else lines.push({ texts: [text], origin: text.origin, end: text.end, style: text.style, look: '' });
  }
  for (const [rank, line] of lines.entries()) {
    const before = lines[rank - 1];
    line.look = before && areMeasuredAlike(before, line) ? before.look : lookOf(line);
  }
  const numbers = new Map<ShownText, number>();
  let number = 0;
  let before: Line | undefined;
  for (const block of joinLines(lines, ({ look }) => look)) {
    const begins = beginningsIn(block);
    for (const [rank, line] of block.entries()) {
      if (before && (rank > 0 ? begins[rank] : !isAlignedUnder(before, line))) number++;
      for (const text of line.texts) numbers.set(text, number);
      before = line;
    }
  }
  return numbers;
}

/** In font sizes: how close the lines of a title stand, and how far their middles or their ends may lie apart. */
const [CLOSE, ASIDE] = [1.6, 0.5];

/** Lines that are centred, as those of titles are, or flush right begin anywhere. */
function isAlignedUnder(before: Line, line: Line) {
  const { u, n, fs } = before.style;
  const begins = vectorBetween(before.origin, line.origin);
  const down = -dot(begins, n);
  if (down < 0.85 * fs || down > CLOSE * fs || !sameDirection(before.style, line.style)) return false;
  const right = dot(vectorBetween(before.end, line.end), u);
  const middle = (dot(begins, u) + right) / 2;
  return Math.min(Math.abs(right), Math.abs(middle)) < ASIDE * fs && before.look === line.look;
}

/** In font sizes: by how much the first line of a paragraph is indented, and by how much its last one falls short. */
const [INDENT, SHORT] = [0.8, 3];

/** In which lines of one type and distance a paragraph begins. */
function beginningsIn(block: readonly Line[]): boolean[] {
  const { u, fs } = (block[0] as Line).style;
  const lefts = block.map(line => dot(line.origin, u));
  const rights = block.map(line => dot(line.end, u));
  const left = lefts.reduce((least, from) => Math.min(least, from));
  const right = rights.reduce((most, to) => Math.max(most, to));
  const isIndented = lefts.map(from => from > left + INDENT * fs);
  const isFull = rights.map(to => to > right - fs);
  // Where most lines are as long, one that isn't ends something. In a poem none is.
  const isMost = (lines: readonly boolean[]) => lines.filter(Boolean).length * 2 > block.length;
  const isJustified = isMost(isFull) && !isMost(isIndented);
  return block.map((_, rank) => {
    if (endsEntry(block[rank - 1]) || isToFill(block[rank])) return true;
    const isFirst = !!isIndented[rank] && !isIndented[rank - 1] && !isIndented[rank + 1];
    const isShort = (rights[rank - 1] ?? right) < right - SHORT * fs;
    return isJustified && (isFirst || isShort) && !SMALL_WORD.test(headOf(block[rank]));
  });
}

/** Whether a text begins with a line to write on. */
const isToFill = (line: Line | undefined) => !!line?.texts[0]?.isLeader && line.texts[0].chars === 0;
/** Dots lead to the page of an entry. */
const endsEntry = (line: Line | undefined) => !isToFill(line) && !!line?.texts.some(text => text.isLeader);

/** With it no paragraph begins. What follows "a." and "b)" does. */
const SMALL_WORD = /^\p{Ll}[\p{L}\s’']/u;
const headOf = (line: Line | undefined) =>
  (line?.texts ?? [])
    .slice(0, 2)
    .map(text => text.head)
    .join('');

function goesOn({ origin, end, style }: Line, text: ShownText) {
  const fs = Math.max(style.fs, text.style.fs);
  const ratio = Math.min(style.fs, text.style.fs) / fs;
  const along = dot(vectorBetween(end, text.origin), style.u);
  const across = Math.abs(dot(vectorBetween(origin, text.origin), style.n));
  // Office programs raise letters of 58 % of the size.
  const isLevel = across < (ratio < 0.9 ? RAISED : 0.35) * fs && ratio > 0.55;
  return isLevel && along > -STEP_BACK * fs && along < GAP * fs && sameDirection(style, text.style);
}

/** Each line of a scan is measured by itself: those of one paragraph differ a little in size. */
function areMeasuredAlike(before: Line, { texts, style }: Line) {
  const areRecognised = [...before.texts, ...texts].every(text => text.isInvisible);
  return areRecognised && Math.abs(before.style.fs - style.fs) < 0.15 * style.fs;
}

/** The look of most letters of a line. */
const lookOf = ({ texts }: Line) => heaviest(texts.map(({ look, chars }) => [look, chars])) ?? '';
