import { dot, type Point, type Rect } from '../../geometry/geometry';
import { isMoveOnlyStyle } from '../../textStyle/editStyle';
import type { DrawnLine } from '../drawnLines';
import type { BlockLines } from '../lines/buildBlocks';
import { buildLines, type FragmentLine } from '../lines/buildLines';
import { columnPlan } from '../lines/columnPlan';
import { isFromRight } from '../lines/fromRight';
import { PageLines } from '../lines/pageLines';
import { sideOfText } from '../lines/readingOrder';
import { otherSide } from '../lines/textBlocks';
import type { FragmentStyle, PageText, TextFragment } from '../pageText';
import { changeLines, type WantedParagraph } from './changeLines';
import type { DocumentFonts } from './letters/documentFonts';
import { type OldBlock, readBlock } from './letters/oldBlock';
import type { OwnFonts } from './letters/ownFonts';
import { type ComposedLine, Composer, type Frame } from './lines/composer';
import { fitLeader } from './lines/leaders';
import { lineAsSeen } from './lines/lineAsSeen';
import { OldLines } from './oldLines';
import type { TextEdit } from './textEdit';
import { type PrintedUnderline, type Underlined, underlinesOf } from './writing/printedUnderlines';

/** A line that is written anew; `across` is its baseline. */
export interface NewLine extends ComposedLine {
  across: number;
  /** Whose place in the content it takes. */
  after: TextFragment;
  /** Of which paragraph it is that was typed below all others, from 1. */
  added?: number;
}

/** A line that stays as it is, moved. */
export interface MovedLine {
  line: FragmentLine;
  by: Point;
  underlines: readonly PrintedUnderline[];
}

/** A line whose text stays as it is, wherever it stands then. */
export interface KeptLine {
  line: FragmentLine;
  /** Where it begins in the new text. */
  at: number;
  /** How far it moves down within the block. */
  down: number;
}

/** What an edit does to its block. Lines that are neither moved nor composed stay untouched. */
export interface BlockPlan {
  style: FragmentStyle;
  edit: TextEdit;
  /** Fragments that leave their place. */
  gone: TextFragment[];
  moved: MovedLine[];
  composed: NewLine[];
  kept: KeptLine[];
  /** Lines that the page draws under its letters or through them, and those that go. */
  underlined: Underlined;
  erased: DrawnLine[];
  /** How far the block moves, the composed lines too. */
  offset: Point;
}

export interface Surroundings {
  text: PageText;
  fonts: OwnFonts;
  newFonts: DocumentFonts;
  /** What the reader sees of the page. */
  pageBox: Rect;
}

/** Along and across the lines of a block, as a point of the page. */
export const pointIn = ({ style: { u, n }, offset }: BlockPlan, along: number, across: number): Point => [
  u[0] * along + n[0] * across + offset[0],
  u[1] * along + n[1] * across + offset[1],
];

/** How far the letters of the block reach above its baselines, and below them, which is negative. */
export const ascentOf = ({ style: { font, fs } }: BlockPlan) => (font.ascent / 1000) * fs;
export const descentOf = ({ style: { font, fs } }: BlockPlan) => (font.descent / 1000) * fs;

/** Only lines that change are written anew: those above stay, and those below move if there are more or fewer lines. */
export async function planBlock(lines: BlockLines, edit: TextEdit, around: Surroundings): Promise<BlockPlan> {
  const page = new PageLines(buildLines(around.text.runs));
  const block = readBlock(lines, page);
  const { n } = block.style;
  const drop = Math.max(0, edit.style?.spaceBefore ?? 0) + (edit.style?.pushed ?? 0);
  const plan: BlockPlan = {
    style: block.style,
    edit,
    underlined: underlinesOf(block, around.text),
    offset: [edit.offset[0] - n[0] * drop, edit.offset[1] - n[1] * drop],
    gone: [],
    moved: [],
    composed: [],
    kept: [],
    erased: [],
  };
  const old = new OldLines(plan, block);
  const wanted = wantedOf(block, edit);
  const { isRelaid } = wanted;
  if (edit.text === '') {
    old.leave(0, lines.length);
    return plan;
  }
  if (edit.text === block.flow.text && !isRelaid && !edit.charStyles?.length) {
    old.move(0, lines.length, 0);
    return plan;
  }

  const changed = await changeLines(block, edit, wanted, around, page);
  const { first, end, kept, spacing, columns, lower } = changed;
  old.move(0, first, 0);
  old.leave(first, end);
  plan.composed = changed.rows.map(withWholeLeader).map((line, row) => {
    const place = lines[Math.min(first + row, lines.length - 1)] as FragmentLine;
    const from = isRelaid ? lines[0] : place;
    const down = isRelaid ? row : Math.max(0, first + row - lines.length + 1);
    const across = dot(from.origin, n) - down * spacing - (lower[row] as number);
    return { ...line, across, after: place.runs[0] };
  });
  if (kept === lines.length) markAdded(plan.composed);
  const later = edit.text.length - block.flow.text.length;
  old.keep(end, kept, 0, later);
  old.move(kept, lines.length, changed.shift * spacing + (lower.at(-1) as number), later);
  if (columns.count > 1) intoColumns(plan.composed, columns, spacing);
  if (lines[0].seen || isFromRight(edit.text))
    plan.composed = linesAsSeen(plan.composed, block, edit, wanted, changed.align);
  // Lines that flow into them, but stand far away in the content, would be read as a paragraph of their own.
  if (plan.composed.length) old.writeAnew(...changed.flowing);
  return plan;
}

/** The last lines, as far as they have no letter of the old text. */
function markAdded(lines: NewLine[]) {
  const first = lines.findLastIndex(({ letters }) => letters.some(({ letter }) => letter.old)) + 1;
  let added = 0;
  for (const [index, line] of lines.entries()) {
    if (!first || index < first) continue;
    if (lines[index - 1]?.hard) added++;
    if (added) line.added = added;
  }
}

function wantedOf({ lines }: OldBlock, edit: TextEdit): WantedParagraph {
  const fromRight = !!lines[0].fromRight;
  const asked = isMoveOnlyStyle(edit.style) ? undefined : edit.style;
  const style = asked?.align && fromRight ? { ...asked, align: otherSide(asked.align) } : asked;
  const side = sideOfText(edit.text, fromRight ? 'right' : 'left');
  const isTurned = fromRight !== (side === 'right');
  return { style, side, isTurned, isRelaid: style !== undefined || edit.width !== undefined || isTurned };
}

/** Lines that hold Arabic or Hebrew, or did. */
function linesAsSeen(
  composed: readonly NewLine[],
  { lines, lefts, rights }: OldBlock,
  { width }: TextEdit,
  { style, side, isTurned }: WantedParagraph,
  align: Frame['align'],
): NewLine[] {
  const fromRight = !!lines[0].fromRight;
  // A frame that is made wider grows to the right, whatever stands in it.
  const wider = width === undefined ? 0 : width - Math.max(...rights) + Math.min(...lefts);
  const leftOf = (line: ComposedLine) => (fromRight ? wider - line.end : line.start);
  const endOf = (line: ComposedLine) => leftOf(line) + line.end - line.start;
  const oldEnds = [...lefts, ...rights].map(end => (fromRight ? -end : end));
  const ends = [...composed.flatMap(line => [leftOf(line), endOf(line)]), ...(lines.length > 1 ? oldEnds : [])];
  const sum = Math.min(...ends) + Math.max(...ends);
  const changesSides = isTurned && (align === 'justify' || (align === 'left' && !style?.align));
  return composed.map(line => lineAsSeen(line, side, changesSides ? sum - endOf(line) : leftOf(line)));
}

/** A line with a leader that was shortened while the text was broken into lines. */
function withWholeLeader(line: ComposedLine): ComposedLine {
  const letters = fitLeader(line.letters, true);
  if (letters.every((letter, index) => letter === line.letters[index]?.letter)) return line;
  const frame: Frame = {
    align: 'left',
    left: () => line.start,
    right: Infinity,
    tabBase: line.start,
    tabInterval: Infinity,
  };
  const { letters: placed, end } = new Composer(letters, frame).line(0, 0);
  return { ...line, letters: placed, end };
}

function intoColumns(lines: NewLine[], { count, step }: { count: number; step: number }, spacing: number) {
  const breaks = lines.flatMap((line, index) => (line.columnBreak ? index : []));
  const top = lines[0]?.across ?? 0;
  for (const [index, { column, row }] of columnPlan(lines.length, breaks, count).entries()) {
    const line = lines[index] as NewLine;
    line.across = top - row * spacing;
    line.start += column * step;
    line.end += column * step;
    for (const letter of line.letters) letter.along += column * step;
  }
}
