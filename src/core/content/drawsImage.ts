import { type Matrix, type Rect, shareInside, unionOf } from '../geometry/geometry';
import { asDict, asRef, dictAt, entryAt, inheritedAt, nameAt } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFDict, PDFPage, PDFRef, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { isName } from './operands';
import { pageContentBytes } from './pageContent';
import { isCutAway, type Paint, PLAIN_PAINT, paintInForm, paintingsOf, seenOfImage } from './paints';
import { parseContent } from './parseContent';

/** Longer content is a drawing, and takes long to read: that of a scan is a line or two. */
const LONGEST_CONTENT = 1 << 20;

/** Whether a page shows a picture, by itself or in a form. */
export const drawsImage = (page: PDFPage) => !placedImages(page).next().done;

/** Whether pictures take most of a page. Some scanners leave a picture in strips, or a small sheet on a large one. */
export function isCoveredByPictures(page: PDFPage): boolean {
  const sheet = visibleBox(page);
  return drawnImages(page).reduce((share, { seen }) => share + shareInside(sheet, seen), 0) > 0.5;
}

interface DrawnPicture {
  /** Absent for one that stands in the content. */
  image?: PDFStream;
  /** Of the image, unless that stands in the resources themselves. */
  ref?: PDFRef | undefined;
  /** From its unit square to the page. */
  space: Matrix;
  /** Around what the clip leaves of it on the page. */
  seen: Rect;
}

/** The pictures that a page shows, each once: where it is drawn first. */
export function drawnImages(page: PDFPage): DrawnPicture[] {
  const pictures: DrawnPicture[] = [];
  const first = new Map<PDFStream, DrawnPicture>();
  for (const picture of placedImages(page)) {
    const before = picture.image && first.get(picture.image);
    if (!before) {
      pictures.push(picture);
      if (picture.image) first.set(picture.image, picture);
    } else if (isSameSpace(picture.space, before.space)) {
      // Some programs draw a picture several times in its place, a strip of it each time.
      before.seen = unionOf(before.seen, picture.seen);
    }
  }
  return pictures;
}

const isSameSpace = (a: Matrix, b: Matrix) => a.every((entry, at) => entry === b[at]);

interface WaitingContent {
  data: Uint8Array;
  resources: PDFDict | undefined;
  around: Paint;
}

/** All places where a page shows a picture. */
function* placedImages(page: PDFPage): Generator<DrawnPicture, void> {
  const forms = new Map<PDFStream, WaitingContent>();
  const waiting: WaitingContent[] = [
    {
      data: pageContentBytes(page, undefined, () => {}, LONGEST_CONTENT),
      resources: asDict(inheritedAt(page.node, 'Resources')),
      around: PLAIN_PAINT,
    },
  ];
  for (const { data, resources, around } of waiting) {
    const names = dictAt(resources, 'XObject');
    const ops = parseContent(data);
    // Most pages are text, and how that is painted doesn't matter.
    if (!ops.some(({ op }) => op === 'Do' || op === 'BI')) continue;
    for (const { operation, paint, drawn } of paintingsOf(ops, resources, around)) {
      const seen = seenOfImage(paint);
      if (operation.op === 'BI') {
        if (seen) yield { space: paint.space, seen };
      } else if (drawn && nameAt(drawn.dict, 'Subtype') === 'Image') {
        const name = operation.args.at(-1);
        const ref = isName(name) ? asRef(entryAt(names, name.v)) : undefined;
        if (seen) yield { image: drawn, ref, space: paint.space, seen };
      } else if (drawn) {
        const inner = paintInForm(drawn.dict, paint);
        const before = forms.get(drawn);
        if (isCutAway(inner)) continue;
        if (before) {
          // Its strips, too, are drawn one by one.
          if (isSameSpace(inner.space, before.around.space)) before.around = withBothClips(before.around, inner);
          continue;
        }
        const form = {
          data: readableBytes(drawn, LONGEST_CONTENT) ?? new Uint8Array(),
          resources: dictAt(drawn.dict, 'Resources') ?? resources,
          around: inner,
        };
        forms.set(drawn, form);
        waiting.push(form);
      }
    }
  }
}

function withBothClips({ clip, ...open }: Paint, other: Paint): Paint {
  return clip && other.clip ? { ...open, clip: unionOf(clip, other.clip) } : open;
}
