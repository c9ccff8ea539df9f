import { PLAIN_PAINT, paintingsOf, seenOf, seenOfImage, seenOfPath } from '../content/paints';
import { parseContent } from '../content/parseContent';
import { PathBounds } from '../content/paths';
import { drawnBox, innerSpace, unitBox } from '../content/spaces';
import { boundsUnder, IDENTITY, intersect, type Matrix, type Rect, unionOf } from '../geometry/geometry';
import { dictAt, nameAt } from '../pdf/objects';
import type { PDFDict, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';

const NOWHERE = new PathBounds().rect;

/** The ink of each form; null while it is being read, since some forms draw themselves. */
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
  const ops = parseContent(readableBytes(form) ?? new Uint8Array());
  const box = drawnBox(form.dict, IDENTITY);
  const around = { ...PLAIN_PAINT, ...(box && { clip: box }) };
  let ink = NOWHERE;
  for (const { operation, paint, path, drawn } of paintingsOf(ops, own, around)) {
    let seen: Rect | undefined;
    if (path) seen = path.isPainted ? seenOfPath(path) : undefined;
    else if (operation.op === 'BI') seen = seenOfImage(paint);
    else if (operation.op === 'sh') seen = paint.clip && seenOf(paint.clip, paint);
    else if (drawn && known.get(drawn) !== null) {
      const inner = drawnUnder(drawn, paint.space, own, known);
      seen = inner && seenOf(inner, paint);
    }
    if (seen) ink = unionOf(ink, seen);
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
