import type { Point } from '../document/geometry';
import { objectAt, setEntry } from '../pdf/objects';
import { PDFArray, type PDFDict, PDFNumber, type PDFObject } from '../pdf/pdflib';

/** Flat lists of points, or lists of such (ISO 32000-2, 12.5.6). /RD and the look are measured from /Rect. */
const PLACES = ['Rect', 'QuadPoints', 'L', 'CL', 'Vertices', 'InkList', 'Path'];

/** Moves an annotation. What another program has written there keeps its exact shape. */
export function moveEntries(dict: PDFDict, move: Point) {
  const moved = (list: PDFObject | undefined): PDFObject | undefined =>
    list instanceof PDFArray
      ? dict.context.obj(
          list.asArray().map((_, index) => {
            const item = list.lookup(index);
            return item instanceof PDFNumber
              ? PDFNumber.of(item.asNumber() + (move[index % 2] as number))
              : moved(item);
          }),
        )
      : list;
  for (const key of PLACES) setEntry(dict, key, moved(objectAt(dict, key)));
}
