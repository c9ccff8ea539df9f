import { isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { CONSTRUCTING, PAINTING, PathBounds } from '../content/paths';
import { changedSpace, drawnBox, innerSpace, unitBox } from '../content/spaces';
import { boundsUnder, IDENTITY, intersect, type Matrix, type Rect, unionOf } from '../geometry/geometry';
import { dictAt, nameAt, streamAt } from '../pdf/objects';
import type { PDFDict, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';

const NOWHERE = new PathBounds().rect;

/** By form; null while one is being read, since some draw themselves. */
type Known = Map<PDFStream, Rect | null>;

/**
 * Around the paths, shadings, images and forms that a form draws, in its own space; null when there are none. Its text
 * doesn't count. `resources` are those around it.
 */
export function inkBox(form: PDFStream, resources?: PDFDict, known: Known = new Map()): Rect | null {
  const ink = known.get(form) ?? readInk(form, resources, known);
  return ink.every(Number.isFinite) ? ink : null;
}

function readInk(form: PDFStream, resources: PDFDict | undefined, known: Known): Rect {
  known.set(form, null);
  const own = dictAt(form.dict, 'Resources') ?? resources;
  const outer: { space: Matrix; clip: Rect }[] = [];
  let [space, clip] = [IDENTITY, drawnBox(form.dict, IDENTITY) ?? NOWHERE];
  let path = new PathBounds();
  let clips = false;
  let ink = NOWHERE;
  for (const operation of parseContent(readableBytes(form) ?? new Uint8Array())) {
    const { op, args } = operation;
    const painting = PAINTING.get(op);
    if (op === 'q') outer.push({ space, clip });
    else if (op === 'Q') ({ space, clip } = outer.pop() ?? { space, clip });
    else if (op === 'cm') space = changedSpace(operation, space);
    else if (op === 'BI') ink = unionOf(ink, unitBox(space));
    else if (op === 'sh') ink = unionOf(ink, clip);
    else if (CONSTRUCTING.has(op)) {
      path.add(operation, space);
      clips ||= op === 'W' || op === 'W*';
    } else if (painting) {
      if (painting.fill || painting.strokes) ink = unionOf(ink, path.rect);
      if (clips) clip = intersect(clip, path.rect) ?? NOWHERE;
      [path, clips] = [new PathBounds(), false];
    }
    const name = args.at(-1);
    const drawn = op === 'Do' && isName(name) ? streamAt(dictAt(own, 'XObject'), name.v) : undefined;
    if (drawn && known.get(drawn) !== null) ink = unionOf(ink, drawnUnder(drawn, space, own, known) ?? NOWHERE);
  }
  known.set(form, ink);
  return ink;
}

/** Around an image or a form that is drawn in this space. Many forms claim the whole page and draw a logo. */
export function drawnUnder(drawn: PDFStream, ctm: Matrix, resources: PDFDict | undefined, known: Known) {
  if (nameAt(drawn.dict, 'Subtype') === 'Image') return unitBox(ctm);
  const box = drawnBox(drawn.dict, IDENTITY);
  const ink = box && inkBox(drawn, resources, known);
  const seen = (ink && intersect(ink, box)) ?? box;
  return seen && boundsUnder(innerSpace(drawn.dict, ctm), seen);
}
