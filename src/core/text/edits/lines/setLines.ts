// How the changed lines of a block are set: in the usual way, or in another that keeps them off the text around.
import type { BlockLines } from '../../lines/buildBlocks';
import { isBlank, lineText } from '../../lines/cells';
import type { EditedLetter } from '../letters/newLetters';
import { type ComposedLine, Composer, type Frame, type Hyphens } from './composer';
import type { Room } from './room';

/** The new text of a block, from the first of its `lines` on that is written anew. */
export interface ChangedText {
  lines: BlockLines;
  first: number;
  letters: readonly EditedLetter[];
  /** The letter with which that line begins; negative when nothing is left of it. */
  start: number;
  hyphens: Hyphens;
  /** Lines that could stay, by the letters with which they begin. */
  oldStarts: ReadonlyMap<number, number>;
  /** All lines are written anew. */
  isRelaid: boolean;
}

export interface ParagraphPlace {
  frame: Frame;
  /** With all the room beside the text. */
  wideFrame(): Frame;
  room: Room & { below: number };
  /** From baseline to baseline. */
  spacing: number;
  fontSize: number;
  /** The text was a single line. */
  isOne: boolean;
}

export interface SetLines {
  rows: ComposedLine[];
  /** The first old line whose text stays as it is. */
  end: number;
  /** The first that also stays in the file: blank lines before it were room to grow. */
  kept: number;
  /** How many lines the text has more than before. */
  added: number;
  /** By how many lines the kept ones move down. */
  shift: number;
}

/** Each way is tried only where those before it need more lines than there were, or more room than there is. */
export function setLines(text: ChangedText, place: ParagraphPlace): SetLines {
  const { frame, room, spacing, fontSize } = place;
  const hasRoom = ({ shift }: SetLines) => shift * spacing <= room.below + 0.1 * spacing;

  let set = compose(text, frame);
  if (set.added > 0) set = shorter(set, compose(text, frame, true));
  if (!text.isRelaid && set.shift > 0 && !hasRoom(set)) set = setBeside(text, place, set);

  const { next = Infinity } = frame;
  if (set.rows.every(row => row.end <= next)) return set;
  const wrapped = compose(text, { ...frame, right: next - 0.3 * fontSize, next: undefined });
  return hasRoom(wrapped) ? wrapped : set;
}

/** Rather than over what stands below, the text goes on beside it, if need be in narrower letters. */
function setBeside(text: ChangedText, place: ParagraphPlace, usual: SetLines): SetLines {
  const { frame, wideFrame, room, fontSize, isOne } = place;
  const wide = wideFrame();
  const widest = compose(text, wide, true);
  const set = widest.added < usual.added ? leastWide(text, wide, widest, fontSize) : usual;
  if (!isOne) return set;
  const endless = { right: Infinity, outermost: Infinity };
  for (const next of [room.to, room.nearest]) {
    const narrowed = compose(text, { ...wide, align: 'left', ...endless, next, edge: frame.right });
    if (narrowed.rows.every(row => row.end < next + 0.1)) return shorter(set, narrowed);
  }
  return set;
}

/** As short as the widest, and reaching no farther than that takes. */
function leastWide(text: ChangedText, wide: Frame, widest: SetLines, fontSize: number): SetLines {
  const { right, outermost = right } = wide;
  for (let reach = right; reach < outermost; reach += 0.2 * fontSize) {
    const set = compose(text, { ...wide, outermost: reach }, true);
    if (set.added <= widest.added) return set;
  }
  return widest;
}

const shorter = (set: SetLines, other: SetLines) => (other.added < set.added ? other : set);

function compose(text: ChangedText, frame: Frame, isTight = false): SetLines {
  const { lines, first, letters, start, hyphens, oldStarts, isRelaid } = text;
  const composer = new Composer(letters, frame, hyphens, new Set(oldStarts.keys()), first);
  const rows: ComposedLine[] = [];
  let end = lines.length;
  const limited = lines.findLastIndex((_, index) => index >= first && frame.limit?.(index - first) !== undefined);
  // Beside what the text flows around, lines are as long only in their old places.
  const isFree = (index: number, row: number) => index === row || Math.min(index, row) > limited;
  for (let at = start; at >= 0 && (at < letters.length || rows.at(-1)?.hard); ) {
    const line = composer.line(at, rows.length, isTight);
    rows.push(line);
    at = line.next;
    const old = oldStarts.get(letters[at]?.at ?? -1);
    if (old === undefined || !(line.hard || isFree(old, first + rows.length))) continue;
    end = old;
    break;
  }
  const isBlankLine = (index: number) => index < lines.length && isBlank(lineText(lines[index]?.cells ?? []));
  let kept = end;
  while (!isRelaid && first + rows.length > kept && isBlankLine(kept)) kept++;
  const row = Math.max(first + rows.length, Math.min(kept, limited + 1));
  return { rows, end, kept, added: first + rows.length - end, shift: row - kept };
}
