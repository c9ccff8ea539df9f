import { type ContentOp, isName } from '../../content/operands';
import { isOwnStream, pageContentBytes } from '../../content/pageContent';
import { type Paint, PLAIN_PAINT, paintInForm, paintingsOf } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { ownResources } from '../../content/resources';
import { drawnBox, unitBox } from '../../content/spaces';
import { touches } from '../../geometry/boxes';
import { applyMatrix, boundsOf, invertMatrix, type Matrix, type Rect } from '../../geometry/geometry';
import { asDict, asRef, dictAt, entryAt, inheritedAt, nameAt, setEntry } from '../../pdf/objects';
import { type PDFDict, type PDFPage, PDFRawStream, type PDFRef, type PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import type { TextEdit } from '../../text/edits/textEdit';
import { type Area, erasedAreas, isScanEdit } from '../../text/scans/erasedAreas';
import type { Pictures } from '../pictures';
import { blackOut } from './blackOut';

interface Erasing {
  areas: readonly Area[];
  pictures: Pick<Pictures, 'unpack'> | undefined;
  /** The pictures as they were. */
  before: PDFRef[];
}

/** What a content draws under one name. */
interface Drawn {
  drawn: PDFStream;
  /** Wherever it does so. */
  paints: Paint[];
}

const MOST_WITHIN = 8;

/**
 * Takes the old text of corrections out of the pictures of their page: the paper goes on there, in copies that only this
 * page draws. Gives the pictures as they were, which may be drawn elsewhere too. Throws where the old text would stay.
 */
export async function eraseInPictures(
  page: PDFPage,
  edits: readonly TextEdit[],
  pictures?: Pick<Pictures, 'unpack'>,
): Promise<readonly PDFRef[]> {
  const areas = edits.filter(isScanEdit).flatMap(erasedAreas);
  if (areas.length === 0) return [];
  const erasing: Erasing = { areas, pictures, before: [] };
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const erased = await erasedIn(pageContentBytes(page, isOwnStream), resources, PLAIN_PAINT, erasing);
  if (erased) setEntry(page.node, 'Resources', erased);
  return erasing.before;
}

/** The resources with which a content draws its pictures without the old text; nothing when it has none of it. */
async function erasedIn(
  data: Uint8Array,
  resources: PDFDict | undefined,
  around: Paint,
  erasing: Erasing,
  depth = 0,
): Promise<PDFDict | undefined> {
  if (depth > MOST_WITHIN) throw new Error('forms within each other');
  const isNear = (box: Rect | undefined) => !box || erasing.areas.some(area => touches(box, boundsOf(area)));
  const byName = new Map<string, Drawn>();
  for (const { operation, paint, drawn } of paintingsOf(parseContent(data), resources, around)) {
    if (operation.op === 'BI' && isNear(unitBox(paint.space))) throw new Error('a picture in the content itself');
    const name = nameIn(operation);
    if (!drawn || name === undefined) continue;
    const { paints } = byName.get(name) ?? { paints: [] };
    byName.set(name, { drawn, paints: [...paints, paint] });
  }

  let own: PDFDict | undefined;
  for (const [name, { drawn, paints }] of byName) {
    const isForm = nameAt(drawn.dict, 'Subtype') === 'Form';
    const boxOf = (paint: Paint) =>
      isForm ? drawnBox(drawn.dict, paintInForm(drawn.dict, paint).space) : unitBox(paint.space);
    const paint = paints.find(paint => isNear(boxOf(paint)));
    if (!paint) continue;
    const copy = isForm
      ? await erasedForm(drawn, resources, paint, erasing, depth)
      : await erasedPicture(drawn, paint.space, erasing);
    if (!copy) continue;
    if (paint.isMasked) throw new Error('a picture that is seen through another one');
    if (paints.some(other => String(other.space) !== String(paint.space)))
      throw new Error('a picture that the page shows in several places');
    const ref = asRef(entryAt(dictAt(resources, 'XObject'), name));
    if (ref) erasing.before.push(ref);
    own ??= ownResources(resources as PDFDict);
    setEntry(dictAt(own, 'XObject') as PDFDict, name, copy);
  }
  return own;
}

function nameIn({ op, args }: ContentOp): string | undefined {
  const name = args.at(-1);
  return op === 'Do' && isName(name) ? name.v : undefined;
}

async function erasedForm(
  form: PDFStream,
  resources: PDFDict | undefined,
  paint: Paint,
  erasing: Erasing,
  depth: number,
): Promise<PDFRef | undefined> {
  const inner = dictAt(form.dict, 'Resources') ?? resources;
  const own = await erasedIn(streamBytes(form), inner, paintInForm(form.dict, paint), erasing, depth + 1);
  if (!own) return undefined;
  const dict = form.dict.clone();
  setEntry(dict, 'Resources', own);
  return dict.context.register(PDFRawStream.of(dict, form.getContents()));
}

/** Copies of a page have the same corrections, in the same picture. */
const known = new WeakMap<PDFStream, Map<string, PDFRef>>();

async function erasedPicture(image: PDFStream, space: Matrix, { areas, pictures }: Erasing): Promise<PDFRef> {
  const copies = known.get(image) ?? new Map<string, PDFRef>();
  known.set(image, copies);
  const key = JSON.stringify([space, areas]);
  const toImage = invertMatrix(space);
  const shapes = areas.map(area => area.map(corner => applyMatrix(toImage, corner)));
  const copy =
    copies.get(key) ??
    image.dict.context.register(await blackOut(image, { shapesIn: () => shapes, isGround: true }, pictures));
  copies.set(key, copy);
  return copy;
}
