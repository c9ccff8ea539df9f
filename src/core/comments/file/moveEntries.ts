import type { Matrix } from '../../geometry/geometry';
import { objectAt, setEntry } from '../../pdf/objects';
import { PDFArray, type PDFDict, PDFNumber, type PDFObject } from '../../pdf/pdflib';

/** Flat lists of points, or lists of such (ISO 32000-2, 12.5.6). /RD and the look are measured from /Rect. */
const PLACES = ['Rect', 'QuadPoints', 'L', 'CL', 'Vertices', 'InkList', 'Path'];

/** Moves an annotation, or stretches it. What another program has written there keeps its exact shape. */
export function moveEntries(dict: PDFDict, [sx, , , sy, dx, dy]: Matrix) {
  const moved = (list: PDFObject | undefined): PDFObject | undefined =>
    list instanceof PDFArray
      ? dict.context.obj(
          list.asArray().map((_, index) => {
            const item = list.lookup(index);
            return item instanceof PDFNumber
              ? PDFNumber.of(index % 2 ? item.asNumber() * sy + dy : item.asNumber() * sx + dx)
              : moved(item);
          }),
        )
      : list;
  for (const key of PLACES) setEntry(dict, key, moved(objectAt(dict, key)));
}
