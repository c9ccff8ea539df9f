import { dot, type Point, type Rect } from '../../document/geometry';
import { isMoveOnlyStyle } from '../../objects/editStyle';
import type { BlockLines } from '../buildBlocks';
import { type FragmentLine, inkEnd } from '../buildLines';
import { isBlank } from '../cells';
import { columnPlan } from '../columnPlan';
import { flowOf } from '../flow';
import { dominantStyle } from '../fragmentStyle';
import type { FragmentStyle, PageText, TextFragment } from '../pageText';
import { blockInfo } from '../textBlocks';
import { type ComposedLine, Composer, type Frame, type Hyphens } from './composeLines';
import type { DocumentFonts } from './documentFonts';
import type { PageFonts } from './fonts';
import { commonEnds, keptLetter, type Letter, lettersOfEdit, type OldText } from './newLetters';
import { lettersOfFlow, lettersOfLine, usualGap } from './oldLetters';
import { type Room, roomOf } from './room';
import type { EditStyle, TextEdit } from './textEdit';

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
  fontSize: number;
  ascent: number;
  descent: number;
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
  fonts: PageFonts;
  newFonts: DocumentFonts;
  pageBox: Rect;
}

/** Along and across the lines of a block, as a point of the page. */
export const pointIn = ({ style: { u, n }, offset }: BlockPlan, along: number, across: number): Point => [
  u[0] * along + n[0] * across + offset[0],
  u[1] * along + n[1] * across + offset[1],
];

export async function planBlock(lines: BlockLines, edit: TextEdit, around: Surroundings): Promise<BlockPlan> {
  const info = blockInfo(lines);
  const style = dominantStyle(lines.flatMap(line => line.cells));
  const { u, n, fs, font } = style;
  const moveOnly = isMoveOnlyStyle(edit.style);
  const drop = Math.max(0, edit.style?.spaceBefore ?? 0) + Math.max(0, edit.style?.pushed ?? 0);
  const offset: Point = [edit.offset[0] - n[0] * drop, edit.offset[1] - n[1] * drop];
  const plan: BlockPlan = {
    style,
    fontSize: fs,
    ascent: (font.ascent / 1000) * fs,
    descent: (font.descent / 1000) * fs,
    edit,
    gone: [],
    moved: [],
    composed: [],
    offset,
  };
  const runsFrom = (index: number) => lines.slice(index).flatMap(line => line.runs);
  if (edit.text === '') return { ...plan, gone: runsFrom(0) };

  const paragraph = moveOnly || !Object.keys(edit.style ?? {}).length ? undefined : edit.style;
  const ranges = edit.charStyles ?? [];
  const flow = flowOf(lines);
  const moves = Math.hypot(...offset) > 0.0001;
  const isAsBefore = edit.text === flow.text && !paragraph && !ranges.length && edit.width === undefined;
  const move = (from: number, to: number, by: Point) => {
    if (Math.hypot(...by) < 0.0001) return;
    plan.gone.push(...lines.slice(from, to).flatMap(line => line.runs));
    plan.moved.push(...lines.slice(from, to).map(line => ({ line, by })));
  };
  if (isAsBefore) {
    if (moves) move(0, lines.length, offset);
    return plan;
  }

  const letters = lines.map((line, index) => lettersOfLine(line, index, u));
  const old: OldText = { lines, flow, letters, units: lettersOfFlow(letters, flow) };
  const { text, fonts, newFonts, pageBox } = around;
  const written = await lettersOfEdit(old, { text: edit.text, style: paragraph, charStyles: ranges }, fonts, newFonts);

  const { prefix, suffix } = commonEnds(flow.text, edit.text);
  const firstChange = Math.min(prefix, ...ranges.map(range => range.start));
  const isRelaid = paragraph !== undefined || edit.width !== undefined;
  const first = isRelaid
    ? 0
    : Math.max(
        0,
        flow.starts.findLastIndex(start => start <= firstChange),
      );
  const delta = edit.text.length - flow.text.length;
  const lastStyled = Math.max(0, ...ranges.map(range => range.end));
  /** Old lines that could stay, by where they begin in the new text. */
  const oldStarts = new Map<number, number>();
  for (const [index, start] of flow.starts.entries()) {
    const isSame = start >= flow.text.length - suffix && start + delta >= lastStyled;
    if (!isRelaid && index > first && isSame) oldStarts.set(start + delta, index);
  }

  const lefts = lines.map(line => dot(line.origin, u));
  const rights = lines.map(line => dot(inkEnd(line), u));
  const baseline = dot((lines[first] as FragmentLine).origin, n);
  const gap = usualGap(letters.findLast(line => usualGap(line) > 0) ?? []) || undefined;
  const layout = layoutOf();
  const { frame, spacing, columns } = layout;
  const composer = new Composer(written, frame, hyphensOf(), new Set(oldStarts.keys()));

  const loose = compose(false);
  // Rather than grow by a line, a justified text gets narrower spaces.
  const tight = frame.align === 'justify' && loose.shift > 0 ? compose(true) : loose;
  const { rows, kept, shift } = tight.shift < loose.shift ? tight : loose;

  move(0, first, offset);
  plan.gone.push(...lines.slice(first, kept).flatMap(line => line.runs));
  plan.composed = rows.map((line, row) => {
    const { runs } = lines[Math.min(first + row, lines.length - 1)] as FragmentLine;
    return { ...line, across: baseline - row * spacing, after: runs[0] };
  });
  move(kept, lines.length, [offset[0] - n[0] * shift * spacing, offset[1] - n[1] * shift * spacing]);
  if (columns.count > 1) intoColumns();
  return plan;

  /** Up to where an old line can stay: `kept` is its index, and `shift` by how many lines it moves down. */
  function compose(isTight: boolean) {
    const rows: ComposedLine[] = [];
    let at = written.findIndex(letter => letter.at >= (flow.starts[first] as number));
    while (at >= 0) {
      const line = composer.line(at, rows.length, isTight);
      rows.push(line);
      at = line.next;
      const kept = oldStarts.get(written[at]?.at ?? -1);
      if (kept !== undefined) return { rows, kept, shift: first + rows.length - kept };
      if (at >= written.length && !line.hard) break;
    }
    return { rows, kept: lines.length, shift: first + rows.length - lines.length };
  }

  function hyphensOf(): Hyphens {
    const hyphens = new Map<number, Letter>();
    for (const [index, start] of flow.starts.entries()) {
      const last = letters[index - 1]?.at(-1);
      const at = start < prefix ? start : start >= flow.text.length - suffix ? start + delta : undefined;
      if (last?.text === '-' && at !== undefined && /\p{L}/u.test(flow.text.charAt(start - 1)))
        hyphens.set(at, { ...keptLetter(old, last, {}), at });
    }
    return hyphens;
  }

  function intoColumns() {
    const breaks = plan.composed.flatMap((line, index) => (line.columnBreak ? index : []));
    for (const [index, { column, row }] of columnPlan(plan.composed.length, breaks, columns.count).entries()) {
      const line = plan.composed[index] as NewLine;
      const aside = column * columns.step;
      line.across = baseline - row * spacing;
      line.start += aside;
      line.end += aside;
      for (const letter of line.letters) letter.along += aside;
    }
  }

  function layoutOf(): { frame: Frame; spacing: number; columns: { count: number; step: number } } {
    const { indent = 0, rightIndent = 0, firstIndent, lineHeight, tabInterval = 36 }: EditStyle = paragraph ?? {};
    const count = Math.min(4, Math.max(1, Math.round(paragraph?.columns ?? 1)));
    const columnGap = Math.max(0, paragraph?.columnGap ?? 18);
    const [blockLeft, inkRight] = [Math.min(...lefts), Math.max(...rights)];
    const room = roomOf(text, lines, style, pageBox);
    const align = paragraph?.align ?? (lines.length > 1 ? info.align : room.align);
    const inner = Math.max(0, indent);
    const outer = Math.max(0, rightIndent);
    const isSet = edit.width !== undefined || outer > 0 || count > 1 || paragraph?.align !== undefined;
    const blockRight = edit.width !== undefined ? blockLeft + edit.width : isSet ? inkRight : rightOf(room);
    const columnWidth = Math.max(2 * fs, (blockRight - blockLeft - columnGap * (count - 1)) / count);
    const right = Math.max(
      count > 1 ? blockLeft + columnWidth - outer : blockRight - outer,
      blockLeft + inner + 2 * fs,
    );

    const firstLeft = lefts[first] as number;
    const bodyLeft = lefts[Math.max(first, 1)] ?? hangingLeft() ?? firstLeft;
    function left(row: number) {
      const isFirst = first + row === 0;
      if (count > 1 || firstIndent !== undefined) return blockLeft + inner + (isFirst ? (firstIndent ?? 0) : 0);
      return (row === 0 ? firstLeft : bodyLeft) + inner;
    }

    const frame: Frame = { align, left, right, tabBase: blockLeft + inner, tabInterval: Math.max(6, tabInterval), gap };
    if (align === 'center' && !isSet) {
      const middle = lefts.reduce((sum, left, index) => sum + left + (rights[index] as number), 0) / (2 * lines.length);
      const half = Math.max((inkRight - blockLeft) / 2, Math.min(middle - room.from, room.to - middle));
      Object.assign(frame, { left: () => middle - half, right: middle + half });
    }
    if (align === 'right' && !isSet)
      Object.assign(frame, { left: () => Math.min(room.from, blockLeft), right: inkRight });
    const spacing = lineHeight ? lineHeight * fs : info.lineSpacing;
    return { frame, spacing, columns: { count, step: columnWidth + columnGap } };
  }

  /** A ragged text reaches less far than the first word of the next line would have, had it stayed. */
  function rightOf(room: Room) {
    const inkRight = Math.max(...rights);
    if (lines.length === 1) return room.to;
    if (info.align === 'justify') return inkRight;
    const tooFar = letters.slice(1).map((line, index) => {
      const isWrapped = flow.text[(flow.starts[index + 1] as number) - 1] !== '\n';
      const word =
        (line.find(letter => isBlank(letter.text))?.from ?? (rights[index + 1] as number)) -
        (lefts[index + 1] as number);
      return isWrapped ? (rights[index] as number) + (gap ?? 0) + word - 0.01 : Infinity;
    });
    const most = Math.min(room.to, ...tooFar);
    return Math.max(inkRight, Math.min(room.column ?? most, most));
  }

  /** The text beside a bullet begins where its first line does. */
  function hangingLeft() {
    const [line = []] = letters;
    return line.find(letter => letter.isWide)?.next?.from;
  }
}
