import type { ContentOp } from '../../content/operands';
import { multiplyMatrices, type Rect, transformRect } from '../../geometry/geometry';
import { applyObjectEdits } from '../../pageObjects/applyObjectEdits';
import { blankEdit } from '../../pageObjects/objectEdit';
import type { PageObject } from '../../pageObjects/pageObject';
import { scan } from '../../pageObjects/scan';
import { readSurroundings } from '../../pageObjects/surroundings';
import {
  asDict,
  asName,
  dictAt,
  entryAt,
  inheritedAt,
  objectAt,
  oneOrManyAt,
  setEntries,
  streamAt,
} from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { UprightPage } from '../pages/uprightPage';

/** More are a pattern, or the tiles of one picture. */
const MOST_IMAGES = 40;
/** In points. */
const SMALLEST = 8;

export interface LiftedImages {
  /** Of a page at the end of the document that shows all of this one. */
  whole: number;
  /** Each image alone on a page at the end of the document. */
  images: { page: number; rect: Rect; name: string; isPhotograph: boolean }[];
}

/** Takes the images out of a page that can be moved by themselves. Undefined where there are none. */
export async function liftImages(doc: PDFDocument, page: PDFPage, upright: UprightPage) {
  const { content, objects } = scan(page);
  const lifted = objects.filter(object => isMovable(object, upright));
  if (!lifted.length || lifted.length > MOST_IMAGES) return undefined;

  const Resources = inheritedAt(page.node, 'Resources');
  function addPage(box: Rect, entries: Parameters<typeof setEntries>[1]) {
    const index = doc.getPageCount();
    const { node } = doc.addPage([box[2] - box[0], box[3] - box[1]]);
    const { turn: Rotate, unit: UserUnit } = upright;
    setEntries(node, { MediaBox: box, Rotate, UserUnit, Resources, ...entries });
    return index;
  }
  const shown = { Contents: entryAt(page.node, 'Contents'), Annots: entryAt(page.node, 'Annots') };
  const whole = addPage(upright.view, shown);
  const surroundings = readSurroundings(
    content,
    lifted.map(({ op }) => op),
  );
  const images = lifted.map(object => {
    const { op, bbox, name } = object;
    const { start, end } = content.ops[op] as ContentOp;
    const drawing = `q ${surroundings.get(op)?.look ?? ''} ${latin1(content.data.subarray(start, end))}\nQ`;
    const Contents = doc.context.register(doc.context.flateStream(latin1Bytes(drawing)));
    return {
      page: addPage(bbox, { Contents }),
      rect: transformRect(upright.matrix, bbox),
      name,
      isPhotograph: isPhotograph(page, object),
    };
  });
  await applyObjectEdits(
    doc,
    page,
    lifted.map(({ key }) => ({ ...blankEdit(key), deleted: true })),
  );
  return { whole, images } satisfies LiftedImages;
}

/** Whether an image stands upright, as Word shows pictures, and nothing cuts it. */
function isMovable({ kind, clipped, bbox, ctm }: PageObject, { matrix }: UprightPage) {
  const [a, b, c, d] = multiplyMatrices(ctm, matrix);
  const isUpright = a > 0 && d > 0 && Math.abs(b) < 1e-6 && Math.abs(c) < 1e-6;
  const [left, bottom, right, top] = transformRect(matrix, bbox);
  return kind === 'image' && !clipped && isUpright && Math.min(right - left, top - bottom) >= SMALLEST;
}

/** Which would take many times as much room as PNG. */
function isPhotograph(page: PDFPage, { name }: PageObject) {
  const image = streamAt(dictAt(asDict(inheritedAt(page.node, 'Resources')), 'XObject'), name)?.dict;
  const isPacked = ['DCTDecode', 'JPXDecode'].includes(asName(oneOrManyAt(image, 'Filter').at(-1)) ?? '');
  return isPacked && !objectAt(image, 'SMask') && !objectAt(image, 'Mask');
}
