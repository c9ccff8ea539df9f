import { joinBytes } from '../../../shared/joinBytes';
import { type ContentOp, isNumber } from '../../content/operands';
import { CLIPPING } from '../../content/paints';
import { formatExact, formatNumber, formatOperand, hexString } from '../../content/writeContent';
import type { PDFPage } from '../../pdf/pdflib';
import { noteOperation, type Operations, operationOf } from '../glyphs/operations';
import { translated } from '../glyphs/walk';
import type { ContentText, PageText, ShownItem, ShowRecord } from '../pageText';
import { type Replacements, replaceOperation, rewriteContent } from './rewriteContent';
import { withoutSpokenTexts } from './spokenTexts';

const MOVES = new Set(['Td', 'TD', 'T*', 'Tm']);
const NEW_LINE = new Set(['T*', "'", '"']);
const HOLDS_LETTERS = /<\w/;
const NO_CLIP = 'ET 0 0 0 0 re W n';

/**
 * Notes in `replacements` what takes the place of the operations that show these letters. The others stay where they
 * are, and nothing but the gap between them is left: not how wide each letter was, nor how many there were. Texts that
 * marked content around them holds for its letters go too. The letters of a page are all there only in a reading
 * without `doubts`. Gives the operations that lose some, also through a form that they draw.
 */
export function removeLetters(text: PageText, goes: ReadonlySet<ShownItem>, replacements: Replacements): Operations {
  const losing: Operations = new Map();
  for (const item of goes) {
    const { id, op } = operationOf(item);
    noteOperation(losing, id, op);
  }

  // Every form comes after its caller.
  for (const content of [...text.streams.values()].reverse()) {
    const found = losing.get(content.id);
    if (!found) continue;
    if (content.caller) noteOperation(losing, content.caller.id, content.caller.op);
    const parts = [
      withoutSpokenTexts(content, found),
      placedAnew(content, found, goes),
      emptyClips(content, found, goes),
    ];
    for (const [index, by] of parts.flatMap(part => [...part])) replaceOperation(replacements, content, index, by);
  }
  return losing;
}

/** The page's own content without these letters, for `setPageContent`. `replaced` gets what takes the place of what. */
export function rewriteWithout(
  page: PDFPage,
  text: PageText,
  goes: ReadonlySet<ShownItem>,
  replaced: Replacements = new Map(),
): Uint8Array {
  removeLetters(text, goes, replaced);
  return rewriteContent(page, text, replaced);
}

/**
 * What stays after a letter that goes gets absolute places: the moves from one to the next would still add up to the
 * widths of those between them. From the next operation on that begins with a move and stays whole, all stays as it is.
 */
function placedAnew({ ops, opText }: ContentText, losing: ReadonlySet<number>, goes: ReadonlySet<ShownItem>) {
  const changed = new Map<number, string>();
  const lastNewLine = ops.findLastIndex(({ op }) => NEW_LINE.has(op));
  /** The moves since the last letters that stay as they are. */
  let moves: number[] = [];
  let isLost = false;
  /** The last move, while nothing is shown after it. */
  let moved: number | undefined;
  /** Whether the pen already stands where the next operation begins. */
  let isInPlace = false;

  function drop(index: number, by = '') {
    const { op, args } = ops[index] as ContentOp;
    // Text objects further down may rely on the leading.
    const leading = op === 'TD' && index < lastNewLine ? args.filter(isNumber)[1] : undefined;
    changed.set(index, leading === undefined ? by : `${formatExact(-leading)} TL ${by}`.trim());
  }

  const [first, last] = endsOf(losing);
  let index = first;
  while (index > 0 && !opText.get(index - 1)?.style) index--;
  for (; index <= last || (isLost && index < ops.length); index++) {
    const operation = ops[index] as ContentOp;
    const { op } = operation;
    if (op === 'BT') [moves, isLost] = [[], false];
    else if (op === 'Q') [isInPlace, moved] = [false, undefined];
    else if (MOVES.has(op)) {
      [isInPlace, moved] = [false, index];
      if (isLost) drop(index);
      else moves.push(index);
    }

    const record = opText.get(index);
    if (!record) continue;
    const begin = moved;
    moved = undefined;
    if (!record.style) {
      const shown = formatOperand(operation.args.at(-1) ?? null);
      // In a font that can't be read; what follows it without a move goes on from there.
      if (isLost && HOLDS_LETTERS.test(shown)) {
        const place = isInPlace && !NEW_LINE.has(op) ? [] : [placeOf(record, 0)];
        changed.set(index, [...spacingsOf(operation), ...place, shown, op === 'TJ' ? op : 'Tj'].join(' '));
        isInPlace = true;
      }
      continue;
    }
    const isWhole = !losing.has(index);
    if (isLost && isWhole && begin !== undefined && !NEW_LINE.has(op) && typeof record.items[0] !== 'number') {
      drop(begin, placeOf(record, 0));
      isLost = false;
    }
    if (!isLost && isWhole) {
      moves = [];
      continue;
    }
    if (!isLost) for (const move of moves) drop(move);
    isInPlace &&= isLost && !NEW_LINE.has(op);
    isLost = true;
    const runs = runsOf(record, goes);
    const shown = runs.map(run => showRun(run, record, isInPlace));
    changed.set(index, [...spacingsOf(operation), ...shown].join(' '));
    const end = record.items.at(-1);
    if (end !== undefined) isInPlace = typeof end !== 'number' && !goes.has(end);
  }
  return changed;
}

function endsOf(indexes: ReadonlySet<number>) {
  let [first, last] = [Infinity, -1];
  for (const index of indexes) [first, last] = [Math.min(first, index), Math.max(last, index)];
  return [first, last] as const;
}

/** Where all letters go that cut out what is drawn after them, nothing of it may show. */
function emptyClips({ ops, opText }: ContentText, losing: ReadonlySet<number>, goes: ReadonlySet<ShownItem>) {
  const changed = new Map<number, string>();
  if (!Array.from(losing).some(index => (opText.get(index)?.style?.tr ?? 0) >= CLIPPING)) return changed;
  let clipping: ShownItem[] = [];
  for (const [index, { op }] of ops.entries()) {
    if (op === 'BT') clipping = [];
    const { items = [], style } = opText.get(index) ?? {};
    if (style && style.tr >= CLIPPING) for (const item of items) if (typeof item !== 'number') clipping.push(item);
    if (op === 'ET' && clipping.length && clipping.every(item => goes.has(item))) changed.set(index, NO_CLIP);
  }
  return changed;
}

function spacingsOf({ op, args }: ContentOp): string[] {
  const [tw = 0, tc = 0] = args.filter(isNumber);
  return op === '"' ? [`${formatExact(tw)} Tw ${formatExact(tc)} Tc`] : [];
}

/** Glyphs that stay, with the moves between them. */
interface Run {
  /** How far the pen stands from where the operation begins. */
  pen: number;
  /** The moves that lead there; absent after a letter that goes. */
  moves?: number[] | undefined;
  items: (number | ShownItem)[];
}

function runsOf({ items, size, th }: ShowRecord, goes: ReadonlySet<ShownItem>): Run[] {
  const runs: Run[] = [];
  let run: Run | undefined;
  let moves: number[] | undefined = [];
  let pen = 0;
  for (const item of items) {
    if (typeof item === 'number') {
      (run?.items ?? moves)?.push(item);
      pen -= (item / 1000) * size * th;
      continue;
    }
    if (goes.has(item)) run = moves = undefined;
    else if (run) run.items.push(item);
    else {
      run = { pen, moves, items: [item] };
      runs.push(run);
    }
    pen += item.tx;
  }
  return runs;
}

/**
 * After letters that stay, moves lead on as they did: readers round widths in their own ways, and what follows a long
 * line of dots would leave its place.
 */
function showRun({ pen, moves, items }: Run, record: ShowRecord, isInPlace: boolean): string {
  const goesOn = isInPlace && moves;
  const parts: (string | Uint8Array[])[] = goesOn ? moves.map(formatNumber) : [];
  for (const item of items.slice(0, items.findLastIndex(item => typeof item !== 'number') + 1)) {
    const last = parts.at(-1);
    if (typeof item === 'number') parts.push(formatNumber(item));
    else if (Array.isArray(last)) last.push(item.bytes);
    else parts.push([item.bytes]);
  }
  const written = parts.map(part => (Array.isArray(part) ? hexString(joinBytes(part)) : part));
  const shown = written.length > 1 ? `[${written.join(' ')}] TJ` : `${written[0]} Tj`;
  return goesOn ? shown : `${placeOf(record, pen)} ${shown}`;
}

function placeOf({ textMatrix, style }: ShowRecord, pen: number): string {
  const place = style?.font.vertical ? translated(textMatrix, 0, pen) : translated(textMatrix, pen, 0);
  return `${place.map(formatExact).join(' ')} Tm`;
}
