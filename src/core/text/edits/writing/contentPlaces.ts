// Where a corrected text is written in the content: in the place of the old one. There it is read, selected and copied in
// its turn, and what lies over the old one, such as a stamp or a black box, also covers it.

import { type ContentOp, isName, isNumber } from '../../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../../content/paths';
import { changedSpace, drawnBox, innerSpace, matrixIn, unitBox } from '../../../content/spaces';
import { formatExact } from '../../../content/writeContent';
import {
  areaOf,
  IDENTITY,
  inflate,
  intersect,
  invertMatrix,
  isInRect,
  type Matrix,
  moveAlong,
  type Point,
  type Rect,
} from '../../../geometry/geometry';
import { dictAt, nameAt, streamAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { translated } from '../../glyphs/walk';
import { isBlank } from '../../lines/cells';
import type { ContentText, PageText, TextFragment } from '../../pageText';
import { type Replacements, replaceOperation } from '../../rewriting/rewriteContent';
import type { PageWriter } from './pageWriter';
import type { Piece } from './pieces';

/** After an operation of the page's own content. */
export interface ContentPlace {
  op: number;
  /** Leads back to the space in which a page begins. */
  back: Matrix;
  /** Within a text object, which is parted there: from where its next line goes on. */
  line?: Matrix | undefined;
}

interface Sought {
  /** The middles of its letters. */
  letters: readonly Point[];
  /** Where those begin and end that are written anew, at their feet and their heads. */
  written: readonly Point[];
  /** The last operation that shows some of them. */
  op: number;
  /** Right after it. */
  next?: ContentPlace;
  /** What is painted after that would hide some of the new text. */
  isHidden: boolean;
  /** The last one before a cover. */
  place?: ContentPlace & { isMarked: boolean };
  isCovered: boolean;
}

const LINE_STARTS: ReadonlySet<string> = new Set(['Td', 'TD', 'Tm', 'T*', "'", '"']);

const SHOWING: ReadonlySet<string> = new Set(['Tj', 'TJ']);

/** Of the area of the page: a smaller clip could cut a text that has grown. */
const WIDE = 0.9;

/** How high capital letters are, in text sizes. */
const CAPITAL = 0.7;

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

/** For each text where to write it anew. Without a place it goes on top of the page. */
export function contentPlaces(
  text: PageText,
  texts: readonly { runs: readonly TextFragment[]; pieces: readonly Piece[] }[],
  resources: PDFDict | undefined,
  pageBox: Rect,
): (ContentPlace | undefined)[] {
  const sought = texts.map(
    ({ runs, pieces }): Sought => ({
      letters: runs.flatMap(({ glyphs, style: { u, n, fs } }) =>
        glyphs.flatMap(({ text, place, width }) =>
          isBlank(text) && text ? [] : [moveAlong(moveAlong(place, u, width / 2), n, 0.25 * fs)],
        ),
      ),
      written: pieces.flatMap(({ marks }) =>
        marks.flatMap(({ at, u, advance, pen }) => {
          const top = moveAlong(at, [-u[1], u[0]], CAPITAL * pen.size);
          return [at, top].flatMap(point => [point, moveAlong(point, u, advance)]);
        }),
      ),
      op: Math.max(-1, ...runs.map(run => placeOnPage(text, run))),
      isHidden: false,
      isCovered: false,
    }),
  );
  seek(text.streams.get('') as ContentText, sought, resources, pageBox);
  return sought.map(({ next, isHidden, place, isCovered }) =>
    isCovered ? (place ?? next) : isHidden ? undefined : next,
  );
}

/** The operation of the page itself that shows it, perhaps by a form. */
function placeOnPage({ streams }: PageText, { stream, op }: TextFragment): number {
  let place = op;
  for (let caller = streams.get(stream)?.caller; caller; caller = streams.get(caller.id)?.caller) place = caller.op;
  return place;
}

function seek({ ops }: ContentText, sought: readonly Sought[], resources: PDFDict | undefined, pageBox: Rect) {
  const saved: { ctm: Matrix; clip: Rect; leading: number; mode: number }[] = [];
  let [ctm, clip]: [Matrix, Rect] = [IDENTITY, pageBox];
  let [marks, inText, clips] = [0, false, false];
  let [line, leading, mode, isWhole] = [IDENTITY, 0, 0, false];
  let path = new PathBounds();
  const isIn = (points: readonly Point[], box: Rect) => points.some(point => isInRect(point, box));

  function cover(index: number, box: Rect | undefined) {
    const seen = box && intersect(box, clip);
    if (!seen) return;
    for (const text of sought) {
      text.isCovered ||= text.op < index && !!(text.place ?? text.next) && isIn(text.letters, seen);
      text.isHidden ||= !!text.next && isIn(text.written, seen);
    }
  }
  /** Nothing more is shown in its line. */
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
    // A text that clips what follows can't be parted.
    if (inText && isWhole) return;
    const back = invertMatrix(ctm);
    if (!back.every(Number.isFinite)) return;
    const isMarked = marks > 0;
    const isWide = areaOf(clip) >= WIDE * areaOf(pageBox);
    const room = inflate(clip, 1);
    for (const text of sought) {
      if (text.op > op || text.isCovered) continue;
      if (!text.next && !isMarked && text.written.every(point => isInRect(point, room)))
        text.next = { op, back, ...(inText && { line }) };
      // What is painted until the cover could hide a text that has moved.
      if (isWide && !inText && !(isMarked && text.place && !text.place.isMarked)) text.place = { op, back, isMarked };
    }
  }

  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const painting = PAINTING.get(op);
    if (CONSTRUCTING.has(op)) {
      path.add(operation, ctm);
      clips ||= op === 'W' || op === 'W*';
    } else if (painting) {
      if (painting.fill) cover(index, path.rect);
      if (clips) clip = intersect(clip, path.rect) ?? [0, 0, 0, 0];
      [path, clips] = [new PathBounds(), false];
    } else if (op === 'q') saved.push({ ctm, clip, leading, mode });
    else if (op === 'Q') {
      const outer = saved.pop();
      if (!outer) continue;
      ({ ctm, clip, leading, mode } = outer);
      offer(index);
    } else if (op === 'cm') ctm = changedSpace(operation, ctm);
    else if (op === 'BMC' || op === 'BDC') marks++;
    else if (op === 'EMC') {
      marks = Math.max(0, marks - 1);
      if (!inText || endsLine(index)) offer(index);
    } else if (op === 'BT') [inText, line, isWhole] = [true, IDENTITY, mode > 3];
    else if (op === 'ET') {
      inText = false;
      // Only what lies within its letters is seen from here on.
      if (isWhole) clip = [0, 0, 0, 0];
      offer(index);
    } else if (op === 'TL') leading = args.find(isNumber) ?? 0;
    else if (op === 'Tr') {
      mode = args.find(isNumber) ?? 0;
      isWhole ||= mode > 3;
    } else if (inText && LINE_STARTS.has(op)) {
      offer(index - 1);
      const [x = 0, y = 0] = args.filter(isNumber);
      if (op === 'TD') leading = -y;
      if (op === 'Tm') line = matrixIn(operation) ?? line;
      else line = op === 'Td' || op === 'TD' ? translated(line, x, y) : translated(line, 0, -leading);
    } else if (op === 'BI') cover(index, unitBox(ctm));
    else if (op === 'sh') cover(index, clip);
    else if (op === 'Do' && isName(args[0])) {
      const drawn = streamAt(dictAt(resources, 'XObject'), args[0].v)?.dict;
      cover(index, nameAt(drawn, 'Subtype') === 'Form' ? drawnBox(drawn, innerSpace(drawn, ctm)) : unitBox(ctm));
    }
  }
}
