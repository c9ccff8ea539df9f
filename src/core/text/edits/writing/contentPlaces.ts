// Where a corrected text is written in the content: in the place of the old one. There it is read, selected and copied in
// its turn, and what lies over the old one, such as a stamp or a black box, also covers it.

import { blackBoxesIn } from '../../../content/blackBoxesIn';
import type { ContentOp } from '../../../content/operands';
import { LINE_STARTS, SHOWING } from '../../../content/operators';
import { drawnBy, PaintWalk, PLAIN_PAINT, seenOf } from '../../../content/paints';
import { PAINTING } from '../../../content/paths';
import { drawnBox, innerSpace, unitBox } from '../../../content/spaces';
import { formatExact } from '../../../content/writeContent';
import {
  areaOf,
  inflate,
  invertMatrix,
  isInRect,
  type Matrix,
  moveAlong,
  type Point,
  type Rect,
} from '../../../geometry/geometry';
import { nameAt } from '../../../pdf/objects';
import type { PDFStream } from '../../../pdf/pdflib';
import { boxesInLines } from '../../boxesInLines';
import { changeState, INITIAL_STATE, startWalk } from '../../glyphs/walk';
import { isBlank } from '../../lines/cells';
import type { ContentText, PageText, TextFragment } from '../../pageText';
import { type Replacements, replaceOperation } from '../../rewriting/rewriteContent';
import type { PageWriter } from './pageWriter';
import type { Piece } from './pieces';
import type { WrittenMark } from './writeMarks';

/** After an operation of the page's own content. */
export interface ContentPlace {
  op: number;
  /** Leads back to the space in which a page begins. */
  back: Matrix;
  /** Within a text object, which is parted there: from where its next line goes on. */
  line?: Matrix | undefined;
}

/** Where letters begin and end that are written anew. */
export interface WrittenEnds {
  /** On their line, and at their heads. */
  written: readonly Point[];
  /** Below their line. */
  lowest?: readonly Point[];
}

interface Sought extends WrittenEnds {
  /** The middles of its letters. */
  letters: readonly Point[];
  /** The last operation that shows some of the letters. */
  op: number;
  /** The place is the last one before this operation, and not the first one after the letters. */
  until?: number | undefined;
  /** Right after it. */
  next?: ContentPlace;
  /** What is painted after that would hide some of the new text. */
  isHidden: boolean;
  /** The last place before a cover. */
  place?: ContentPlace & { isMarked: boolean };
  isCovered: boolean;
}

/** Of the area of the page: a smaller clip could cut a text that has grown. */
const WIDE = 0.9;

/** How high capital letters are, and how far others reach below their line, in text sizes. */
const [CAPITAL, DEPTH] = [0.7, 0.22];

/** In points: a clip is rounded, and may be as narrow as its text. */
const ROUNDED = 1;

/** What a page begins with, besides its graphics parameters. */
const BEGINNING = '0 g 0 G 1 w 0 J 0 j 10 M [] 0 d 0 Tc 0 Tw 100 Tz 0 TL 0 Ts 0 Tr';

/** Adds content at such a place to what replaces the page's own operations. */
export function writeAt(
  { op, back, line }: ContentPlace,
  content: string,
  writer: Pick<PageWriter, 'plainState'>,
  replaced: Replacements,
) {
  const between = op + 0.5;
  const before = replaced.get('')?.get(between) ?? '';
  const state = `${back.map(formatExact).join(' ')} cm ${BEGINNING} ${writer.plainState()}`;
  const [end, again] = line ? ['ET\n', `\nBT ${line.map(formatExact).join(' ')} Tm`] : ['', ''];
  replaceOperation(replaced, { id: '' }, between, `${before}\n${end}q ${state}\n${content}\nQ${again}`);
}

export function endsOf(marks: readonly WrittenMark[]): Required<WrittenEnds> {
  const endsAt = (heightOf: (size: number) => number) =>
    marks.flatMap(({ at, u, advance, pen }) => {
      const begin = moveAlong(at, [-u[1], u[0]], heightOf(pen.size));
      return [begin, moveAlong(begin, u, advance)];
    });
  return {
    written: [...endsAt(() => 0), ...endsAt(size => CAPITAL * size)],
    // Nothing is cut off there: a comma would be a full stop.
    lowest: endsAt(size => -DEPTH * size - ROUNDED),
  };
}

/** For each text where to write it anew. Without a place it goes on top of the page. */
export function contentPlaces(
  text: PageText,
  texts: readonly { runs: readonly TextFragment[]; pieces: readonly Piece[] }[],
  pageBox: Rect,
): (ContentPlace | undefined)[] {
  const sought = texts.map(
    ({ runs, pieces }): Sought => ({
      letters: runs.flatMap(({ glyphs, style: { u, n, fs } }) =>
        glyphs.flatMap(({ text, place, width }) =>
          isBlank(text) && text ? [] : [moveAlong(moveAlong(place, u, width / 2), n, 0.25 * fs)],
        ),
      ),
      ...endsOf(pieces.flatMap(({ marks }) => marks)),
      op: Math.max(-1, ...runs.map(run => placeOnPage(text, run))),
      isHidden: false,
      isCovered: false,
    }),
  );
  seek(text, sought, pageBox);
  return sought.map(({ next, isHidden, place, isCovered }) =>
    isCovered ? (place ?? next) : isHidden ? undefined : next,
  );
}

/** Where a text comes that the page didn't have: right before an operation of the page, or after it. */
export type Neighbour = { before: number } | { after: number };

/** For such texts. */
export function placesBeside(
  text: PageText,
  texts: readonly (WrittenEnds & { beside: Neighbour })[],
  pageBox: Rect,
): (ContentPlace | undefined)[] {
  const sought = texts.map(({ beside, written, lowest }): Sought => {
    const [op, until] = 'after' in beside ? [beside.after] : [-1, beside.before];
    return { letters: [], written, ...(lowest && { lowest }), op, until, isHidden: false, isCovered: false };
  });
  seek(text, sought, pageBox);
  return sought.map(({ next, isHidden }) => (isHidden ? undefined : next));
}

/** The operation of the page itself that shows it, perhaps by a form. */
export function placeOnPage({ streams }: PageText, { stream, op }: TextFragment): number {
  let place = op;
  for (let caller = streams.get(stream)?.caller; caller; caller = streams.get(caller.id)?.caller) place = caller.op;
  return place;
}

function seek(page: PageText, sought: readonly Sought[], pageBox: Rect) {
  const content = page.streams.get('') as ContentText;
  const { ops, resources } = content;
  const moving = boxesInLines(page);
  const walk = new PaintWalk(ops, resources, { ...PLAIN_PAINT, clip: pageBox });
  const pen = startWalk(content, resources, { ...INITIAL_STATE });
  let inText = false;
  const isIn = (points: readonly Point[], box: Rect) => points.some(point => isInRect(point, box));
  const isWhole = ({ written, lowest = [] }: WrittenEnds, room: Rect) =>
    [...written, ...lowest].every(point => isInRect(point, room));

  function cover(index: number, box: Rect | undefined, paint = walk.paint) {
    const seen = box && !paint.isInLetters && seenOf(box, paint);
    if (!seen) return;
    for (const text of sought) {
      text.isCovered ||= text.op < index && !!(text.place ?? text.next) && isIn(text.letters, seen);
      text.isHidden ||= !!text.next && isIn(text.written, seen);
    }
  }
  /** Whether nothing more is shown in the line of an operation. */
  function endsLine(index: number) {
    for (let next = index + 1; next < ops.length; next++) {
      const { op } = ops[next] as ContentOp;
      if (op === 'ET' || LINE_STARTS.has(op)) return true;
      if (SHOWING.has(op)) return false;
    }
    return false;
  }
  /** After this operation. */
  function offer(op: number) {
    const { space, clip = pageBox, isInLetters } = walk.paint;
    // A text that clips what follows can't be parted.
    if (isInLetters || (inText && walk.lettersClip)) return;
    const back = invertMatrix(space);
    if (!back.every(Number.isFinite)) return;
    const isMarked = !!pen.marks.outer;
    const isWide = areaOf(clip) >= WIDE * areaOf(pageBox);
    const room = inflate(clip, ROUNDED);
    for (const text of sought) {
      if (text.op > op || text.isCovered) continue;
      const isSought = text.until === undefined ? !text.next : op < text.until;
      if (isSought && !isMarked && isWhole(text, room)) {
        text.next = { op, back, ...(inText && { line: pen.lineMatrix }) };
        text.isHidden = false;
      }
      // What is painted until the cover could hide a text that has moved.
      if (isWide && !inText && !(isMarked && text.place && !text.place.isMarked)) text.place = { op, back, isMarked };
    }
  }

  offer(-1);
  for (const [index, operation] of ops.entries()) {
    const { op } = operation;
    if (inText && LINE_STARTS.has(op)) offer(index - 1);
    const closes = op === 'Q' && walk.depth > 0;
    const path = walk.take(index);
    changeState(pen, operation);
    if (path) {
      const boxes = blackBoxesIn(ops, path, { rank: index, operation });
      for (const box of boxes ?? []) if (!moving.has(box.op)) cover(index, box.rect, path.paint);
      if (!boxes && PAINTING.get(op)?.fill) cover(index, path.box, path.paint);
    } else if (op === 'BT' || op === 'ET') {
      inText = op === 'BT';
      if (!inText) offer(index);
    } else if (closes || (op === 'EMC' && (!inText || endsLine(index)))) offer(index);
    else if (op === 'BI') cover(index, unitBox(walk.paint.space));
    else if (op === 'sh') cover(index, walk.paint.clip);
    else if (op === 'Do') cover(index, boxOf(drawnBy(operation, resources), walk.paint.space));
  }
}

function boxOf(drawn: PDFStream | undefined, space: Matrix): Rect | undefined {
  const isForm = nameAt(drawn?.dict, 'Subtype') === 'Form';
  return isForm ? drawnBox(drawn?.dict, innerSpace(drawn?.dict, space)) : drawn && unitBox(space);
}
