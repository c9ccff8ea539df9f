// What lies over a text, such as a stamp or a black box, also covers what is written in its place.

import { isName } from '../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../content/paths';
import { changedSpace, drawnBox, innerSpace, unitBox } from '../../content/spaces';
import { formatExact } from '../../content/writeContent';
import {
  areaOf,
  IDENTITY,
  intersect,
  invertMatrix,
  isInRect,
  type Matrix,
  moveAlong,
  type Point,
  type Rect,
} from '../../document/geometry';
import { dictAt, nameAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { isBlank } from '../cells';
import type { ContentText, PageText, TextFragment } from '../pageText';
import { type Replacements, replaceOperation } from '../rewriteContent';
import type { PageWriter } from './pageWriter';

/** After an operation of the page's own content. */
export interface PlaceBelow {
  op: number;
  /** Leads back to the space in which a page begins. */
  back: Matrix;
}

interface Sought {
  /** The middles of its letters. */
  letters: readonly Point[];
  /** The last operation that shows some of them. */
  op: number;
  place?: PlaceBelow & { isMarked: boolean };
  isCovered: boolean;
}

/** Of the area of the page: a smaller clip could cut a text that has grown. */
const WIDE = 0.9;

/** What a page begins with, besides its graphics parameters. */
const BEGINNING = '0 g 0 G 1 w 0 J 0 j 10 M [] 0 d 0 Tc 0 Tw 100 Tz 0 TL 0 Ts 0 Tr';

/** Adds content at such a place to what replaces the page's own operations. */
export function writeBelow(
  text: PageText,
  { op, back }: PlaceBelow,
  content: string,
  writer: Pick<PageWriter, 'plainState'>,
  replaced: Replacements,
) {
  const before = replaced.get('')?.get(op) ?? text.ops[op]?.op ?? '';
  const state = `${back.map(formatExact).join(' ')} cm ${BEGINNING} ${writer.plainState()}`;
  replaceOperation(replaced, { id: '' }, op, `${before}\nq ${state}\n${content}\nQ`);
}

/** For each text that is covered by what is drawn after it, where to write it anew. */
export function placesBelowCovers(
  text: PageText,
  texts: readonly (readonly TextFragment[])[],
  resources: PDFDict | undefined,
  pageBox: Rect,
): (PlaceBelow | undefined)[] {
  const sought = texts.map(
    (runs): Sought => ({
      letters: runs.flatMap(({ glyphs, style: { u, n, fs } }) =>
        glyphs.flatMap(({ text, place, width }) =>
          isBlank(text) && text ? [] : [moveAlong(moveAlong(place, u, width / 2), n, 0.25 * fs)],
        ),
      ),
      op: Math.max(-1, ...runs.map(run => placeOnPage(text, run))),
      isCovered: false,
    }),
  );
  seek(text.streams.get('') as ContentText, sought, resources, pageBox);
  return sought.map(({ place, isCovered }) => (isCovered ? place : undefined));
}

/** The operation of the page itself that shows it, perhaps by a form. */
function placeOnPage({ streams }: PageText, { stream, op }: TextFragment): number {
  let place = op;
  for (let caller = streams.get(stream)?.caller; caller; caller = streams.get(caller.id)?.caller) place = caller.op;
  return place;
}

function seek({ ops }: ContentText, sought: readonly Sought[], resources: PDFDict | undefined, pageBox: Rect) {
  const saved: { ctm: Matrix; clip: Rect }[] = [];
  let [ctm, clip]: [Matrix, Rect] = [IDENTITY, pageBox];
  let [marks, inText, clips] = [0, false, false];
  let path = new PathBounds();
  const isIn = ({ letters }: Sought, box: Rect) => letters.some(letter => isInRect(letter, box));

  function cover(index: number, box: Rect | undefined) {
    const seen = box && intersect(box, clip);
    if (seen) for (const text of sought) text.isCovered ||= text.op < index && !!text.place && isIn(text, seen);
  }
  function offer(index: number) {
    if (inText || areaOf(clip) < WIDE * areaOf(pageBox)) return;
    const isMarked = marks > 0;
    for (const text of sought) {
      if (text.op >= index || text.isCovered || (text.place && (isMarked || !text.place.isMarked))) continue;
      const back = invertMatrix(ctm);
      if (!back.every(Number.isFinite)) continue;
      text.place = { op: index, back, isMarked };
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
    } else if (op === 'q') saved.push({ ctm, clip });
    else if (op === 'Q') {
      const outer = saved.pop();
      if (!outer) continue;
      ({ ctm, clip } = outer);
      offer(index);
    } else if (op === 'cm') ctm = changedSpace(operation, ctm);
    else if (op === 'BMC' || op === 'BDC') marks++;
    else if (op === 'EMC') {
      marks = Math.max(0, marks - 1);
      offer(index);
    } else if (op === 'BT') inText = true;
    else if (op === 'ET') {
      inText = false;
      offer(index);
    } else if (op === 'BI') cover(index, unitBox(ctm));
    else if (op === 'sh') cover(index, clip);
    else if (op === 'Do' && isName(args[0])) {
      const drawn = streamAt(dictAt(resources, 'XObject'), args[0].v)?.dict;
      cover(index, nameAt(drawn, 'Subtype') === 'Form' ? drawnBox(drawn, innerSpace(drawn, ctm)) : unitBox(ctm));
    }
  }
}
