import { IDENTITY, type Matrix, type Rect, shareInside } from '../geometry/geometry';
import { asDict, asRef, dictAt, entryAt, inheritedAt, nameAt, streamAt } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage, PDFRef, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { isName } from './operands';
import { pageContentBytes } from './pageContent';
import { parseContent } from './parseContent';
import { changedSpace, innerSpace, unitBox } from './spaces';

/** Longer content is a drawing, and takes long to read: that of a scan is a line or two. */
const LONGEST_CONTENT = 1 << 20;

/** Whether a page shows a picture, by itself or in a form. */
export const drawsImage = (page: PDFPage) => !drawnImages(page).next().done;

/** Whether they take most of it. Some scanners leave a picture in strips, or a small sheet on a large one. */
export function isCoveredByPictures(page: PDFPage): boolean {
  const sheet = visibleBox(page);
  return [...drawnImages(page)].reduce((share, { box }) => share + shareInside(sheet, box), 0) > 0.5;
}

interface DrawnPicture {
  /** Absent for one that stands in the content. */
  image?: PDFStream;
  /** That of the image, unless it stands in the resources themselves. */
  ref?: PDFRef | undefined;
  /** From its unit square to the page, and the box around it there. */
  space: Matrix;
  box: Rect;
}

/** The pictures that a page shows, each once. */
export function* drawnImages(page: PDFPage): Generator<DrawnPicture, void> {
  const seen = new Set<PDFStream>();
  const waiting = [
    {
      data: pageContentBytes(page, undefined, () => {}, LONGEST_CONTENT),
      resources: asDict(inheritedAt(page.node, 'Resources')),
      space: IDENTITY,
    },
  ];
  for (const { data, resources, space: base } of waiting) {
    const outer: Matrix[] = [];
    let space = base;
    for (const operation of parseContent(data)) {
      const { op, args } = operation;
      if (op === 'q') outer.push(space);
      else if (op === 'Q') space = outer.pop() ?? space;
      else if (op === 'cm') space = changedSpace(operation, space);
      else if (op === 'BI') yield { space, box: unitBox(space) };
      const name = args.at(-1);
      if (op !== 'Do' || !isName(name)) continue;
      const names = dictAt(resources, 'XObject');
      const drawn = streamAt(names, name.v);
      if (!drawn || seen.has(drawn)) continue;
      seen.add(drawn);
      if (nameAt(drawn.dict, 'Subtype') === 'Image')
        yield { image: drawn, ref: asRef(entryAt(names, name.v)), space, box: unitBox(space) };
      else
        waiting.push({
          data: readableBytes(drawn, LONGEST_CONTENT) ?? new Uint8Array(),
          resources: dictAt(drawn.dict, 'Resources') ?? resources,
          space: innerSpace(drawn.dict, space),
        });
    }
  }
}
