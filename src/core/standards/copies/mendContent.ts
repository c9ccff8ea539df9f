/*
 * Rewrites the content of pages and forms without what a standard would refuse in it.
 * `mendContent` and `cutLoops` both go through `rewriteContent`, which joins the streams of a use,
 * hands the bytes to a callback and stores the answer as one compressed stream. Since
 * `use.streams` then holds that stream, one step can follow another on the same use.
 * `giveResources` leaves the operations alone and gives a drawing the resources that it took from
 * elsewhere.
 */
import { type ContentOp, isName, isNumber, type Operand } from '../../content/operands';
import { isOperator } from '../../content/operators';
import { parseContent } from '../../content/parseContent';
import { ownResources } from '../../content/resources';
import { formatOperand } from '../../content/writeContent';
import { withChanges } from '../../grayscale/grayContent';
import { deleteEntries, dictAt, objectAt, setEntry } from '../../pdf/objects';
import { type PDFDict, PDFRawStream, type PDFRef } from '../../pdf/pdflib';
import { deflate } from '../../pdf/streams/deflate';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { drawingsOf } from '../inspection/drawings';
import {
  type ContentFault,
  type ContentUse,
  hasLostProperties,
  INTENTS,
  MAX_INTEGER,
  MAX_REAL,
} from '../inspection/graphicsUses';
import type { Inspection } from '../inspection/inspection';
import { MIN_REAL } from '../inspection/objects';

/** What readers pass over, or draw alike when it is written otherwise. */
const MENDED: readonly ContentFault[] = [
  'damage',
  'operator',
  'intent',
  'hexString',
  'real',
  'tiny',
  'integer',
  'missing',
  'sign',
  'mark',
  'interpolated',
];
/**
 * Operators that name a resource, with the dictionary that must have it. `isKnown` drops the
 * operation when the name isn't found there.
 */
const KINDS: Readonly<Record<string, string>> = { Do: 'XObject', gs: 'ExtGState', sh: 'Shading' };

/** Writes a content anew without what no standard knows. Nothing looks different after it. */
export async function mendContent(use: ContentUse, seen: Inspection): Promise<boolean> {
  const isWritten = await rewriteContent(use, seen, content => rewritten(content, use.place.resources));
  // Only after writing: where a stream couldn't be read, the faults stay noted.
  if (isWritten) for (const fault of MENDED) use.faults.delete(fault);
  return isWritten;
}

/** No reader draws a form within itself, and some check would never end. */
export async function cutLoops(seen: Inspection) {
  for (const use of seen.once(drawingsOf).graphics.contents) {
    const { loops, place } = use;
    if (loops.size === 0) continue;
    const isLoop = ({ op, args: [name] }: ContentOp) => op === 'Do' && isName(name) && loops.has(name.v);
    const isCut = await rewriteContent(use, seen, content => {
      const changes = parseContent(content).filter(isLoop);
      return latin1(
        withChanges(
          content,
          changes.map(({ start, end }) => ({ start, end, text: '' })),
        ),
      );
    });
    // Where the operations couldn't be cut, they still name the forms, so the entries have to stay
    // too.
    if (!isCut || !place.resources) continue;
    // The page may draw with the same ones.
    const resources = ownResources(place.resources);
    deleteEntries(dictAt(resources, 'XObject') as PDFDict, ...loops);
    setEntry(place.holder, 'Resources', resources);
  }
}

/** Without an answer it stays as it is. */
export async function rewriteContent(
  use: ContentUse,
  { doc, noteRedrawn }: Inspection,
  rewrite: (content: Uint8Array) => string | undefined,
): Promise<boolean> {
  const { place, streams } = use;
  const parts = streams.map(stream => readableBytes(stream));
  // Nothing has changed up to here, so one unreadable stream leaves the whole content as it was.
  if (parts.includes(undefined)) return false;
  // Operations may go on in the next stream.
  const written = rewrite(latin1Bytes(parts.map(part => latin1(part as Uint8Array)).join('\n')));
  if (written === undefined) return false;
  noteRedrawn();
  const packed = await deflate(latin1Bytes(written));

  const [first] = streams;
  // A form is its own holder: its dictionary is kept with entries such as its box, and the new
  // stream takes over its reference, so that whatever draws it finds the new data. A page gets a
  // fresh stream under `Contents`.
  const isPage = first?.dict !== place.holder && objectAt(place.holder, 'Contents') !== undefined;
  const dict = isPage || !first ? doc.context.obj({}) : first.dict;
  // These describe the old data: with its `DecodeParms`, the new data would be decoded wrongly.
  deleteEntries(dict, 'DecodeParms', 'DL');
  setEntry(dict, 'Filter', 'FlateDecode');
  const stream = PDFRawStream.of(dict, packed);
  if (isPage) setEntry(place.holder, 'Contents', doc.context.register(stream));
  else if (first) {
    const ref = doc.context.getObjectRef(first);
    if (ref) doc.context.assign(ref, stream);
  }
  use.streams = [stream];
  return true;
}

/**
 * Operations that fit no branch are left out. An inline image is copied from its bytes, as its
 * data is no operand, and a `BDC` becomes a `BMC` rather than nothing, so that its `EMC` keeps a
 * partner.
 */
function rewritten(content: Uint8Array, resources: PDFDict | undefined): string {
  const pieces: string[] = [];
  for (const operation of parseContent(content)) {
    const { op, args, start, end } = operation;
    if (op === 'BI') pieces.push(withoutSmoothing(latin1(content.subarray(start, end))));
    // What belongs to no layer is always shown.
    else if (op === 'BDC' && hasLostProperties(operation, resources)) pieces.push('/Span BMC');
    else if (isKnown(operation, resources)) pieces.push([...args.map(rounded).map(formatOperand), op].join(' '));
  }
  return pieces.join('\n');
}

function isKnown({ op, args: [name] }: ContentOp, resources: PDFDict | undefined): boolean {
  if (op === 'ri') return isName(name) && INTENTS.includes(name.v);
  const kind = KINDS[op];
  if (kind) return isName(name) && objectAt(dictAt(resources, kind), name.v) !== undefined;
  return isOperator(op);
}

/**
 * Beyond `MAX_REAL` a number becomes a whole one, held to `MAX_INTEGER`, with its sign put back.
 * What is nearer to zero than `MIN_REAL` becomes 0.
 */
const rounded = (operand: Operand): Operand => {
  if (!isNumber(operand)) return operand;
  const size = Math.abs(operand);
  if (size > MAX_REAL) return Math.sign(operand) * Math.min(Math.round(size), MAX_INTEGER);
  return size < MIN_REAL ? 0 : operand;
};

/** Up to its data, an inline image is text. */
const withoutSmoothing = (image: string) =>
  image.replace(/^BI\s[\s\S]*?\sID\s/, head => head.replace(/\/(I|Interpolate)\s+true/, '/$1 false'));

/** What a drawing takes from its page becomes its own. */
export function giveResources({ place, faults }: ContentUse, seen: Inspection): boolean {
  if (!place.resources) return false;
  const shared = seen.once(sharedResources);
  // Pages that draw it with other resources draw something else from now on.
  if ((dictAt(place.holder, 'Resources') ?? place.resources) !== place.resources) seen.noteRedrawn();
  // Drawings with the same dictionary get one reference to it, instead of registering it again for
  // each.
  const ref = shared.get(place.resources) ?? seen.doc.context.register(place.resources);
  shared.set(place.resources, ref);
  setEntry(place.holder, 'Resources', ref);
  return faults.delete('inherited');
}

const sharedResources = () => new Map<PDFDict, PDFRef>();
