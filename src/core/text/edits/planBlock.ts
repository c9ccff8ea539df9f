import { isMoveOnlyStyle } from '../../addedObjects/editStyle';
import { dot, type Point, type Rect } from '../../document/geometry';
import type { BlockLines } from '../buildBlocks';
import { buildLines, type FragmentLine } from '../buildLines';
import { isBlank, lineText } from '../cells';
import { columnPlan } from '../columnPlan';
import type { TextFlow } from '../flow';
import { PageLines } from '../pageLines';
import type { FragmentStyle, PageText, TextFragment } from '../pageText';
import { type ComposedLine, Composer, type Frame, type Hyphens } from './composer';
import type { DocumentFonts } from './documentFonts';
import { layoutOf } from './layout';
import { fitLeader, hasLeader } from './leaders';
import { keptLetter, type Letter, lettersOfEdit } from './newLetters';
import { flowingLines, type OldBlock, partOfBlock, readBlock } from './oldBlock';
import type { OwnFonts } from './ownFonts';
import { roomOf } from './room';
import { compareTexts, type TextChange } from './textChange';
import type { TextEdit } from './textEdit';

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
}

/** What an edit does to its block. Lines that are in neither list stay untouched. */
export interface BlockPlan {
  style: FragmentStyle;
  edit: TextEdit;
  /** They leave their place. */
  gone: TextFragment[];
  moved: MovedLine[];
  composed: NewLine[];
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
  const drop = Math.max(0, edit.style?.spaceBefore ?? 0) + Math.max(0, edit.style?.pushed ?? 0);
  const offset: Point = [edit.offset[0] - n[0] * drop, edit.offset[1] - n[1] * drop];
  const plan: BlockPlan = { style, edit, gone: [], moved: [], composed: [], offset };
  const leave = (from: number, to?: number) => plan.gone.push(...lines.slice(from, to).flatMap(line => line.runs));
  function move(from: number, to: number, down: number) {
    const by: Point = [offset[0] - n[0] * down, offset[1] - n[1] * down];
    if (Math.hypot(...by) < 0.0001) return;
    leave(from, to);
    plan.moved.push(...lines.slice(from, to).map(line => ({ line, by })));
  }

  const paragraph = isMoveOnlyStyle(edit.style) ? undefined : edit.style;
  const ranges = edit.charStyles ?? [];
  const isRelaid = paragraph !== undefined || edit.width !== undefined;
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
  const lineOfChange = flow.starts.findLastIndex(start => start <= changed);
  const first = isRelaid ? 0 : Math.max(0, lineOfChange);
  const written = await lettersOfEdit(block, { ...edit, style: paragraph }, change, around.fonts, around.newFonts);
  const changedUpTo = Math.max(0, ...ranges.map(range => range.end));
  const lastChange = Math.max(change.to, change.oldPlace(changedUpTo) ?? 0);
  const { from, to } = isRelaid ? { from: 0, to: lines.length } : flowingLines(block, [changed, lastChange], page);
  const part = partOfBlock(block, from, to);
  const room = roomOf(around.text, part.lines, lines, style, around.pageBox);
  // Such lines all end at one place, but they are read from the left.
  const line = flow.text.slice(flow.starts[first], flow.starts[first + 1]);
  if (!isRelaid && hasLeader(line) && (line.endsWith('\n') || first === lines.length - 1)) {
    part.info = { ...part.info, align: 'left' };
    room.align = 'left';
  }
  const { frame, spacing, columns } = layoutOf(part, first - from, room, paragraph, edit.width);

  const oldStarts = isRelaid ? new Map<number, number>() : linesBelow(flow, first, change, changedUpTo);
  const start = written.findIndex(letter => letter.at >= (flow.starts[first] as number));
  const letters = isRelaid ? written : withLeader(written, start, frame, lefts[first] as number);
  const isBlankLine = (index: number) => index < lines.length && isBlank(lineText(lines[index]?.cells ?? []));

  /** Up to where an old line can stay: `kept` is its index, and `shift` by how many lines it moves down. */
  function compose(frame: Frame, isTight = false) {
    const composer = new Composer(letters, frame, hyphensOf(block, change), new Set(oldStarts.keys()), first);
    const rows: ComposedLine[] = [];
    let end = lines.length;
    for (let at = start; at >= 0 && (at < letters.length || rows.at(-1)?.hard); ) {
      const line = composer.line(at, rows.length, isTight);
      rows.push(line);
      at = line.next;
      end = oldStarts.get(letters[at]?.at ?? -1) ?? lines.length;
      if (end < lines.length) break;
    }
    // Blank lines below are room to grow.
    let kept = end;
    while (!isRelaid && first + rows.length > kept && isBlankLine(kept)) kept++;
    return { rows, end, kept, added: first + rows.length - end, shift: first + rows.length - kept };
  }
  const hasRoom = ({ shift }: { shift: number }) => shift * spacing <= room.below + 0.1 * spacing;
  let set = compose(frame);
  const setInstead = (other: typeof set) => {
    if (other.added < set.added) set = other;
  };
  if (set.added > 0) setInstead(compose(frame, true));
  if (!isRelaid && set.shift > 0 && !hasRoom(set)) {
    // Rather than over what stands below, the text goes on beside it, if need be in narrower letters.
    const wide = layoutOf(part, first - from, room, paragraph, edit.width, true).frame;
    const widest = compose(wide, true);
    setInstead(widest);
    // No farther than it takes.
    for (let { right: reach } = wide; set === widest && reach < (wide.outermost ?? reach); reach += 0.2 * style.fs) {
      const less = compose({ ...wide, outermost: reach }, true);
      if (less.added <= widest.added) set = less;
    }
    const narrowed = compose({ ...wide, align: 'left', right: Infinity, outermost: Infinity, next: room.to });
    if (part.lines.length === 1 && narrowed.rows.every(row => row.end < room.to + 0.1)) setInstead(narrowed);
  }
  const { next = Infinity } = frame;
  if (set.rows.some(row => row.end > next)) {
    const wrapped = compose({ ...frame, right: next - 0.3 * style.fs, next: undefined });
    if (hasRoom(wrapped)) set = wrapped;
  }
  const { rows, end, kept, shift } = set;

  move(0, first, 0);
  leave(first, end);
  plan.composed = rows.map((line, row) => {
    const place = lines[Math.min(first + row, lines.length - 1)] as FragmentLine;
    const from = isRelaid ? lines[0] : place;
    const down = isRelaid ? row : Math.max(0, first + row - lines.length + 1);
    return { ...line, across: dot(from.origin, n) - down * spacing, after: place.runs[0] };
  });
  move(kept, lines.length, shift * spacing);
  if (columns.count > 1) intoColumns(plan.composed, columns, spacing);
  return plan;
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

/** The line from `start` on, if it ends its paragraph: only there do leaders stand. */
function withLeader(letters: readonly Letter[], start: number, frame: Frame, left: number): readonly Letter[] {
  const hard = letters.findIndex((letter, index) => index >= start && letter.text === '\n');
  const end = hard < 0 ? letters.length : hard;
  const endless = { left: () => left, right: Infinity, outermost: Infinity, next: undefined };
  const line = new Composer(letters.slice(start, end), { ...frame, align: 'left', ...endless }).line(0, 0);
  return start < 0 ? letters : [...letters.slice(0, start), ...fitLeader(line.letters), ...letters.slice(end)];
}

/** Those at which the old lines have parted words. */
function hyphensOf(block: OldBlock, change: TextChange): Hyphens {
  const hyphens = new Map<number, Letter>();
  for (const [index, start] of block.flow.starts.entries()) {
    const last = block.letters[index - 1]?.at(-1);
    const at = change.newPlace(start);
    if (last?.text === '-' && at !== undefined && /\p{L}/u.test(block.flow.text.charAt(start - 1)))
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
