import { intersect } from '../../geometry/geometry';
import { asDict, asStream, dictAt, nameAt, numberAt, numbersAt, objectAt, streamAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';

const PAINTS = /(?:^|\s)(?:[bfBFsS]\*?|Do|sh|EI|T[jJ]|['"])(?=\s|$)/;

/** Only a look as short as this, in bytes, may be empty: its content is read. */
const SHORT = 40;

const TEXT_MARKS = ['Highlight', 'Underline', 'Squiggly', 'StrikeOut'];
const INVISIBLE = 1;

/** The rendering engine passes over text marks that mark nothing, and takes this flag for that of any kind. */
function isPassedOver(dict: PDFDict) {
  const points = numbersAt(dict, 'QuadPoints') ?? [];
  const marks = points.length > 0 && points.length % 8 === 0 && !points.includes(undefined);
  return (
    ((numberAt(dict, 'F') ?? 0) & INVISIBLE) !== 0 || (TEXT_MARKS.includes(nameAt(dict, 'Subtype') ?? '') && !marks)
  );
}

/** The annotation brings a normal appearance (ISO 32000-1, 12.5.5), and a page's picture shows something of it. */
export function hasLook(dict: PDFDict): boolean {
  if (isPassedOver(dict)) return false;
  const normal = objectAt(dictAt(dict, 'AP'), 'N');
  const look = asStream(normal) ?? streamAt(asDict(normal), nameAt(dict, 'AS') ?? '');
  const box = look && rectOf(objectAt(look.dict, 'BBox'));
  if (!look || !box || !intersect(box, box)) return false;
  return paintsSomething(look);
}

export const paintsSomething = (look: PDFStream) =>
  look.getContentsSize() > SHORT || PAINTS.test(latin1(readableBytes(look) ?? new Uint8Array()));
