import { isBlank } from '../../lines/cells';
import { isItem } from '../../lines/listItems';
import type { EditedLetter } from '../letters/newLetters';
import type { OldBlock } from '../letters/oldBlock';
import type { EditStyle } from '../textEdit';
import type { Frame } from './composer';
import { editedSpacing } from './lineSpacing';
import type { Neighbours } from './neighbours';
import type { Room } from './room';
import { TAB_INTERVAL } from './tabStops';

/** How the lines of an edited paragraph are set. */
export interface Layout {
  frame: Frame;
  /** From baseline to baseline. */
  spacing: number;
  /** `step` leads from one to the next. */
  columns: { count: number; step: number };
}

/** In points: justified lines end so near to each other. */
const NEAR_END = 1;

/** Without a `style` or a `width`, the text goes on as it was set. */
interface Setting {
  room: Room;
  /** What the edit sets for the paragraph. */
  style: EditStyle | undefined;
  width: number | undefined;
  neighbours: Pick<Neighbours, 'bodyLeft' | 'setIn' | 'justifiedTo'>;
  /** Whether a letter is a line end that was typed. */
  isAdded(letter: EditedLetter | undefined): boolean;
  /** The text below makes room, so no line has to reach beyond its margin. */
  pushes: boolean | undefined;
  goesOn: boolean | undefined;
  /** Of a text that flows around something. */
  limit?: Frame['limit'] | undefined;
  /** It may use all the room beside it. */
  isWide?: boolean;
}

/** `first` is the index of the first line that is written anew. */
export function layoutOf(block: OldBlock, first: number, setting: Setting): Layout {
  const { room, style = {}, width, neighbours, isAdded, pushes, goesOn, limit, isWide = false } = setting;
  const { lines, style: look, info, lefts, rights, gap } = block;
  const { fs } = look;
  const [indent, rightIndent] = [Math.max(0, style.indent ?? 0), Math.max(0, style.rightIndent ?? 0)];
  const count = Math.min(4, Math.max(1, Math.round(style.columns ?? 1)));
  const columnGap = Math.max(0, style.columnGap ?? 18);
  const isOne = lines.length === 1;
  const [blockLeft, inkRight] = [Math.min(...lefts), Math.max(...rights)];
  const { justifiedTo = -Infinity } = neighbours;
  const ownAlign = isOne && info.align === 'left' ? room.align : info.align;
  // The full lines of a justified text may have spaces like any others, and a single line had none to fill.
  const isLikeOthers =
    ownAlign === 'left' &&
    room.next === undefined &&
    !room.cell &&
    justifiedTo < room.to + NEAR_END &&
    inkRight < justifiedTo + NEAR_END &&
    rights.slice(0, -1).every(right => right > justifiedTo - NEAR_END);
  const align = style.align ?? (isLikeOthers ? 'justify' : ownAlign);
  const isFree = width === undefined && rightIndent === 0 && count === 1 && style.align === undefined;

  const blockRight =
    width !== undefined
      ? blockLeft + width
      : isFree
        ? isLikeOthers
          ? Math.max(inkRight, justifiedTo)
          : rightOf(block, room)
        : inkRight;
  const columnWidth = Math.max(2 * fs, (blockRight - blockLeft - columnGap * (count - 1)) / count);
  const wanted = count > 1 ? blockLeft + columnWidth : blockRight;
  const right = Math.max(wanted - rightIndent, blockLeft + indent + 2 * fs);

  const firstLeft = lefts[first] as number;
  const bodyLeft = lefts[Math.max(first, 1)] ?? neighbours.bodyLeft ?? textStart(block) ?? firstLeft;
  const left = (row: number) => {
    const isIndented = count > 1 || style.firstIndent !== undefined;
    if (isIndented) return blockLeft + indent + (first + row === 0 ? (style.firstIndent ?? 0) : 0);
    return (row === 0 ? firstLeft : isFree ? (lefts[first + row] ?? bodyLeft) : bodyLeft) + indent;
  };

  const tabs = { tabBase: blockLeft + indent, tabInterval: Math.max(6, style.tabInterval ?? TAB_INTERVAL) };
  // « – 3 – » in the middle of a line or at its end numbers its page.
  const text = isItem(block.flow.text) && align !== 'center' && align !== 'right' ? textStart(block) : undefined;
  const firstLetters = new Set(block.letters.map(([letter]) => letter));
  // Items of a lower level, and titles in a table of contents, stay indented.
  const itemLeft = (first: EditedLetter | undefined) =>
    (first?.old && firstLetters.has(first.old) ? first.old.from : (lefts[0] as number)) + indent;
  const item = text === undefined ? undefined : { left: itemLeft, text: text + indent };
  const endsFull = !isOne && isFree && (rights.at(-1) as number) > inkRight - 1;
  const frame: Frame = { align, left, right, endsFull, goesOn, ...tabs, gap, ...(item && { item }) };
  // Numbers in a column grow to the left, whatever comes after them.
  if (isFree && isOne && room.next !== undefined && align !== 'right') {
    Object.assign(frame, { align: 'left', right: Infinity, next: room.next });
  } else if (isFree && align === 'left') {
    if (!pushes) frame.outermost = Math.max(right, isWide ? room.to : Math.min(room.to, right + 3 * fs));
    // Its dots may lead the number of a line a little further than it stood.
    else if (isOne) frame.outermost = right + NEAR_END;
    frame.leftmost = room.from;
  } else if (isFree && align === 'justify' && isWide) {
    frame.outermost = Math.max(right, room.to);
  } else if (isFree && align === 'center') {
    const middle = lefts.reduce((sum, left, index) => sum + left + (rights[index] as number), 0) / (2 * lines.length);
    const most = pushes ? room.column - middle : Math.min(middle - room.from, room.to - middle);
    const half = Math.max((inkRight - blockLeft) / 2, isOne || isWide ? most : 0);
    Object.assign(frame, { left: () => middle - half, right: middle + half });
  } else if (isFree && align === 'right') {
    // The lines of an address end where they are ended: each has the room beside it, like a single one.
    const isFlowing = block.flow.text.split('\n').length < lines.length;
    Object.assign(frame, {
      left: () => (isFlowing && !isWide ? blockLeft : Math.min(room.from, blockLeft)),
      right: inkRight,
    });
  }
  if (limit) Object.assign(frame, { limit, right: Math.max(frame.right, room.usual ?? room.column) });
  const begin = (neighbours.setIn ?? (lefts[0] as number)) + indent;
  if (isFree && !item && (align === 'left' || align === 'justify'))
    frame.begin = before => (isAdded(before) ? begin : undefined);
  if (isFree && (align === 'left' || align === 'justify') && block.flow.text.trimEnd().includes('\n'))
    frame.ofParagraph = leftsOfParagraphs(block);
  const spacing = editedSpacing({ fontSize: fs, lineSpacing: info.lineSpacing }, style);
  return { frame, spacing, columns: { count, step: columnWidth + columnGap } };
}

/** Other lines come to stand where those of another paragraph stood, which may begin elsewhere. */
function leftsOfParagraphs({ letters, flow, lefts }: OldBlock): Frame['ofParagraph'] {
  const before = letters[0]?.[0]?.line ?? 0;
  const isWrapped = (line: number) => line > 0 && flow.text[(flow.starts[line] as number) - 1] !== '\n';
  const wrapped = lefts.filter((_, line) => isWrapped(line));
  const alike = (lefts: readonly number[]) =>
    lefts.every(left => Math.abs(left - (lefts[0] as number)) < 1) ? lefts[0] : undefined;
  return (opening, isFirst) => {
    const line = opening?.old ? opening.old.line - before : -1;
    if (isFirst) return opening?.old === letters[line]?.[0] ? lefts[line] : undefined;
    const end = lefts.findIndex((_, index) => index > line && !isWrapped(index));
    const own = line < 0 ? [] : lefts.slice(line + 1, end < 0 ? lefts.length : end);
    return alike(own.length ? own : wrapped);
  };
}

/** A ragged text reaches less far than the first word of the next line would have, had it stayed. */
function rightOf(block: OldBlock, room: Room): number {
  const { lines, info, flow, letters, lefts, rights, gap = 0 } = block;
  const inkRight = Math.max(...rights);
  if (lines.length === 1) return Math.max(inkRight, room.column);
  if (info.align === 'justify') return inkRight;
  if (room.cell) return Math.max(inkRight, room.cell.to);
  const tooFar = lines.slice(1).map((_, index) => {
    const next = index + 1;
    const isWrapped = flow.text[(flow.starts[next] as number) - 1] !== '\n';
    const wordEnd = letters[next]?.find(letter => isBlank(letter.text))?.from ?? (rights[next] as number);
    return isWrapped ? (rights[index] as number) + gap + wordEnd - (lefts[next] as number) : Infinity;
  });
  // Only near where the frame of a ragged text really ends.
  const { slack } = room;
  const most = Math.min(room.to, room.column + slack, ...tooFar.map(end => end - 0.1));
  return Math.max(inkRight, Math.min((room.usual ?? room.column) + slack, most));
}

/** Where the text of a single line begins, after a bullet or spaces, and so its next lines will. */
const textStart = ({ flow, letters: [line = []] }: OldBlock) =>
  isItem(flow.text) ? line.find(letter => letter.isWide)?.next?.from : line.find(({ text }) => !isBlank(text))?.from;
