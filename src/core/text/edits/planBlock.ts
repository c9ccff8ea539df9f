import { dot, type Point, type Rect } from '../../geometry/geometry';
import { isMoveOnlyStyle } from '../../textStyle/editStyle';
import type { BlockLines } from '../lines/buildBlocks';
import { buildLines, type FragmentLine } from '../lines/buildLines';
import { isBlank } from '../lines/cells';
import { columnPlan } from '../lines/columnPlan';
import type { TextFlow } from '../lines/flow';
import { isFromRight } from '../lines/fromRight';
import { PageLines } from '../lines/pageLines';
import { sideOfText } from '../lines/readingOrder';
import { otherSide } from '../lines/textBlocks';
import type { FragmentStyle, PageText, TextFragment } from '../pageText';
import type { DocumentFonts } from './letters/documentFonts';
import { type EditedLetter, keptLetter, lettersOfEdit } from './letters/newLetters';
import { flowingLines, type OldBlock, partOfBlock, readBlock } from './letters/oldBlock';
import type { OwnFonts } from './letters/ownFonts';
import { compareTexts, type TextChange } from './letters/textChange';
import { type ComposedLine, Composer, type Frame, type Hyphens } from './lines/composer';
import { layoutOf } from './lines/layout';
import { fitLeader, hasLeader } from './lines/leaders';
import { lineAsSeen } from './lines/lineAsSeen';
import { neighboursOf } from './lines/neighbours';
import { roomOf } from './lines/room';
import { setLines } from './lines/setLines';
import type { TextEdit } from './textEdit';
import type { DrawnLine } from './writing/drawnLines';
import { type PrintedUnderline, type Underlined, underlinesOf } from './writing/printedUnderlines';

/** A line that is written anew; `across` is its baseline. */
export interface NewLine extends ComposedLine {
  across: number;
  /** Whose place in the content it takes. */
  after: TextFragment;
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
  const { style, flow, lefts } = block;
  const { n } = style;
  const drop = Math.max(0, edit.style?.spaceBefore ?? 0) + (edit.style?.pushed ?? 0);
  const offset: Point = [edit.offset[0] - n[0] * drop, edit.offset[1] - n[1] * drop];
  const underlined = underlinesOf(block, around.text);
  const plan: BlockPlan = {
    style,
    edit,
    underlined,
    offset,
    gone: [],
    moved: [],
    composed: [],
    kept: [],
    erased: [],
  };
  const underlinesIn = (index: number) =>
    new Set((block.letters[index] ?? []).flatMap(letter => underlined.get(letter) ?? []));
  function leave(from: number, to = lines.length) {
    plan.gone.push(...lines.slice(from, to).flatMap(line => line.runs));
    for (let index = from; index < to; index++)
      plan.erased.push(...Array.from(underlinesIn(index), ({ drawn }) => drawn));
  }
  const keep = (from: number, to: number, down: number, later = 0) =>
    plan.kept.push(
      ...lines
        .slice(from, to)
        .map((line, index) => ({ line, at: (flow.starts[from + index] as number) + later, down })),
    );
  function move(from: number, to: number, down: number, later = 0) {
    keep(from, to, down, later);
    const by: Point = [offset[0] - n[0] * down, offset[1] - n[1] * down];
    if (Math.hypot(...by) < 0.0001) return;
    leave(from, to);
    plan.moved.push(
      ...lines.slice(from, to).map((line, index) => ({ line, by, underlines: [...underlinesIn(from + index)] })),
    );
  }

  const fromRight = !!lines[0].fromRight;
  const asked = isMoveOnlyStyle(edit.style) ? undefined : edit.style;
  const paragraph = asked?.align && fromRight ? { ...asked, align: otherSide(asked.align) } : asked;
  const ranges = edit.charStyles ?? [];
  const side = sideOfText(edit.text, fromRight ? 'right' : 'left');
  const isTurned = fromRight !== (side === 'right');
  const isRelaid = paragraph !== undefined || edit.width !== undefined || isTurned;
  if (edit.text === '') {
    leave(0);
    return plan;
  }
  if (edit.text === flow.text && !isRelaid && !ranges.length) {
    move(0, lines.length, 0);
    return plan;
  }

  const change = compareTexts(flow.text, edit.text);
  const changed = Math.min(change.from, ...ranges.map(range => range.start));
  // Spaces typed where a line begins hang at the end of the one before it.
  const hangs = /[^\S\n]/.test(edit.text.charAt(changed)) && flow.text.charAt(changed - 1) !== '\n';
  const lineOfChange = flow.starts.findLastIndex(start => start < changed || (start === changed && !hangs));
  const first = isRelaid ? 0 : Math.max(0, lineOfChange);
  const written = await lettersOfEdit(block, { ...edit, style: paragraph }, change, around.fonts, around.newFonts);
  const changedUpTo = Math.max(0, ...ranges.map(range => range.end));
  const lastChange = Math.max(change.to, change.oldPlace(changedUpTo) ?? 0);
  const { from, to } = isRelaid ? { from: 0, to: lines.length } : flowingLines(block, [changed, lastChange], page);
  const part = withoutTail(partOfBlock(block, from, to));
  const room = roomOf(around.text, part.lines, lines, style, around.pageBox);
  if (edit.pushes) room.below = Infinity;
  // Such lines all end at one place, but they are read from the left.
  const line = flow.text.slice(flow.starts[first], flow.starts[first + 1]);
  if (!isRelaid && hasLeader(line) && (line.endsWith('\n') || first === lines.length - 1)) {
    part.info = { ...part.info, align: 'left' };
    room.align = 'left';
  }
  const isAdded = (letter: EditedLetter | undefined) =>
    letter?.text === '\n' && change.oldPlace(letter.at) === undefined;
  const beginsAdded = (letter: EditedLetter, index: number) => !isBlank(letter.text) && isAdded(written[index - 1]);
  const neighbours = neighboursOf(block, around.text, written.find(beginsAdded));
  if (lines.length === 1 && neighbours.spacing) part.info = { ...part.info, lineSpacing: neighbours.spacing };
  const setting = { room, style: paragraph, width: edit.width, neighbours, isAdded, pushes: edit.pushes };
  const { frame, spacing, columns } = layoutOf(part, first - from, setting);
  const start = written.findIndex(letter => letter.at >= (flow.starts[first] as number));
  const changedText = {
    lines,
    first,
    letters: isRelaid ? written : withLeaders(written, start, frame),
    start,
    hyphens: hyphensOf(block, change),
    oldStarts: isRelaid ? new Map<number, number>() : linesBelow(flow, first, change, changedUpTo),
    isRelaid,
  };
  const { rows, end, kept, shift } = setLines(changedText, {
    frame,
    wideFrame: () => layoutOf(part, first - from, { ...setting, isWide: true }).frame,
    room,
    spacing,
    fontSize: style.fs,
    isOne: part.lines.length === 1,
  });

  const isAfterAdded = (row: number) => isAdded(changedText.letters[(rows[row - 1]?.next ?? 0) - 1]);
  // A paragraph that is added stands as far from the one before as others do, where what is below makes room.
  const makesRoom = edit.pushes && columns.count === 1 && rows.some((_, row) => isAfterAdded(row + 1));
  const apart = Math.max(0, ((makesRoom && neighbours.step()) || 0) - part.info.lineSpacing);
  let added = 0;

  move(0, first, 0);
  leave(first, end);
  plan.composed = rows.map(withWholeLeader).map((line, row) => {
    if (isAfterAdded(row)) added += apart;
    const place = lines[Math.min(first + row, lines.length - 1)] as FragmentLine;
    const from = isRelaid ? lines[0] : place;
    const down = isRelaid ? row : Math.max(0, first + row - lines.length + 1);
    return { ...line, across: dot(from.origin, n) - down * spacing - added, after: place.runs[0] };
  });
  const later = edit.text.length - flow.text.length;
  keep(end, kept, 0, later);
  if (isAfterAdded(rows.length)) added += apart;
  move(kept, lines.length, shift * spacing + added, later);
  if (columns.count > 1) intoColumns(plan.composed, columns, spacing);
  // A frame that is made wider grows to the right, whatever stands in it.
  const wider = edit.width === undefined ? 0 : edit.width - Math.max(...block.rights) + Math.min(...lefts);
  if (lines[0].seen || isFromRight(edit.text)) {
    const leftOf = (line: ComposedLine) => (fromRight ? wider - line.end : line.start);
    const endOf = (line: ComposedLine) => leftOf(line) + line.end - line.start;
    const oldEnds = [...lefts, ...block.rights].map(end => (fromRight ? -end : end));
    const ends = [...plan.composed.flatMap(line => [leftOf(line), endOf(line)]), ...(lines.length > 1 ? oldEnds : [])];
    const sum = Math.min(...ends) + Math.max(...ends);
    const changesSides = isTurned && (frame.align === 'justify' || (frame.align === 'left' && !asked?.align));
    plan.composed = plan.composed.map(line => lineAsSeen(line, side, changesSides ? sum - endOf(line) : leftOf(line)));
  }
  if (plan.composed.length) writeWhole();
  return plan;

  /** Lines that flow into them, but stand far away in the content, would be read as a paragraph of their own. */
  function writeWhole() {
    const gone = new Set(plan.gone);
    for (const [index, line] of lines.entries()) {
      if (index < from || index >= to || gone.has(line.runs[0])) continue;
      leave(index, index + 1);
      plan.moved.push({ line, by: [0, 0], underlines: [...underlinesIn(index)] });
    }
  }
}

/** Old lines that could stay, by where they begin in the new text. */
function linesBelow({ starts }: TextFlow, first: number, change: TextChange, changedUpTo: number) {
  const lines = new Map<number, number>();
  for (const [index, start] of starts.entries()) {
    const now = start >= change.to ? change.newPlace(start) : undefined;
    if (index > first && now !== undefined && now >= changedUpTo) lines.set(now, index);
  }
  return lines;
}

/** Leaders stand where a paragraph ends: each of them from `start` on is fitted to its line. */
function withLeaders(letters: readonly EditedLetter[], start: number, frame: Frame): readonly EditedLetter[] {
  if (start < 0) return letters;
  const endless = { right: Infinity, outermost: Infinity, next: undefined };
  const fitted = letters.slice(0, start);
  for (let [at, row] = [start, 0]; at < letters.length; row++) {
    const hard = letters.findIndex((letter, index) => index >= at && letter.text === '\n');
    const end = hard < 0 ? letters.length : hard;
    const own = letters.slice(at, end);
    const line = () => new Composer(own, { ...frame, align: 'left', ...endless }).line(0, row);
    fitted.push(...(hasLeader(own.map(({ text }) => text).join('')) ? fitLeader(line().letters) : own));
    fitted.push(...letters.slice(end, end + 1));
    at = end + 1;
  }
  return fitted;
}

/** What stands after a leader may reach farther than the lines of its text. */
function withoutTail(part: OldBlock): OldBlock {
  const [last = 0, ...others] = part.rights.toReversed();
  if (!others.length || !hasLeader(part.flow.text.slice(part.flow.starts.at(-1)))) return part;
  return { ...part, rights: [...others.toReversed(), Math.min(last, Math.max(...others))] };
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

/** The hyphens at which the old lines have parted words. */
function hyphensOf(block: OldBlock, change: TextChange): Hyphens {
  const hyphens = new Map<number, EditedLetter>();
  for (const [index, start] of block.flow.starts.entries()) {
    const last = block.letters[index - 1]?.findLast(({ text }) => !isBlank(text));
    const at = change.newPlace(start);
    if (last && /^[-\u2010]$/.test(last.text) && at !== undefined && /\p{L}/u.test(block.flow.text.charAt(start - 1)))
      hyphens.set(at, { ...keptLetter(block, last, {}), at });
  }
  return hyphens;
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
