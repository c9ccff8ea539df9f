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
function placedAnew(content: ContentText, losing: ReadonlySet<number>, goes: ReadonlySet<ShownItem>) {
  const { ops, opText } = content;
  const places = new NewPlaces(content, losing, goes);
  const [first, last] = endsOf(losing);
  let index = first;
  while (index > 0 && !opText.get(index - 1)?.style) index--;
  for (; index <= last || (places.isLost && index < ops.length); index++) places.take(index);
  return places.changed;
}

class NewPlaces {
  /** What takes the place of which operation. */
  readonly changed = new Map<number, string>();
  /** Letters have gone, and the moves after them with them: what is shown next needs a place of its own. */
  isLost = false;
  /** The moves since the last letters that stay as they are. */
  private moves: number[] = [];
  /** The last move, while nothing is shown after it. */
  private moved: number | undefined;
  /** Whether the pen already stands where the next operation begins. */
  private isInPlace = false;
  private readonly lastNewLine: number;

  constructor(
    private readonly content: ContentText,
    private readonly losing: ReadonlySet<number>,
    private readonly goes: ReadonlySet<ShownItem>,
  ) {
    this.lastNewLine = content.ops.findLastIndex(({ op }) => NEW_LINE.has(op));
  }

  take(index: number) {
    const operation = this.content.ops[index] as ContentOp;
    const { op } = operation;
    if (op === 'BT') [this.moves, this.isLost] = [[], false];
    else if (op === 'Q') [this.isInPlace, this.moved] = [false, undefined];
    else if (MOVES.has(op)) {
      [this.isInPlace, this.moved] = [false, index];
      if (this.isLost) this.drop(index);
      else this.moves.push(index);
    }

    const record = this.content.opText.get(index);
    if (!record) return;
    const begin = this.moved;
    this.moved = undefined;
    if (!record.style) this.placeUnread(index, operation, record);
    else if (this.losing.has(index) || !this.staysWhole(operation, record, begin)) this.show(index, operation, record);
  }

  private drop(index: number, by = '') {
    const { op, args } = this.content.ops[index] as ContentOp;
    // Text objects further down may rely on the leading.
    const leading = op === 'TD' && index < this.lastNewLine ? args.filter(isNumber)[1] : undefined;
    this.changed.set(index, leading === undefined ? by : `${formatExact(-leading)} TL ${by}`.trim());
  }

  /** In a font that can't be read; what follows it without a move goes on from there. */
  private placeUnread(index: number, operation: ContentOp, record: ShowRecord) {
    const { op, args } = operation;
    const shown = formatOperand(args.at(-1) ?? null);
    if (!this.isLost || !HOLDS_LETTERS.test(shown)) return;
    const place = this.isInPlace && !NEW_LINE.has(op) ? [] : [placeOf(record, 0)];
    this.changed.set(index, [...spacingsOf(operation), ...place, shown, op === 'TJ' ? op : 'Tj'].join(' '));
    this.isInPlace = true;
  }

  /** No letter of it goes: so it can stay if nothing is lost, or once the move before it leads to its place. */
  private staysWhole({ op }: ContentOp, record: ShowRecord, begin: number | undefined) {
    if (this.isLost && begin !== undefined && !NEW_LINE.has(op) && typeof record.items[0] !== 'number') {
      this.drop(begin, placeOf(record, 0));
      this.isLost = false;
    }
    if (!this.isLost) this.moves = [];
    return !this.isLost;
  }

  /** The letters that stay, each run of them in its place. */
  private show(index: number, operation: ContentOp, record: ShowRecord) {
    if (!this.isLost) for (const move of this.moves) this.drop(move);
    this.isInPlace &&= this.isLost && !NEW_LINE.has(operation.op);
    this.isLost = true;
    const shown = runsOf(record, this.goes).map(run => showRun(run, record, this.isInPlace));
    this.changed.set(index, [...spacingsOf(operation), ...shown].join(' '));
    const end = record.items.at(-1);
    if (end !== undefined) this.isInPlace = typeof end !== 'number' && !this.goes.has(end);
  }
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
