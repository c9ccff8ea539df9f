import { isPrinted } from '../content/annotationDrawings';
import { boxPath, operator } from '../content/writeContent';
import { inflate, intersect, type Rect } from '../geometry/geometry';
import { annotations } from '../pdf/annotations';
import { asList, asNumber, dictAt, listAt, nameAt, numberAt, numbersAt, objectAt, setEntries } from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFPage } from '../pdf/pdflib';
import { dashes, pathOf, strokeColor } from './file/contentPaths';
import { rgbOf } from './file/entryValues';

/** Readers draw the borders of links by their entries. Those that are printed come to have them as a picture. */
export function giveLinksLooks(doc: PDFDocument, pages: readonly PDFPage[]) {
  for (const { dict } of pages.flatMap(annotations)) {
    if (nameAt(dict, 'Subtype') !== 'Link' || !isPrinted(dict) || dictAt(dict, 'AP')) continue;
    const BBox = rectOf(objectAt(dict, 'Rect'));
    const border = BBox && intersect(BBox, BBox) && borderOf(dict, BBox);
    if (!border) continue;
    const look = doc.context.stream(border.join('\n'));
    setEntries(look.dict, { Type: 'XObject', Subtype: 'Form', BBox, Resources: {} });
    setEntries(dict, { AP: { N: doc.context.register(look) } });
  }
}

/** As operators in page space (ISO 32000-1, 12.5.4). An empty list is a colour that isn't seen. */
function borderOf(link: PDFDict, rect: Rect): string[] | undefined {
  const style = dictAt(link, 'BS');
  const [, , plainWidth, plainDashes] = listAt(link, 'Border') ?? [];
  const width = (style ? numberAt(style, 'W') : asNumber(plainWidth)) ?? 1;
  const color = rgbOf(numbersAt(link, 'C') ?? [0]);
  if (!(width > 0) || !color) return undefined;
  const kind = nameAt(style, 'S');
  const pattern =
    (kind === 'D' ? (numbersAt(style, 'D') ?? [3]) : style ? [] : asList(plainDashes)?.map(asNumber)) ?? [];
  const lengths = pattern.map(length => length ?? 0);
  const [x1, y1, x2, y2] = inflate(rect, -width / 2);
  return [
    strokeColor(color),
    operator('w', width),
    // Nothing but gaps of no length is no pattern.
    dashes(lengths.some(length => length > 0) ? lengths : []),
    kind === 'U'
      ? pathOf([
          [x1, y1],
          [x2, y1],
        ])
      : boxPath([x1, y1, x2, y2]),
    'S',
  ];
}
