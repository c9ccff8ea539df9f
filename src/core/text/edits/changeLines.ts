import { isBlank } from '../lines/cells';
import type { TextFlow } from '../lines/flow';
import type { PageLines } from '../lines/pageLines';
import type { Side } from '../lines/readingOrder';
import { type EditedLetter, keptLetter, lettersOfEdit } from './letters/newLetters';
import { alignmentOfParagraphs, flowingLines, type OldBlock, partOfBlock } from './letters/oldBlock';
import { compareTexts, type TextChange } from './letters/textChange';
import { limitsBeside } from './lines/besideText';
import { Composer, type Frame, type Hyphens } from './lines/composer';
import { type Layout, layoutOf } from './lines/layout';
import { fitLeader, hasLeader } from './lines/leaders';
import { neighboursOf } from './lines/neighbours';
import { roomOf } from './lines/room';
import { type SetLines, setLines } from './lines/setLines';
import type { Surroundings } from './planBlock';
import type { EditStyle, TextEdit } from './textEdit';

/** What an edit asks of its paragraph. */
export interface WantedParagraph {
  /** Nothing for one that stays as it was set. What is read from the right is laid out as in a mirror. */
  style: EditStyle | undefined;
  /** From which the new text is read. */
  side: Side;
  /** The old one was read from the other side. */
  isTurned: boolean;
  /** All its lines are written anew. */
  isRelaid: boolean;
}

interface ChangedLines extends Omit<SetLines, 'added'>, Omit<Layout, 'frame'> {
  /** The first old line that is written anew. */
  first: number;
  /** The old lines that flow into each other around the change, up to the one after them. */
  flowing: readonly [from: number, to: number];
  align: Frame['align'];
  /** How much lower each row stands for the paragraphs that are added above it, and at last what follows them. */
  lower: readonly number[];
}

/** Sets the lines anew in which the text of a block has changed, as far as others follow. */
export async function changeLines(
  block: OldBlock,
  edit: TextEdit,
  { style, isRelaid }: WantedParagraph,
  around: Surroundings,
  page: PageLines,
): Promise<ChangedLines> {
  const { lines, flow } = block;
  const ranges = edit.charStyles ?? [];
  const change = compareTexts(flow.text, edit.text);
  const changed = Math.min(change.from, ...ranges.map(range => range.start));
  // Spaces typed where a line begins hang at the end of the one before it.
  const hangs = /[^\S\n]/.test(edit.text.charAt(changed)) && flow.text.charAt(changed - 1) !== '\n';
  const lineOfChange = flow.starts.findLastIndex(start => start < changed || (start === changed && !hangs));
  const first = isRelaid ? 0 : Math.max(0, lineOfChange);
  const written = await lettersOfEdit(block, { ...edit, style }, change, around.fonts, around.newFonts);
  const changedUpTo = Math.max(0, ...ranges.map(range => range.end));
  const lastChange = Math.max(change.to, change.oldPlace(changedUpTo) ?? 0);
  const flowing = isRelaid ? undefined : flowingLines(block, [changed, lastChange], page);
  const { from, to } = flowing ?? { from: 0, to: lines.length };
  const limitOf = flowing && limitsBeside(block, flowing.paragraph, page);

  const part = withoutTail(partOfBlock(block, from, to));
  part.info = { ...part.info, align: alignmentOfParagraphs(part) };
  if (part.info.align === 'justify' && hasLoneWords(part.flow)) part.info = { ...part.info, align: 'left' };
  const roomAround = (changing: OldBlock) => roomOf(around.text, changing.lines, lines, block.style, around.pageBox);
  const room = roomAround(part);
  if (part.lines.length < lines.length && part.lines.length === 1)
    room.align = alignmentTold(block, from, () => roomAround(block).align) ?? room.align;
  if (edit.pushes) room.below = Infinity;
  // Such lines all end at one place, but they are read from the left.
  const line = flow.text.slice(flow.starts[first], flow.starts[first + 1]);
  if (!isRelaid && hasLeader(line) && (line.endsWith('\n') || first === lines.length - 1)) {
    part.info = { ...part.info, align: 'left' };
    room.align = 'left';
  }
  const isAdded = (letter: EditedLetter | undefined) =>
    letter?.text === '\n' && change.oldPlace(letter.at) === undefined;
  const opensAdded = (letter: EditedLetter, index: number) => !isBlank(letter.text) && isAdded(written[index - 1]);
  const neighbours = neighboursOf(block, around.text, written.find(opensAdded));
  if (lines.length === 1 && neighbours.spacing) part.info = { ...part.info, lineSpacing: neighbours.spacing };
  const { width, pushes, goesOn } = edit;
  const limit = limitOf && ((row: number) => limitOf(first + row));
  const setting = { room, style, width, neighbours, isAdded, pushes, goesOn, limit };
  const { frame, spacing, columns } = layoutOf(part, first - from, setting);

  const start = written.findIndex(letter => letter.at >= (flow.starts[first] as number));
  const letters = isRelaid ? written : withLeaders(written, start, frame);
  const changedText = {
    lines,
    first,
    letters,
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
    fontSize: block.style.fs,
    isOne: part.lines.length === 1,
  });

  // A paragraph that is added stands as far from the one before as others do, where what is below makes room.
  const beginsAdded = [false, ...rows.map(({ next }) => isAdded(letters[next - 1]))];
  const makesRoom = edit.pushes && columns.count === 1 && beginsAdded.includes(true);
  const apart = Math.max(0, ((makesRoom && neighbours.step()) || 0) - part.info.lineSpacing);
  const lower: number[] = [];
  for (const begins of beginsAdded) lower.push((lower.at(-1) ?? 0) + (begins ? apart : 0));
  return { first, flowing: [from, to], align: frame.align, spacing, columns, rows, end, kept, shift, lower };
}

/**
 * How one line of an address or a signature is aligned, if all of them tell: that another text ends where it does may be
 * chance. `beside` is what the text around them tells.
 */
function alignmentTold({ info, lefts, rights }: OldBlock, from: number, beside: () => Frame['align']) {
  if (info.align !== 'left') return info.align === 'justify' ? undefined : info.align;
  const areAt = (places: readonly number[]) => places.map(place => Math.abs(place - (places[from] as number)) < 1);
  const [begin, end] = [areAt(lefts), areAt(rights)];
  if (begin.some((isSame, line) => isSame && !end[line])) return 'left';
  if (begin.includes(false)) return undefined;
  const told = beside();
  return told === 'left' ? undefined : told;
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

/** Each line but the last is one word, as in narrow cells: nothing tells that spaces were ever spread there. */
const hasLoneWords = ({ text, starts }: TextFlow) =>
  starts.slice(1).every((end, row) => !/\s|\p{Lo}/u.test(text.slice(starts[row], end).trim()));

/** What stands after a leader may reach farther than the lines of its text. */
function withoutTail(part: OldBlock): OldBlock {
  const [last = 0, ...others] = part.rights.toReversed();
  if (!others.length || !hasLeader(part.flow.text.slice(part.flow.starts.at(-1)))) return part;
  return { ...part, rights: [...others.toReversed(), Math.min(last, Math.max(...others))] };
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
