import { joinBytes } from '../../shared/joinBytes';
import { isRegular } from '../pdf/file/byteClasses';
import { asStream } from '../pdf/objects';
import type { PDFContext, PDFObject, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import type { ContentOp } from './operands';
import { parseContent } from './parseContent';

const [SAVE, RESTORE, SPACE] = Array.from('qQ ', character => character.charCodeAt(0)) as [number, number, number];

/**
 * Content without the Q that no q precedes, if it has any. On a page nothing comes of them; in a drawing, the rendering
 * engine forgets where the drawing lies.
 */
export function withoutSurplusRestores(data: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  if (!glance([data]).restoresTooMuch) return undefined;
  const mended = data.slice();
  let depth = 0;
  for (const { op, end } of parseContent(data)) {
    if (op === 'q') depth++;
    else if (op === 'Q' && depth > 0) depth--;
    else if (op === 'Q') mended[end - 1] = SPACE;
  }
  return mended;
}

/** Whether the streams of a page seem to restore just what they have saved. */
function isBalanced(streams: Iterable<Uint8Array>): boolean {
  const { depth, restoresTooMuch } = glance(streams);
  return depth === 0 && !restoresTooMuch;
}

/** Entries of /Contents that restore no more than they have saved, and how many states they leave open. */
export function balancedContent(context: PDFContext, entries: readonly PDFObject[]) {
  const streams = entries.flatMap(entry => asStream(context.lookup(entry)) ?? []);
  if (isBalanced(contentsOf(streams))) return { entries, open: 0 };
  const parts = streams.map(stream => readableBytes(stream));
  // A stream may end in the middle of an operation, but not of a word.
  const content = joinBytes(parts.flatMap(part => [part ?? NOTHING, LINE_FEED]));
  const mended = parts.includes(undefined) ? undefined : withoutSurplusRestores(content);
  return mended
    ? { entries: [context.register(context.flateStream(mended))], open: openStates(parseContent(mended)) }
    : { entries, open: openStates(parseContent(content)) };
}

/** Reads one content after the other: all at once, they would take memory that costs more time than to read them. */
function* contentsOf(streams: readonly PDFStream[]) {
  for (const stream of streams) yield readableBytes(stream) ?? NOTHING;
}

const NOTHING = new Uint8Array();
const LINE_FEED = Uint8Array.of(10);

/** How many states content leaves open. */
export const openStates = (ops: readonly ContentOp[]) =>
  ops.reduce((depth, { op }) => Math.max(0, depth + Number(op === 'q') - Number(op === 'Q')), 0);

/** Counts the letters that stand alone: a glance, as the content of a thousand pages can't be parsed each time. */
function glance(streams: Iterable<Uint8Array>) {
  let depth = 0;
  let restoresTooMuch = false;
  for (const data of streams) {
    // The engine searches for a byte many times faster than a loop does.
    const find = (byte: number, from: number) => data.indexOf(byte, from) >>> 0;
    let [save, restore] = [find(SAVE, 0), find(RESTORE, 0)];
    for (let at = Math.min(save, restore); at < data.length; at = Math.min(save, restore)) {
      const isSave = at === save;
      if (isSave) save = find(SAVE, at + 1);
      else restore = find(RESTORE, at + 1);
      if (isRegular(data[at - 1] ?? SPACE) || isRegular(data[at + 1] ?? SPACE)) continue;
      depth += isSave ? 1 : -1;
      restoresTooMuch ||= depth < 0;
    }
  }
  return { depth, restoresTooMuch };
}
